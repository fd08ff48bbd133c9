/*
 * Keeps the stacks in a villager's slots, for the instructions at the end and for the other work
 * of the hands. Adding checks the room before it changes anything, so it succeeds fully or not at
 * all. Taking looks at one slot only, while `keep_at_most` goes through all of them.
 */
#include "mods/folkmind/hands/inventory.h"

#include <algorithm>

namespace hearthvale {
const ItemStack* inventory_contains(const Villager& self, const std::string& item_name) {
    const auto slot = std::find_if(self.inventory.begin(), self.inventory.end(),
                                   [&](const ItemStack& stack) { return !stack.empty() && stack.name == item_name; });
    return slot == self.inventory.end() ? nullptr : &*slot;
}

bool add_item_to_inventory(Villager& self, ItemStack items) {
    if (items.empty()) return true;
    int room = 0;
    // A slot may hold more than a full stack, and must not count as negative room.
    for (const ItemStack& stack : self.inventory)
        if (stack.alike(items)) room += std::max(0, INVENTORY_ITEM_MAX_STACK - stack.count);
    const auto free =
        std::find_if(self.inventory.begin(), self.inventory.end(), [](auto& stack) { return stack.empty(); });
    // With 95 in a slot and 10 to add, the room is 4. The other 6 need a free slot, or nothing is
    // added.
    if (items.count > room && free == self.inventory.end()) return false;
    for (ItemStack& stack : self.inventory)
        if (stack.alike(items)) stack.count += items.take(INVENTORY_ITEM_MAX_STACK - stack.count).count;
    // Items are left only if they exceeded `room`, and then the check above has made sure that
    // `free` is a real slot.
    if (!items.empty()) *free = std::move(items);
    return true;
}

ItemStack take_item_from_inventory(Villager& self, const ItemStack& items) {
    const auto held = std::find_if(self.inventory.begin(), self.inventory.end(),
                                   [&](const ItemStack& stack) { return !stack.empty() && stack.name == items.name; });
    return held == self.inventory.end() ? ItemStack() : held->take(items.count);
}

// `count` shrinks by what each slot keeps: with a limit of 50, slots of 60 and 50 keep 50 and 0.
void keep_at_most(Villager& self, const std::string& item_name, int count) {
    for (ItemStack& stack : self.inventory) {
        if (stack.name != item_name) continue;
        stack.take(stack.count - count);
        count -= stack.count;
    }
}

// ---- Instructions

void InventoryPut::run(Mind& self) const { add_item_to_inventory(self.villager, itemstring); }

void InventoryPutMultiple::run(Mind& self) const {
    // All old wares go before any new ones come. In a single loop, an item listed twice would lose
    // its first draw.
    for (const ItemCount& item : itemlist) keep_at_most(self.villager, item.name, 0);
    for (const ItemCount& item : itemlist) add_item_to_inventory(self.villager, item.draw(self.random));
}

void InventoryTake::run(Mind& self) const { take_item_from_inventory(self.villager, itemstring); }

// These instructions work on the villager alone, so they are added without an engine.
void register_inventory(Skills& skills) {
    skills.instructions.add<InventoryPut>();
    skills.instructions.add<InventoryPutMultiple>();
    skills.instructions.add<InventoryTake>();
}

}  // namespace hearthvale
