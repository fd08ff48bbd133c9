/*
 * Moves items between a villager and the inventory of a player or a node. The three instructions
 * find the other side with `inventory`, and finish their checks before changing it. `TakeItem`
 * relies on `CheckItem` for this, then works on a copy of the list that it writes back only on
 * success.
 */
#include "mods/folkmind/hands/exchange.h"

#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/world/map.h"
#include "mods/folkmind/hands/inventory.h"

namespace hearthvale {
namespace {

// Returns nullptr for a player who isn't found, for a missing position and for a node without
// metadata.
Inventory* inventory(const ExternalInventory& where, Engine& engine) {
    if (!where.player.empty()) {
        Player* const player = engine.players.find(where.player);
        return player == nullptr ? nullptr : player->inventory();
    }
    if (!where.pos) return nullptr;
    const Pos at = node_at(*where.pos);
    return engine.map.find_meta(at) == nullptr ? nullptr : &engine.map.meta(at).inventory();
}

}  // namespace

bool PutItem::run(Mind& self, Engine& engine) const {
    Inventory* const into = inventory(*this, engine);
    const ItemStack stack(item_name, count);
    const ItemStack* const held = inventory_contains(self.villager, item_name);
    // Only the first slot with the item counts, as `take_item_from_inventory` takes from that one
    // alone: slots of 3 and 4 can't supply 5.
    if (into == nullptr || stack.empty() || held == nullptr || held->count < count || !into->room_for(inv_list, stack))
        return false;
    into->add(inv_list, take_item_from_inventory(self.villager, stack));
    if (is_furnace && pos) engine.map.start_timer(node_at(*pos), 1);
    return true;
}

bool TakeItem::run(Mind& self, Engine& engine) const {
    // This also makes sure that `inventory` doesn't return nullptr in the next line.
    if (!CheckItem{*this}.run(self, engine)) return false;
    Inventory& from = *inventory(*this, engine);
    Inventory::List slots = from.list(inv_list);
    auto held = self.villager.inventory;
    int left = count;
    // Slots are emptied from the last one on: with 5 and 3 in the list, taking 4 removes the 3 and
    // then 1 of the 5.
    for (auto slot = slots.rbegin(); slot != slots.rend() && left > 0; ++slot) {
        if (slot->name != item_name) continue;
        const ItemStack taken = slot->take(left);
        left -= taken.count;
        // Earlier slots may have been added already, so the villager's whole inventory is
        // restored. The source still has everything, since only `slots` was changed.
        if (!add_item_to_inventory(self.villager, taken)) {
            self.villager.inventory = std::move(held);
            return false;
        }
    }
    from.set_list(inv_list, std::move(slots));
    return true;
}

bool CheckItem::run(Mind&, Engine& engine) const {
    const Inventory* const where = inventory(*this, engine);
    const ItemStack stack(item_name, count);
    return where != nullptr && !stack.empty() && where->contains(inv_list, stack);
}

void register_exchange(Skills& skills, Engine& engine) {
    skills.instructions.add<PutItem>(engine);
    skills.instructions.add<TakeItem>(engine);
    skills.instructions.add<CheckItem>(engine);
}

}  // namespace hearthvale
