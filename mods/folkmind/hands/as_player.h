#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

// A villager who does as players do, such as opening a door: he answers as one, whose name no player can have.
class AsPlayer : public Acting {
public:
    explicit AsPlayer(const Mind& self, ItemStack wielded = {}) : self_(self), wielded_(std::move(wielded)) {}

    bool is_player() const override { return true; }
    std::string name() const override { return self_.villager.npc_id; }
    ObjectId id() const override { return self_.body.id(); }
    ItemStack wielded() const override { return wielded_; }
    void set_wielded(ItemStack stack) override { wielded_ = std::move(stack); }
    Vec position() const override { return self_.body.position(); }
    Vec look() const override { return yaw_to_dir(self_.body.yaw()); }

private:
    const Mind& self_;
    ItemStack wielded_;
};

}  // namespace hearthvale
