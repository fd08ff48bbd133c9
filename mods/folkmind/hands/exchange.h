#pragma once

#include "mods/folkmind/mind/mind.h"

// Instructions that move items between a villager and the inventory of a player or a node: all items or none. They
// return whether they have moved the items. `CheckItem` only looks whether the items are there.
namespace hearthvale {

class Engine;

void register_exchange(Skills& skills, Engine& engine);

struct ExternalInventory {
    std::string player;
    std::optional<Vec> pos;  // of the node; only counts when `player` is empty
    std::string inv_list;
    std::string item_name;
    int count = 1;
    static void fields(auto& r, auto&& field) {
        field("player", r.player);
        field("pos", r.pos);
        field("inv_list", r.inv_list);
        field("item_name", r.item_name);
        field("count", r.count);
    }
};

struct PutItem : ExternalInventory {
    static constexpr const char* NAME = "folkmind:external_inventory_put";
    bool is_furnace = false;  // whether the node is a furnace that is to begin cooking
    static void fields(auto& r, auto&& field) {
        ExternalInventory::fields(r, field);
        field("is_furnace", r.is_furnace);
    }
    bool run(Mind& self, Engine& engine) const;
};

struct TakeItem : ExternalInventory {
    static constexpr const char* NAME = "folkmind:external_inventory_take";
    bool run(Mind& self, Engine& engine) const;
};

struct CheckItem : ExternalInventory {
    static constexpr const char* NAME = "folkmind:external_inventory_contains";
    bool run(Mind& self, Engine& engine) const;
};

}  // namespace hearthvale
