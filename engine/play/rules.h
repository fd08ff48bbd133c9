#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/objects/objects.h"
#include "engine/objects/player.h"

namespace hearthvale {

// Rules of the game that packages may replace or add to. A replacement may call the former function. All code goes
// through these hooks, including the engine's own.
class Rules {
public:
    // `creative` is the default of the setting "creative_mode".
    Rules(Objects& objects, Settings& settings, bool creative = false);

    // Whether a node is protected against a player ("" for nobody), who then may not change it.
    Hook<bool(Pos, const std::string& player)> is_protected;
    // Whether anybody may dig the node, also where it is protected.
    Callbacks<bool(Pos)> is_free_to_dig;
    // These are called by `report_violation`, which reports that protection has kept a player from doing something.
    Callbacks<void(Pos, const std::string& player)> on_protection_violation;
    void report_violation(Pos pos, const std::string& player);
    // Whether a node is protected against a player. If so, reports the violation.
    bool refuses(Pos pos, const std::string& player) {
        if (!is_protected(pos, player)) return false;
        report_violation(pos, player);
        return true;
    }
    // Returns the first protected position on a lattice that covers the box, including its faces and corners.
    // Neighbouring points of the lattice are at most `interval` nodes apart.
    std::optional<Pos> protected_in(Box box, const std::string& player, double interval = 4) const;

    // Whether a player builds without using anything up. For "", this is the setting of the whole world.
    Hook<bool(const std::string& player)> is_creative;
    // Decides what happens to the drops of a dug node.
    Hook<void(Pos, const std::vector<ItemStack>& drops, Actor digger)> handle_node_drops;
    // Gives back to a player an item that he had put into the world, such as a boat. If he has no room for it, it is
    // dropped at `at`. A creative player who already carries such an item gets no second one.
    void take_back(const Vec& at, const ItemStack& item, Player& player) const;
    // Eats one item of a stack. This restores `points` hit points and leaves `replacement`. Returns the new content of
    // the hand, or nullopt when the function has already changed the hand itself.
    using Eating = std::optional<ItemStack>(int points, const ItemStack& replacement, ItemStack stack, Actor eater,
                                            const Pointed&);
    Hook<Eating> eat;
    // These are asked before something is eaten. When one returns a stack, that is the result, and nothing is eaten.
    Callbacks<Eating> on_eat;

    // Returns a function for the `on_use` of food.
    ItemDef::Use eating(int points, const ItemStack& replacement = {}) const;

private:
    Objects& objects_;
    Setting<bool> creative_mode_;
    Setting<bool> node_drop_;
};

}  // namespace hearthvale
