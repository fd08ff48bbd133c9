#pragma once

#include <optional>
#include <string>

#include "engine/base/actor.h"
#include "engine/engine.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/labels.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

class Protection;
class VillagePages;

// The form of a plot marker. It shows which building stands on the plot and who owns it. Players buy plots there, give
// them up, and choose whom they trust.
class PlotMarkerForm {
public:
    PlotMarkerForm(Engine& engine, const VillageConfig& config, VillageStore& villages, const Buildings& buildings,
                   const Protection& protection, VillagePages& pages, BuildPlan& buildplan, const Labels& labels);

    // Handles what a player sent from the form of the marker at `pos`, and shows the next page. After a right click on
    // the marker, `fields` is empty.
    void plotmarker_formspec(Pos pos, const Fields& fields, Actor player);

private:
    // A plot marker, with the plot that it stands for.
    struct Marked {
        Pos pos;
        int plot_nr;
        const Village& village;
        const VillagePlot& plot;
        const BuildingRecord& building;
    };
    void show(const Marked& marked, const std::string& page, Actor player);

    // Returns the top of all pages about the building, which says which plot it is and where it lies.
    std::string header(const Marked& marked) const;
    std::string info_page(const Marked& marked, Actor player) const;

    // Shows or changes materials, or resets or removes the building, if the fields ask for that. Returns the page that
    // shows the result, or nullopt when the fields ask for something else.
    std::optional<std::string> building_page(const Marked& marked, Fields fields, Actor player);
    std::string material_page(const Marked& marked, bool may_change, int row) const;
    bool may_change_buildings(Actor player) const;
    // Returns why the player may not change a box of the plot, or "". That is so while a node there belongs to somebody
    // else, unless it is scaffolding, and while something is kept in a node of his own or, on a plot that a player
    // owns, in any node.
    std::string find_loss(const Marked& marked, Box box, const std::string& player) const;
    // Both return what the player is told, which may be why nothing was changed.
    std::string remove_building(const Marked& marked, const std::string& player);
    std::string reset_building(const Marked& marked, const std::string& player);

    std::string ownership_page(const Marked& marked, const Fields& fields, Actor player);
    std::string plot_for_sale(const Marked& marked, const Fields& fields, Actor player);
    std::string own_plot(const Marked& marked, const Fields& fields, Actor player);
    std::string price(const BuildingRecord& building) const;
    // Makes a player the owner of the plot; "" puts the plot up for sale.
    void set_owner(const Marked& marked, const std::string& player);

    Engine& engine_;
    const VillageConfig& config_;
    VillageStore& villages_;
    const Buildings& buildings_;
    const Protection& protection_;
    VillagePages& pages_;
    BuildPlan& buildplan_;
    const Labels& labels_;
};

}  // namespace hearthvale
