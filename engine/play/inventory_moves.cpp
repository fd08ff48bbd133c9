/*
 * Moves items between two inventory slots for a player, be they in his own, a node's or a detached
 * inventory. `PlayerActions::move` turns both places into slots and picks one of three ways: a
 * craft if the source is his own preview, a transfer into an empty or like slot, or an exchange of
 * two whole stacks. In each, the guards are asked before the slots are written, and the events are
 * told afterwards.
 */
#include <algorithm>

#include "engine/objects/objects.h"
#include "engine/play/player_actions.h"

namespace hearthvale {

// A slot of an inventory list, with the callbacks of the inventory's owner.
struct InventorySlot : InventoryCallbacks {
    Actor player;                    // the player who moves items
    Inventory* inventory = nullptr;  // null when there is none that the player can use
    std::string list;
    int number = 0;

    // Slots count from 1. `stack` and `set` use `inventory` unchecked, so this must hold before
    // either is called.
    bool exists() const { return inventory && number >= 1 && number <= inventory->size(list); }
    ItemStack stack() const { return inventory->get(list, number); }
    void set(ItemStack stack) const { inventory->set(list, number, std::move(stack)); }

    // The callbacks aren't told about the other side: a put has an empty source list and slot 0, a
    // take has them as its target.
    StackMove put(const ItemStack& stack) const { return {"", 0, list, number, stack, player}; }
    StackMove taken(const ItemStack& stack) const { return {list, number, "", 0, stack, player}; }
    StackMove moved(const InventorySlot& to, const ItemStack& stack) const {
        return {list, number, to.list, to.number, stack, player};
    }
};

namespace {

using Slot = InventorySlot;

constexpr const char* GRID = "craft";
constexpr const char* PREVIEW = "craftpreview";
constexpr int GRID_WIDTH = 3;

Slot slot_of(Player& player, Map& map, Forms& forms, const InventoryPlace& place, int number) {
    Slot slot{.player = player, .list = place.list, .number = number};
    if (place.owner == InventoryPlace::Owner::player) {
        slot.inventory = player.inventory();
    } else if (place.owner == InventoryPlace::Owner::node) {
        if (!map.find_meta(place.pos)) return slot;
        slot.inventory = &map.meta(place.pos).inventory();
        const ItemDef& def = map.def(place.pos);
        // Binds the node's position, which is passed beside the `StackMove`. The callback itself
        // is held by reference, so the slot must not outlive the node's definition.
        const auto here = [pos = place.pos](const auto& theirs) {
            return [&theirs, pos](const StackMove& move) { return theirs(pos, move); };
        };
        // Absent callbacks stay empty, because a wrapper around one would look like a guard and
        // throw when called.
        if (def.allow_metadata_inventory_put) slot.allow_put = here(def.allow_metadata_inventory_put);
        if (def.allow_metadata_inventory_take) slot.allow_take = here(def.allow_metadata_inventory_take);
        if (def.allow_metadata_inventory_move) slot.allow_move = here(def.allow_metadata_inventory_move);
        if (def.on_metadata_inventory_put) slot.on_put = here(def.on_metadata_inventory_put);
        if (def.on_metadata_inventory_take) slot.on_take = here(def.on_metadata_inventory_take);
        if (def.on_metadata_inventory_move) slot.on_move = here(def.on_metadata_inventory_move);
    } else if (DetachedInventory* detached = forms.find_detached(place.name);
               detached && (detached->owner.empty() || detached->owner == player.name())) {
        slot.inventory = &detached->inventory;
        static_cast<InventoryCallbacks&>(slot) = *detached;
    }
    return slot;
}

struct Allowed {
    int count = 0;
    bool endless = false;  // the source stays full
};

// Without a guard everything may move. An answer is cut to the stack: of 7 items, 99 allows 7 and
// -1 allows none.
int ask(const std::function<int(const StackMove&)>& guard, const StackMove& move) {
    return guard ? std::clamp(guard(move), 0, move.stack.count) : move.stack.count;
}

// Asks the guards how many items of a stack may move. Within one inventory, only `allow_move` is asked, neither
// `allow_take` nor `allow_put`.
Allowed allowed(const Slot& from, const Slot& to, ItemStack stack) {
    if (from.inventory == to.inventory) return {ask(from.allow_move, from.moved(to, stack))};
    // Not asked through `ask`, which would clamp the answer before ENDLESS could be recognised.
    const int take = from.allow_take ? from.allow_take(from.taken(stack)) : stack.count;
    const bool endless = take == DetachedInventory::ENDLESS;
    if (!endless) stack.count = std::clamp(take, 0, stack.count);
    if (stack.count == 0) return {};
    // The put guard hears what the take guard has left: of 7 items with 4 to take, it is asked
    // about 4.
    return {ask(to.allow_put, to.put(stack)), endless};
}

void tell(const Slot& from, const Slot& to, const ItemStack& stack) {
    if (from.inventory == to.inventory) {
        if (from.on_move) from.on_move(from.moved(to, stack));
        return;
    }
    if (from.on_take) from.on_take(from.taken(stack));
    if (to.on_put) to.on_put(to.put(stack));
}

// Lets two whole stacks change places if all guards allow it. Returns how many items have left `from`.
int exchange(const Slot& from, const Slot& to) {
    const ItemStack there = from.stack(), back = to.stack();
    const auto goes = [](const Slot& a, const Slot& b, const ItemStack& stack) {
        const Allowed a_to_b = allowed(a, b, stack);
        return a_to_b.count == stack.count && !a_to_b.endless;
    };
    // Guards are free to change the slots, so the stacks are compared with the copies made before
    // asking. Both directions must pass in full, or nothing is exchanged.
    if (!goes(from, to, there) || !goes(to, from, back) || from.stack() != there || to.stack() != back) return 0;
    from.set(back);
    to.set(there);
    tell(from, to, there);
    tell(to, from, back);
    return there.count;
}

int transfer(const Slot& from, const Slot& to, const ItemStack& stack) {
    const Allowed may = allowed(from, to, stack);
    // A guard may have changed the slots, so their present content counts.
    ItemStack moved = from.stack().take(may.count);
    // `add_to_slot` returns what found no room. Just the part that went in is taken from the
    // source afterwards, so a partial fit loses nothing.
    moved.count -= to.inventory->add_to_slot(to.list, to.number, moved).count;
    if (moved.empty()) return 0;
    if (!may.endless) {
        ItemStack left = from.stack();
        left.take(moved.count);
        from.set(std::move(left));
    }
    tell(from, to, moved);
    return moved.count;
}

bool is_own(const InventoryPlace& place, const char* list) {
    return place.owner == InventoryPlace::Owner::player && place.list == list;
}

}  // namespace

int PlayerActions::move(Player& player, const InventoryPlace& from_place, int from_slot, const InventoryPlace& to_place,
                        int to_slot, int count) {
    if (!may_act(player)) return 0;
    const Slot from = slot_of(player, map_, forms_, from_place, from_slot);
    const Slot to = slot_of(player, map_, forms_, to_place, to_slot);
    if (!from.exists() || !to.exists() || count <= 0 || is_own(to_place, PREVIEW)) return 0;
    if (from.inventory == to.inventory && from.list == to.list && from.number == to.number) return 0;

    ItemStack stack = from.stack();
    const ItemStack there = to.stack();
    int moved = 0;
    if (is_own(from_place, PREVIEW)) {
        moved = craft(player, from, to);
    } else if (there.empty() || there.alike(stack)) {
        stack = stack.take(std::min(count, content_.stack_max(stack.name) - there.count));
        if (!stack.empty()) moved = transfer(from, to, stack);
    } else if (!stack.empty() && count >= stack.count) {
        moved = exchange(from, to);
    }
    Inventory& own = *player.inventory();
    // The grid may have changed, be it by the move or by a callback, so the preview is computed
    // anew even when nothing has moved.
    own.set(PREVIEW, 1, recipes_.craft(own.list(GRID), GRID_WIDTH));
    return moved;
}

int PlayerActions::craft(Player& player, const InventorySlot& preview, const InventorySlot& to) {
    Inventory& own = *player.inventory();
    const Inventory::List grid = own.list(GRID);
    // Computed from the grid and not read from the preview slot, which may be out of date.
    ItemStack crafted = recipes_.craft(grid, GRID_WIDTH);
    // Tries the result on a copy, as a craft is all or nothing: the ingredients are used up only
    // when the whole result fits and the guards allow all of it.
    Inventory trial = *to.inventory;
    const bool fits = trial.add_to_slot(to.list, to.number, crafted).empty();
    if (crafted.empty() || !fits || allowed(preview, to, crafted).count != crafted.count) return 0;

    CraftRest left = recipes_.craft_rest(grid, GRID_WIDTH);
    own.set_list(GRID, std::move(left.grid));
    // The callbacks get the copy of the grid made before the ingredients were used up, and may
    // still change `crafted`.
    on_craft(player, crafted, grid);
    // A callback may have changed the stack, which may then not fit into the slot any more.
    const ItemStack rest = to.inventory->add_to_slot(to.list, to.number, crafted);
    objects_.give(player, rest);
    for (const ItemStack& stack : left.over) objects_.give(player, stack);
    tell(preview, to, crafted);
    return crafted.count;
}

}  // namespace hearthvale
