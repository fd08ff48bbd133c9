#pragma once

#include "engine/engine.h"

namespace hearthvale {

class Player;
class PlayerApi;

// A player model that also has animations for swimming, falling and crouching.
class AirGlide {
public:
    AirGlide(Engine& engine, PlayerApi& player_api);

    enum class Medium { air, liquid };
    // Whether the node `n` - 1 nodes below `pos` is of that medium.
    bool node_fsable(Pos pos, int n, Medium medium) const;
    // Whether all `n` nodes from `pos` downwards are of that medium.
    bool node_down_fsable(Pos pos, int n, Medium medium) const;
    // Whether there is a slab in front of the player, one node higher than `pos`.
    bool crouch_wa(const Player& player, Pos pos) const;

private:
    Engine& engine_;
};

}  // namespace hearthvale
