#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

class Engine;

void register_crafting(Skills& skills, Engine& engine);

// The source of the ingredients. `take_from_inventory_forced` takes those that the villager has, and makes the item
// even if some are missing. `force_craft` takes none.
enum class CraftSource { take_from_inventory, take_from_inventory_forced, force_craft };
inline std::string_view enum_name(CraftSource source) {
    return pick_name(source, {"take_from_inventory", "take_from_inventory_forced", "force_craft"});
}

// An instruction that makes an item by the first crafting recipe for it. Returns whether the item was made, or nothing
// when there is no such recipe or when `source` is `force_craft`.
struct Craft {
    static constexpr const char* NAME = "folkmind:craft";
    ItemStack item;
    std::optional<CraftSource> source;
    static void fields(auto& r, auto&& field) {
        field("item", r.item);
        field("source", r.source);
    }
    Value run(Mind& self, Engine& engine) const;
};

}  // namespace hearthvale
