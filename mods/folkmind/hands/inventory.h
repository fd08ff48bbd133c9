#pragma once

#include "mods/folkmind/mind/mind.h"

// What a villager has with him. Items are found by their whole name, in the lowest slot that holds them. Those that
// differ in wear or metadata stay apart.
namespace hearthvale {

void register_inventory(Skills& skills);

inline constexpr int INVENTORY_ITEM_MAX_STACK = 99;

// The stack that a villager holds; null when he has none of that name.
const ItemStack* inventory_contains(const Villager& self, const std::string& item_name);
// Adds all items or none: false when there is no room. What goes beyond a full stack stands together in a slot of its
// own, however many that are.
bool add_item_to_inventory(Villager& self, ItemStack items);
// Takes items from one slot, which may hold fewer. Answers those that were taken.
ItemStack take_item_from_inventory(Villager& self, const ItemStack& items);

// ---- Instructions

struct InventoryPut {
    static constexpr const char* NAME = "folkmind:inventory_put";
    ItemStack itemstring;
    static void fields(auto& r, auto&& field) { field("itemstring", r.itemstring); }
    void run(Mind& self) const;
};

// A fixed number of an item, or with `random` one from `min` to `max`.
struct ItemCount {
    std::string name;
    int count = 1;
    bool random = false;
    int min = 0, max = 0;
    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("count", r.count);
        field("random", r.random);
        field("min", r.min);
        field("max", r.max);
    }
    ItemStack draw(Random& dice) const { return {name, random ? dice.between(min, max) : count}; }
};

struct InventoryPutMultiple {
    static constexpr const char* NAME = "folkmind:inventory_put_multiple";
    std::vector<ItemCount> itemlist;
    static void fields(auto& r, auto&& field) { field("itemlist", r.itemlist); }
    void run(Mind& self) const;
};

struct InventoryTake {
    static constexpr const char* NAME = "folkmind:inventory_take";
    ItemStack itemstring;
    static void fields(auto& r, auto&& field) { field("itemstring", r.itemstring); }
    void run(Mind& self) const;
};

}  // namespace hearthvale
