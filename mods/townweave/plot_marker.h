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

// The form of a plot marker: which building stands on the plot, and who owns it. Players buy plots there, give them up
// and say whom they trust.
class PlotMarkerForm {
public:
    PlotMarkerForm(Engine& engine, const VillageConfig& config, VillageStore& villages, const Buildings& buildings,
                   const Protection& protection, VillagePages& pages, BuildPlan& buildplan, const Labels& labels);

    // Answers what a player sent from the form of the marker that stands there; a right click sends nothing.
    void plotmarker_formspec(Pos pos, const Fields& fields, Actor player);

private:
    // A marker and what it stands for.
    struct Marked {
        Pos pos;
        int plot_nr;
        const Village& village;
        const VillagePlot& plot;
        const BuildingRecord& building;
    };
    void show(const Marked& marked, const std::string& page, Actor player);

    // Which plot it is and where it lies: the top of all pages about the building itself.
    std::string header(const Marked& marked) const;
    std::string info_page(const Marked& marked, Actor player) const;

    // What the village is built of, and what becomes of the building; nothing when the fields ask for neither.
    std::optional<std::string> building_page(const Marked& marked, Fields fields, Actor player);
    std::string material_page(const Marked& marked, bool may_change, int row) const;
    bool may_change_buildings(Actor player) const;
    void remove_building(const Marked& marked);
    // Why it can't be done, or "".
    std::string reset_building(const Marked& marked);

    std::string ownership_page(const Marked& marked, const Fields& fields, Actor player);
    std::string plot_for_sale(const Marked& marked, const Fields& fields, Actor player);
    std::string own_plot(const Marked& marked, const Fields& fields, Actor player);
    std::string price(const BuildingRecord& building) const;
    // Buys it, or gives it up with "".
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
