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

// The ways through buildings, by the plan's short name; those that begin at workplaces under that name with
// "|WORKPLACE" behind it. To each front door leads a path from every bed; the last one goes on from the door to the
// outside. The places of a path hold x, y and z, counted from 1 in the plan as it is stored.
struct PathInfo : std::map<std::string, std::vector<std::vector<std::vector<std::vector<int>>>>> {
    // Throws LoadError when the file is missing or damaged.
    static PathInfo read(const std::filesystem::path& file);

    static Pos cell(const std::vector<int>& place) { return {place[0] - 1, place[1] - 1, place[2] - 1}; }
};

// What those who live or work in a building need to know of it. Places count from the plan's lowest corner.
struct Dwelling {
    std::vector<BuildingRecord::Bed> bed_list;
    std::vector<std::optional<Pos>> stand_next_to_bed_list;  // by bed: where one gets up
    std::vector<Pos> front_door_list;                        // the places inside, before each door
    std::vector<BuildingRecord::Bed> workplace_list;
};
Dwelling analyze_building_for_mobs(const std::string& short_file_name, const PathInfo& path_info);

// All buildings that villages are made of. A building keeps its number in a world, whatever others come and go: it is
// the same as long as it has the same name and ground plan.
class Buildings {
public:
    Buildings(BuildPlan& buildplan, VillageTypes& types, const VillageLog& log, PathInfo path_info);

    // False, with a line in the log, for a building of no village type that exists, and for one whose plan doesn't
    // read. Types come first, and all buildings before the first land is made.
    bool add_building(const BuildingEntry& entry);

    // Null for numbers whose building isn't there any more.
    const BuildingRecord* find(int number) const;
    const Dwelling& dwelling(int number) const;
    const PathInfo path_info;

    // Works out how often each building is chosen, and which types form villages.
    void init_weights();
    // From these new villages draw their type.
    const std::vector<std::string>& village_types() const { return village_types_; }
    // The building of a type to which a number from 1 to WEIGHTS falls; nothing for a type without any.
    static constexpr int WEIGHTS = 3000;
    std::optional<int> at_weight(const std::string& village_type, int weight) const;

private:
    int number_of(const std::string& id);
    void add_to_menu(const BuildingEntry& entry);

    BuildPlan& buildplan_;
    VillageTypes& types_;
    const VillageLog& log_;
    std::vector<std::string> all_buildings_list_;  // ids; their places are the numbers
    std::map<int, Dwelling> dwellings_;
    std::vector<std::string> village_types_;
    struct Share {
        double max_weight;
        int building;
    };
    std::map<std::string, std::vector<Share>> shares_;  // by type, in the order of the numbers
};

}  // namespace hearthvale
