#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/townweave/buildings.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// The whole world, for functions that take a box, when all of a village is meant.
inline constexpr Box EVERYWHERE = Box::around({0, 0, 0}, WORLD_LIMIT);

// Tells where the beds, doors and ways of village houses lie in the world. Plots, beds and doors count from 1.
class Houses {
public:
    Houses(const VillageStore& villages, const Buildings& buildings) : villages_(villages), buildings_(buildings) {}

    struct PlotAndBuilding {
        const VillagePlot& bpos;
        const BuildingRecord& building_data;
    };
    // Returns nullopt when there is no such village or plot, when the plot is a road, and when the game no longer has
    // its building.
    std::optional<PlotAndBuilding> get_plot_and_building_data(const std::string& village_id, int plot_nr) const;

    // Returns where a cell of a building's plan lies in the world. The game has to have the plot's building. The
    // `param2` of a bed turns with the building.
    Pos transform_coordinates(const VillagePlot& plot, Pos cell) const;
    BuildingRecord::Bed transform_coordinates(const VillagePlot& plot, BuildingRecord::Bed cell) const;

    std::vector<Pos> get_front_doors(const VillagePlot& plot) const;  // the node inside, in front of each door

    // The nodes of a way, in order; nullopt when the way is unknown. When `bed_nr` is one more than the number of beds,
    // this is only the way between the door and the outside, which is the same for all beds.
    using Way = std::optional<std::vector<Pos>>;
    Way get_path_from_bed_to_outside(const std::string& village_id, int plot_nr, int bed_nr, int door_nr = 1) const;
    Way get_path_from_outside_to_bed(const std::string& village_id, int plot_nr, int bed_nr, int door_nr = 1) const;

    // Returns who sleeps in a bed, or nullptr when there is no such bed.
    const Inhabitant* get_mob_data(const std::string& village_id, int plot_nr, int bed_nr) const;
    // Returns where the village has planned an inhabitant to work, or nullopt when it has no workplace for him.
    std::optional<Pos> get_workplace(const std::string& village_id, const Inhabitant& inhabitant) const;

private:
    const VillageStore& villages_;
    const Buildings& buildings_;
};

}  // namespace hearthvale
