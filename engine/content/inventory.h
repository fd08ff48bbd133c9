#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/item_stack.h"

namespace hearthvale {

class Registry;

// Named lists of item stacks. An inventory belongs to a player or a node, or it stands alone. Slots count from 1.
// Changes made here run no callbacks. Moves by players go through PlayerActions, which first asks the `allow_...`
// callbacks of the inventory's owner and then calls its `on_...` callbacks.
class Inventory {
public:
    using List = std::vector<ItemStack>;

    explicit Inventory(const Registry& content) : content_(&content) {}

    const std::map<std::string, List>& lists() const { return lists_; }
    // Returns an empty list when there is none of that name.
    const List& list(const std::string& name) const;
    int size(const std::string& name) const { return static_cast<int>(list(name).size()); }
    // Changes the number of slots, and adds the list if it is missing. Stacks stay in the slots that remain. With 0
    // slots, the list is removed.
    void set_size(const std::string& name, int slots);
    void set_list(const std::string& name, List stacks);
    void remove_list(const std::string& name);

    ItemStack get(const std::string& name, int slot) const;
    // Puts a stack into a slot, even if it is larger than `stack_max`. Does nothing when there is no such slot.
    void set(const std::string& name, int slot, ItemStack stack);

    bool empty() const;  // whether all lists are empty
    bool empty(const std::string& name) const;
    // Whether the list holds at least this many such items, in one slot or several. With `match_meta`, their metadata
    // has to be equal too.
    bool contains(const std::string& name, const ItemStack& stack, bool match_meta = false) const;
    bool room_for(const std::string& name, const ItemStack& stack) const;
    // Adds items, first to stacks of the same kind and then to free slots. Returns the items that didn't fit.
    ItemStack add(const std::string& name, ItemStack stack);
    // Removes up to this many items of the same name, beginning with the last slot. Returns the removed items in one
    // stack, with the wear and the metadata of those that were removed last.
    ItemStack remove(const std::string& name, const ItemStack& stack);

    // Moves stacks that lie behind the first `shown` slots into free slots among these. It is for lists of which a form
    // shows only the first slots.
    void bring_forward(const std::string& name, int shown);

    // Adds as many of the items as fit into one slot. Returns the rest.
    ItemStack add_to_slot(const std::string& name, int slot, ItemStack stack);

    // Whether anything has changed since `set_changed(false)`, which is called when the inventory has been stored with
    // its node.
    bool changed() const { return changed_; }
    void set_changed(bool changed) { changed_ = changed; }

private:
    const Registry* content_;
    std::map<std::string, List> lists_;
    bool changed_ = false;
};

}  // namespace hearthvale
