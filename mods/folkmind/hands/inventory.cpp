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
    const auto held = std::find_if(self.inventory.begin(), self.inventory.end(),
                                   [&](const ItemStack& stack) { return !stack.empty() && stack.alike(items); });
    const int room = held == self.inventory.end() ? 0 : std::max(0, INVENTORY_ITEM_MAX_STACK - held->count);
    if (held != self.inventory.end() && items.count <= room) {
        held->count += items.count;
        return true;
    }
    const auto free =
        std::find_if(self.inventory.begin(), self.inventory.end(), [](auto& stack) { return stack.empty(); });
    if (free == self.inventory.end()) return false;
    if (room > 0) held->count += items.take(room).count;
    *free = std::move(items);
    return true;
}

ItemStack take_item_from_inventory(Villager& self, const ItemStack& items) {
    const auto held = std::find_if(self.inventory.begin(), self.inventory.end(),
                                   [&](const ItemStack& stack) { return !stack.empty() && stack.name == items.name; });
    return held == self.inventory.end() ? ItemStack() : held->take(items.count);
}

// ---- Instructions

void InventoryPut::run(Mind& self) const { add_item_to_inventory(self.villager, itemstring); }

void InventoryPutMultiple::run(Mind& self) const {
    for (const ItemCount& item : itemlist) add_item_to_inventory(self.villager, item.draw(self.random));
}

void InventoryTake::run(Mind& self) const { take_item_from_inventory(self.villager, itemstring); }

void register_inventory(Skills& skills) {
    skills.instructions.add<InventoryPut>();
    skills.instructions.add<InventoryPutMultiple>();
    skills.instructions.add<InventoryTake>();
}

}  // namespace hearthvale
