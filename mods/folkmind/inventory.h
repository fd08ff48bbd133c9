#pragma once

#include "mods/folkmind/villager.h"

// What a villager has with him. Items are found by their whole name, in the lowest slot that holds them.
namespace hearthvale {

inline constexpr int INVENTORY_ITEM_MAX_STACK = 99;

// The stack that he holds; null when he has none of that name.
const ItemStack* inventory_contains(const Villager& self, const std::string& item_name);
// All of them or none: false when there is no room. What goes beyond a full stack stands together in a slot of its own,
// however many that are.
bool add_item_to_inventory(Villager& self, ItemStack items);
// From one slot, which may hold fewer. Answers what was taken.
ItemStack take_item_from_inventory(Villager& self, const ItemStack& items);

}  // namespace hearthvale
