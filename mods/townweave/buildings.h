#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "mods/buildplan/buildplan.h"
#include "mods/townweave/config.h"
#include "mods/townweave/village_types.h"

namespace hearthvale {

// The ways through buildings, as stored: for each building a list of its front doors, for each door the ways to it from
// all beds, and last the way from the door to the outside. The key is the folder and name of the plan's file, without
// the ending; with "|WORKPLACE" behind it, the ways begin at the workplaces. A place on a way holds x, y and z, counted
// from 1 in the plan. The first place of a way from a bed or workplace also holds its `param2`.
struct PathInfo : std::map<std::string, std::vector<std::vector<std::vector<std::vector<int>>>>> {
    // Throws LoadError when the file is missing or damaged.
    static PathInfo read(const std::filesystem::path& file);

    static Pos cell(const std::vector<int>& place) { return {place[0] - 1, place[1] - 1, place[2] - 1}; }
};

// What the people who live or work in a building use there. Cells count from the plan's lowest corner.
struct Dwelling {
    std::vector<BuildingRecord::Bed> bed_list;
    std::vector<std::optional<Pos>> stand_next_to_bed_list;  // for each bed, the cell beside it into which one gets up
    std::vector<Pos> front_door_list;                        // the cell inside, in front of each door
    std::vector<BuildingRecord::Bed> workplace_list;
};
// `short_file_name` is the building's key in `path_info`.
Dwelling analyze_building_for_mobs(const std::string& short_file_name, const PathInfo& path_info);

// All buildings that villages consist of. A building keeps its number in a world, whatever other buildings are added or
// removed. It counts as the same building as long as its name and the size of its ground plan stay the same.
class Buildings {
public:
    Buildings(BuildPlan& buildplan, VillageTypes& types, const VillageLog& log, PathInfo path_info);

    // Adds a building. Returns false and logs the reason when none of its village types exists, "single" aside, or when
    // its plan can't be read. Village types have to be added before their buildings, and all buildings before the first
    // land is made.
    bool add_building(const BuildingEntry& entry);

    // For a number that no building of the game has, `find` returns nullptr and `dwelling` an empty one.
    const BuildingRecord* find(int number) const;
    const Dwelling& dwelling(int number) const;
    const PathInfo path_info;

    // Works out how often each building is chosen, and which village types can form villages.
    void init_weights();
    // The types of new villages are drawn from this list.
    const std::vector<std::string>& village_types() const { return village_types_; }
    static constexpr int WEIGHTS = 3000;
    // Returns the number of the building that `weight`, a random number from 1 to WEIGHTS, selects for a village type.
    // Returns nullopt when no buildings are drawn for the type.
    std::optional<int> at_weight(const std::string& village_type, int weight) const;

private:
    int number_of(const std::string& id);
    void add_to_menu(const BuildingEntry& entry);

    BuildPlan& buildplan_;
    VillageTypes& types_;
    const VillageLog& log_;
    std::vector<std::string> all_buildings_list_;  // ids of the buildings; the number of a building is its index + 1
    std::map<int, Dwelling> dwellings_;
    std::vector<std::string> village_types_;
    struct Share {
        double max_weight;
        int building;
    };
    std::map<std::string, std::vector<Share>> shares_;  // by village type, up to a `max_weight` of WEIGHTS
};

}  // namespace hearthvale
