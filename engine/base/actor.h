#pragma once

#include <string>

#include "engine/base/item_stack.h"
#include "engine/base/object_id.h"
#include "engine/base/vec.h"

namespace hearthvale {

class Inventory;
class Player;

// Somebody who acts on the world, with all that the game's rules need to know about him. A function that isn't
// overridden returns the same as for nobody. For example, a villager who opens a door acts as a player with a name of
// his own.
class Acting {
public:
    virtual ~Acting() = default;

    virtual bool is_player() const { return false; }
    virtual std::string name() const { return {}; }
    virtual ObjectId id() const { return {}; }
    virtual Player* player() { return nullptr; }  // null for all but real players
    virtual Inventory* inventory() { return nullptr; }
    virtual ItemStack wielded() const { return {}; }
    virtual void set_wielded(ItemStack) {}
    virtual Vec position() const { return {}; }
    virtual Vec look() const { return {}; }  // a unit vector, or a zero vector for nobody
    virtual bool sneaking() const { return false; }
};

// Whoever acts on the world: an `Acting`, or nobody. An `Actor` is valid only during the call that it is passed to; to
// remember somebody, keep a name or an ObjectId.
class Actor {
public:
    Actor() : acting_(&nobody()) {}
    Actor(Acting& acting) : acting_(&acting) {}

    explicit operator bool() const { return acting_ != &nobody(); }

    bool is_player() const { return acting_->is_player(); }
    std::string name() const { return acting_->name(); }
    ObjectId id() const { return acting_->id(); }
    Player* player() const { return acting_->player(); }
    Inventory* inventory() const { return acting_->inventory(); }
    ItemStack wielded() const { return acting_->wielded(); }
    void set_wielded(ItemStack stack) const { acting_->set_wielded(std::move(stack)); }
    Vec position() const { return acting_->position(); }
    Vec look() const { return acting_->look(); }
    bool sneaking() const { return acting_->sneaking(); }

private:
    static Acting& nobody() {
        static Acting nobody;
        return nobody;
    }
    Acting* acting_;
};

}  // namespace hearthvale
