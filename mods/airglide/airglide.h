#pragma once

#include "engine/engine.h"

namespace hearthvale {

class Player;
class PlayerApi;

// Shows players swimming, floating, falling, and crouching under slabs.
class AirGlide {
public:
    AirGlide(Engine& engine, PlayerApi& player_api);

    enum class Medium { air, liquid };
    // Whether the `n`th node down, counting `pos` as the first, is of that medium.
    bool node_fsable(Pos pos, int n, Medium medium) const;
    // Whether all `n` nodes from `pos` downwards are of that medium.
    bool node_down_fsable(Pos pos, int n, Medium medium) const;
    // Whether a slab is one node above the node ahead of `pos`, in the direction in which the player looks.
    bool crouch_wa(const Player& player, Pos pos) const;

private:
    Engine& engine_;
};

}  // namespace hearthvale
