/*
 * Keeps one village type per name, admitting only those whose packages are loaded and, if they
 * form villages, whose sizes are positive.
 */
#include "mods/townweave/village_types.h"

#include <algorithm>

namespace hearthvale {

bool VillageTypes::add_village_type(VillageType type) {
    const auto installed = [&](const std::string& package) {
        return std::find(packages_.begin(), packages_.end(), package) != packages_.end();
    };
    // An empty `mods` passes, since `all_of` holds for an empty list. A missing package isn't
    // logged.
    if (!std::all_of(type.mods.begin(), type.mods.end(), installed)) return false;
    if (!type.only_single && (type.min <= 0 || type.max <= 0)) {
        log_.print(DEBUG_LEVEL_NORMAL, "Error: Village type " + type.name + " lacks size information.");
        return false;
    }
    if (type.plant_type.empty())
        type.plant_type = content_.is_node("default:grass_5") ? "default:grass_5" : "default:dry_shrub";
    // Assigning in place keeps the type's address and position, and `push_back` on a deque moves
    // no other element.
    if (VillageType* known = find(type.name))
        *known = std::move(type);
    else
        types_.push_back(std::move(type));
    return true;
}

VillageType* VillageTypes::find(const std::string& name) {
    const auto it = std::find_if(types_.begin(), types_.end(), [&](const VillageType& t) { return t.name == name; });
    return it == types_.end() ? nullptr : &*it;
}

}  // namespace hearthvale
