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

// A type of villages: how large and how dense they are, what they are built of, and what grows in them.
struct VillageType {
    std::string name;
    int min = 0, max = 0;             // least and greatest size (`Village::vs`); 0 only with `only_single`
    int space_between_buildings = 1;  // in nodes; with 2 or more, medieval villages have dirt roads between the houses
    std::vector<std::string> mods = {};  // the type exists only when these packages are loaded
    std::string texture = "";            // marks its villages on the world map
    // Put before and after the name of a lone house whose building is of this type.
    std::string name_prefix = "", name_postfix = "";
    int sapling_divisor = 10;     // the larger, the fewer trees grow in the village
    std::string plant_type = "";  // the plant on free land; grass when empty
    int plant_frequency = 3;      // the plant grows on one in this many free nodes
    // The widths of the roads, plus 1, so at least 2. The main road has the last width, each branch the one before.
    std::vector<int> roadsize_list = {};
    std::vector<std::string> road_materials = {};  // the nodes of the roads, in the same order
    bool only_single = false;                      // there are lone houses of this type, but no villages
    bool no_snow = false;
    // The nodes of the ground and of what lies below it, in place of those that are found there. Both have to be set.
    std::string force_ground = "", force_underground = "";
    // Adds replacements for the materials that the plans of its buildings name.
    std::function<void(Random&, ReplacementList&)> replacement_function = {};

    // ---- Filled in by `Buildings::add_building`.

    std::vector<int> building_list = {};       // numbers of the buildings, in the order in which they were added
    std::vector<double> max_weight_list = {};  // for each building, the sum of its weight and of those before it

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
    // `packages` lists the names of the loaded packages. It is kept by reference, since it grows while others load.
    VillageTypes(const Registry& content, const std::vector<std::string>& packages, const VillageLog& log)
        : content_(content), packages_(packages), log_(log) {}

    // Adds a type, in place of a former one of the same name. Returns false when one of its packages is missing, or
    // when a type that forms villages has no size.
    bool add_village_type(VillageType type);

    // Returns nullptr when there is no type of that name. Pointers to types stay valid.
    VillageType* find(const std::string& name);
    const VillageType* find(const std::string& name) const { return const_cast<VillageTypes*>(this)->find(name); }
    // Returns the types in the order in which they were added.
    std::deque<VillageType>& all() { return types_; }
    const std::deque<VillageType>& all() const { return types_; }

private:
    const Registry& content_;
    const std::vector<std::string>& packages_;
    const VillageLog& log_;
    std::deque<VillageType> types_;
};

}  // namespace hearthvale
