#pragma once

#include "engine/content/inventory.h"
#include "mods/folkmind/hands/inventory.h"

namespace hearthvale {

// A villager who acts as players do, for example to open a door. His `npc_id`, which can't be the name of a real
// player, stands for the player's name. What he gets, such as milk in a bucket, goes to his own inventory.
class AsPlayer : public Acting {
public:
    AsPlayer(Mind& self, const Registry& content, ItemStack wielded = {})
        : self_(self), received_(content), wielded_(std::move(wielded)) {
        received_.set_size("main", Villager::SLOTS);
    }
    AsPlayer(const AsPlayer&) = delete;
    ~AsPlayer() override {
        for (const ItemStack& stack : received_.list("main")) add_item_to_inventory(self_.villager, stack);
    }

    bool is_player() const override { return true; }
    std::string name() const override { return self_.villager.npc_id; }
    ObjectId id() const override { return self_.body.id(); }
    Inventory* inventory() override { return &received_; }
    ItemStack wielded() const override { return wielded_; }
    void set_wielded(ItemStack stack) override { wielded_ = std::move(stack); }
    Vec position() const override { return self_.body.position(); }
    Vec look() const override { return yaw_to_dir(self_.body.yaw()); }

private:
    Mind& self_;
    Inventory received_;
    ItemStack wielded_;
};

}  // namespace hearthvale
