#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/item_stack.h"

namespace hearthvale {

class Registry;

// Named lists of item stacks: of a player, a node, or standing alone. Slots count from 1. What
// rules do here asks no guard and tells nobody; moves by players go through PlayerActions.
class Inventory {
public:
    using List = std::vector<ItemStack>;

    explicit Inventory(const Registry& content) : content_(&content) {}

    const std::map<std::string, List>& lists() const { return lists_; }
    // A list that doesn't exist is an empty one.
    const List& list(const std::string& name) const;
    int size(const std::string& name) const { return static_cast<int>(list(name).size()); }
    // Makes the list where it is missing. Stacks in the slots that remain stay; 0 removes it.
    void set_size(const std::string& name, int slots);
    void set_list(const std::string& name, List stacks);
    void remove_list(const std::string& name);

    ItemStack get(const std::string& name, int slot) const;
    // Whatever the stack's limit. A slot that doesn't exist takes nothing.
    void set(const std::string& name, int slot, ItemStack stack);

    bool empty() const;  // in all lists
    bool empty(const std::string& name) const;
    // So many items of that name, in one slot or several; with the same metadata, if that counts.
    bool contains(const std::string& name, const ItemStack& stack, bool match_meta = false) const;
    bool room_for(const std::string& name, const ItemStack& stack) const;
    // Fills like stacks first, then free slots. Answers what didn't fit.
    ItemStack add(const std::string& name, ItemStack stack);
    // Takes so many items of that name, from the last slot on. Answers what was taken.
    ItemStack remove(const std::string& name, const ItemStack& stack);

    // For a list of which a form shows only the first slots: stacks behind them move into free ones.
    void bring_forward(const std::string& name, int shown);

    // Adds as much of the stack as one slot takes; answers the rest.
    ItemStack add_to_slot(const std::string& name, int slot, ItemStack stack);

    bool changed() const { return changed_; }
    void set_changed(bool changed) { changed_ = changed; }

private:
    const Registry* content_;
    std::map<std::string, List> lists_;
    bool changed_ = false;
};

}  // namespace hearthvale
