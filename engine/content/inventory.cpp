/*
 * Keeps named lists of item stacks and moves items into, within and out of them. Reads go through
 * `list`, which stands in an empty list for a missing name, so lookups and slot checks need no
 * case of their own for it. `add` spreads a stack by calling `add_to_slot` for one slot after
 * another and passing on the rest. Code that alters a stack or a list also sets `changed_`, which
 * stays set until the owner clears it.
 */
#include "engine/content/inventory.h"

#include <algorithm>

#include "engine/content/registry.h"

namespace hearthvale {

const Inventory::List& Inventory::list(const std::string& name) const {
    // Shared by all inventories and never destroyed before the program ends, so the returned
    // reference stays valid for a missing list too.
    static const List none;
    const auto it = lists_.find(name);
    return it == lists_.end() ? none : it->second;
}

void Inventory::set_size(const std::string& name, int slots) {
    if (slots <= 0) return remove_list(name);
    lists_[name].resize(static_cast<std::size_t>(slots));
    changed_ = true;
}

void Inventory::set_list(const std::string& name, List stacks) {
    lists_[name] = std::move(stacks);
    changed_ = true;
}

void Inventory::remove_list(const std::string& name) {
    if (lists_.erase(name) != 0) changed_ = true;
}

ItemStack Inventory::get(const std::string& name, int slot) const {
    return slot >= 1 && slot <= size(name) ? list(name)[static_cast<std::size_t>(slot - 1)] : ItemStack();
}

void Inventory::set(const std::string& name, int slot, ItemStack stack) {
    if (slot < 1 || slot > size(name)) return;
    // Stored as a default stack, so that nothing left in the other fields of an empty one stays in
    // the slot.
    if (stack.empty()) stack = {};
    lists_[name][static_cast<std::size_t>(slot - 1)] = std::move(stack);
    changed_ = true;
}

bool Inventory::empty() const {
    return std::all_of(lists_.begin(), lists_.end(), [&](const auto& list) { return empty(list.first); });
}

bool Inventory::empty(const std::string& name) const {
    return std::all_of(list(name).begin(), list(name).end(), [](const ItemStack& s) { return s.empty(); });
}

bool Inventory::contains(const std::string& name, const ItemStack& stack, bool match_meta) const {
    if (stack.empty()) return true;
    int count = 0;
    for (const ItemStack& s : list(name))
        if (s.name == stack.name && (!match_meta || s.meta == stack.meta)) count += s.count;
    return count >= stack.count;
}

bool Inventory::room_for(const std::string& name, const ItemStack& stack) const {
    int left = stack.count;
    const int most = content_->stack_max(stack.name);
    for (const ItemStack& s : list(name))
        if (s.empty() || s.alike(stack)) left -= std::max(0, most - s.count);
    return stack.empty() || left <= 0;
}

void Inventory::bring_forward(const std::string& name, int shown) {
    if (size(name) <= shown) return;
    List& stacks = lists_[name];
    const auto hidden = stacks.begin() + shown;
    // `free` only moves ahead, as the slots behind it are already filled. With 2 shown slots
    // holding A and nothing, and B and C after them, B goes to slot 2 and C stays hidden.
    auto free = stacks.begin();
    for (auto stack = hidden; stack != stacks.end(); ++stack) {
        if (stack->empty()) continue;
        free = std::find_if(free, hidden, [](const ItemStack& s) { return s.empty(); });
        if (free == hidden) return;
        std::swap(*free, *stack);
        changed_ = true;
    }
}

ItemStack Inventory::add_to_slot(const std::string& name, int slot, ItemStack stack) {
    if (stack.empty() || slot < 1 || slot > size(name)) return stack;
    ItemStack& place = lists_[name][static_cast<std::size_t>(slot - 1)];
    if (!place.empty() && !place.alike(stack)) return stack;
    const int fits = std::min(stack.count, content_->stack_max(stack.name) - place.count);
    if (fits <= 0) return stack;
    // Computed before `place` is overwritten. With 95 items in the slot, 10 to add and a maximum
    // of 99, 4 fit, the slot ends at 99 and 6 are returned.
    const int count = place.count + fits;
    place = stack;
    place.count = count;
    stack.take(fits);
    changed_ = true;
    return stack;
}

ItemStack Inventory::add(const std::string& name, ItemStack stack) {
    // The first pass visits occupied slots, the second free ones, so a free slot is used only when
    // no stack of the same kind can take more.
    for (const bool into_free : {false, true})
        for (int slot = 1; slot <= size(name) && !stack.empty(); ++slot)
            if (list(name)[static_cast<std::size_t>(slot - 1)].empty() == into_free)
                stack = add_to_slot(name, slot, std::move(stack));
    return stack;
}

ItemStack Inventory::remove(const std::string& name, const ItemStack& stack) {
    ItemStack removed;
    const auto it = lists_.find(name);
    if (it == lists_.end() || stack.empty()) return removed;
    for (auto s = it->second.rbegin(); s != it->second.rend() && removed.count < stack.count; ++s) {
        if (s->name != stack.name) continue;
        ItemStack taken = s->take(stack.count - removed.count);
        // Adds up what earlier rounds took. Removing 5 from slots with 4 and 3 items takes 3 from
        // the last slot and 2 from the first; the result holds 5 with the metadata from the first.
        taken.count += removed.count;
        removed = std::move(taken);
        changed_ = true;
    }
    return removed;
}

}  // namespace hearthvale
