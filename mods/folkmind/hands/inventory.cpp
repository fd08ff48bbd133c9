#include "mods/folkmind/hands/inventory.h"

#include <algorithm>

namespace hearthvale {
namespace {

ItemStack* slot_of(Villager& self, const std::string& item_name) {
    return const_cast<ItemStack*>(inventory_contains(self, item_name));
}

}  // namespace

const ItemStack* inventory_contains(const Villager& self, const std::string& item_name) {
    const auto slot = std::find_if(self.inventory.begin(), self.inventory.end(),
                                   [&](const ItemStack& stack) { return !stack.empty() && stack.name == item_name; });
    return slot == self.inventory.end() ? nullptr : &*slot;
}

bool add_item_to_inventory(Villager& self, ItemStack items) {
    if (items.empty()) return true;
    ItemStack* const held = slot_of(self, items.name);
    if (held != nullptr && items.count <= INVENTORY_ITEM_MAX_STACK - held->count) {
        held->count += items.count;
        return true;
    }
    const auto free =
        std::find_if(self.inventory.begin(), self.inventory.end(), [](auto& stack) { return stack.empty(); });
    if (free == self.inventory.end()) return false;
    if (held != nullptr) {
        items.count -= INVENTORY_ITEM_MAX_STACK - held->count;
        held->count = INVENTORY_ITEM_MAX_STACK;
    }
    *free = std::move(items);
    return true;
}

ItemStack take_item_from_inventory(Villager& self, const ItemStack& items) {
    ItemStack* const held = slot_of(self, items.name);
    return held == nullptr ? ItemStack() : held->take(items.count);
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
