#pragma once

#include "mods/folkmind/mind/mind.h"

// The inventory of a villager. Items are found by their exact name, in the first slot that holds them. Items that
// differ in wear or metadata don't share a slot.
namespace hearthvale {

void register_inventory(Skills& skills);

inline constexpr int INVENTORY_ITEM_MAX_STACK = 99;

// Returns the first stack of this item, or nullptr when the villager has none.
const ItemStack* inventory_contains(const Villager& self, const std::string& item_name);
// Adds items to the villager's stacks of the same kind that aren't full. Those that don't fit there go into one free
// slot, even if they are more than a full stack. Returns false and adds none when no slot is free for them.
bool add_item_to_inventory(Villager& self, ItemStack items);
// Takes items from the first slot that holds any, and returns them. That slot may hold fewer than asked for.
ItemStack take_item_from_inventory(Villager& self, const ItemStack& items);
// Leaves the villager no more than `count` of an item.
void keep_at_most(Villager& self, const std::string& item_name, int count);

// ---- Instructions

struct InventoryPut {
    static constexpr const char* NAME = "folkmind:inventory_put";
    ItemStack itemstring;
    static void fields(auto& r, auto&& field) { field("itemstring", r.itemstring); }
    void run(Mind& self) const;
};

// The number of an item: `count`, or with `random` a number from `min` to `max`.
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

// An instruction that gives the villager his wares for the day. What is left of the last ones is used up first.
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
