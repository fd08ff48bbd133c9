#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/townweave/buildings.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// For what is done to all of a village, however far it reaches.
inline constexpr Box EVERYWHERE = Box::around({0, 0, 0}, WORLD_LIMIT);

// Where the beds, doors and ways of villages lie in the world. Plots, beds and doors count from 1.
class Houses {
public:
    Houses(const VillageStore& villages, const Buildings& buildings) : villages_(villages), buildings_(buildings) {}

    // What stands on a plot; nothing for roads, and for buildings that aren't there any more.
    struct PlotAndBuilding {
        const VillagePlot& bpos;
        const BuildingRecord& building_data;
    };
    std::optional<PlotAndBuilding> get_plot_and_building_data(const std::string& village_id, int plot_nr) const;

    // A place in the plan of a plot's building, which is known. The second one turns with the building.
    Pos transform_coordinates(const VillagePlot& plot, Pos cell) const;
    BuildingRecord::Bed transform_coordinates(const VillagePlot& plot, BuildingRecord::Bed cell) const;

    std::vector<Pos> get_front_doors(const VillagePlot& plot) const;  // the places inside, before each door

    // All steps of the way; nothing when none is known. Behind the last bed's number comes that of the way on which
    // everybody goes on from the door.
    using Way = std::optional<std::vector<Pos>>;
    Way get_path_from_bed_to_outside(const std::string& village_id, int plot_nr, int bed_nr, int door_nr = 1) const;
    Way get_path_from_outside_to_bed(const std::string& village_id, int plot_nr, int bed_nr, int door_nr = 1) const;

    // Who sleeps in a bed; null when there is no such bed.
    const Inhabitant* get_mob_data(const std::string& village_id, int plot_nr, int bed_nr) const;

private:
    const VillageStore& villages_;
    const Buildings& buildings_;
};

}  // namespace hearthvale
