#pragma once

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "engine/base/describe.h"
#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "mods/buildplan/replacements.h"
#include "mods/townweave/config.h"

namespace hearthvale {

// The character of a village: how large and how tight it is, what it is built of, and what grows around.
struct VillageType {
    std::string name;
    int min = 0, max = 0;                // its size; needed by whole villages
    int space_between_buildings = 1;     // with 2 or more, ways lead between the houses of a medieval one
    std::vector<std::string> mods = {};  // packages without which it doesn't exist
    std::string texture = "";            // on the world map
    // Of the names of lone houses whose building is of this type.
    std::string name_prefix = "", name_postfix = "";
    int sapling_divisor = 10;                      // the larger, the fewer trees
    std::string plant_type = "";                   // of the land around; grass when left out ...
    int plant_frequency = 3;                       // ... in one of so many free places
    std::vector<int> roadsize_list = {};           // the main road takes the last, each branch the one before
    std::vector<std::string> road_materials = {};  // the same for the nodes of roads
    bool only_single = false;                      // there are lone houses of it, but no village
    bool no_snow = false;
    // What its ground is made of, in place of what it finds; only together.
    std::string force_ground = "", force_underground = "";
    // Adds what its houses are made of in place of what their plans name.
    std::function<void(Random&, ReplacementList&)> replacement_function = {};

    // ---- By the building list.

    std::vector<int> building_list = {};       // in the order in which they were added
    std::vector<double> max_weight_list = {};  // of each with those before it

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("min", r.min);
        field("max", r.max);
        field("space_between_buildings", r.space_between_buildings);
        field("mods", r.mods);
        field("texture", r.texture);
        field("name_prefix", r.name_prefix);
        field("name_postfix", r.name_postfix);
        field("sapling_divisor", r.sapling_divisor);
        field("plant_type", r.plant_type);
        field("plant_frequency", r.plant_frequency);
        field("roadsize_list", r.roadsize_list);
        field("road_materials", r.road_materials);
        field("only_single", r.only_single);
        field("no_snow", r.no_snow);
        field("force_ground", r.force_ground);
        field("force_underground", r.force_underground);
        field("replacement_function", r.replacement_function);
        field("building_list", r.building_list);
        field("max_weight_list", r.max_weight_list);
    }
};

class VillageTypes {
public:
    // `packages`: those that have loaded, more and more of them.
    VillageTypes(const Registry& content, const std::vector<std::string>& packages, const VillageLog& log)
        : content_(content), packages_(packages), log_(log) {}

    // False for a type whose packages are missing, and for a whole village without a size. One of the same
    // name is replaced.
    bool add_village_type(VillageType type);

    // Null when there is none of that name. Types stay where they are.
    VillageType* find(const std::string& name);
    const VillageType* find(const std::string& name) const { return const_cast<VillageTypes*>(this)->find(name); }
    // In the order in which they were added.
    std::deque<VillageType>& all() { return types_; }
    const std::deque<VillageType>& all() const { return types_; }

private:
    const Registry& content_;
    const std::vector<std::string>& packages_;
    const VillageLog& log_;
    std::deque<VillageType> types_;
};

}  // namespace hearthvale
