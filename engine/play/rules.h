#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/objects/objects.h"
#include "engine/objects/player.h"

namespace hearthvale {

// The engine's operations that packages replace, each able to call the former one. Everybody, the
// engine too, goes through them.
class Rules {
public:
    // Creative by default or not: the world, as long as the setting "creative_mode" isn't chosen.
    Rules(Objects& objects, Settings& settings, bool creative = false);

    // Whether this player ("": nobody) may not change the node.
    Hook<bool(Pos, const std::string& player)> is_protected;
    // Whether anybody may dig the node, also where it is protected.
    Callbacks<bool(Pos)> is_free_to_dig;
    // Who refuses an action for that reason says so.
    Callbacks<void(Pos, const std::string& player)> on_protection_violation;
    void report_violation(Pos pos, const std::string& player);
    // Both in one: whether he is refused, which is reported then.
    bool refuses(Pos pos, const std::string& player) {
        if (!is_protected(pos, player)) return false;
        report_violation(pos, player);
        return true;
    }
    // The first protected place on a lattice that covers the box, its faces and corners included,
    // with at most `interval` nodes between the points.
    std::optional<Pos> protected_in(Box box, const std::string& player, double interval = 4) const;

    // Whether he builds without using anything up; of "", the whole world's setting.
    Hook<bool(const std::string& player)> is_creative;
    // What happens to the drops of a dug node.
    Hook<void(Pos, const std::vector<ItemStack>& drops, Actor digger)> handle_node_drops;
    // A player takes back what he has put into the world, such as a boat. What he has no room for lies there. Who is
    // creative and carries one already gets no second one.
    void take_back(const Vec& at, const ItemStack& item, Player& player) const;
    // Eating one item of a stack for so many points, which leaves `replacement`. Nothing when it
    // has written the hand itself.
    using Eating = std::optional<ItemStack>(int points, const ItemStack& replacement, ItemStack stack, Actor eater,
                                            const Pointed&);
    Hook<Eating> eat;
    // Every way of eating asks these first. What one answers is the result, and nothing is eaten.
    Callbacks<Eating> on_eat;

    // For `on_use` of food.
    ItemDef::Use eating(int points, const ItemStack& replacement = {}) const;

private:
    Objects& objects_;
    Setting<bool> creative_mode_;
    Setting<bool> node_drop_;
};

}  // namespace hearthvale
