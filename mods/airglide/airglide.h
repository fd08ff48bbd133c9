#pragma once

#include "engine/engine.h"

namespace hearthvale {

class Player;
class PlayerApi;

// A model for players that also swims, falls and crouches.
class AirGlide {
public:
    AirGlide(Engine& engine, PlayerApi& player_api);

    enum class Medium { air, liquid };
    // Whether the node at a place, or n - 1 nodes below it, is that.
    bool node_fsable(Pos pos, int n, Medium medium) const;
    // The same of all n nodes from there down.
    bool node_down_fsable(Pos pos, int n, Medium medium) const;
    // Whether somebody faces a slab that hangs a node above a place.
    bool crouch_wa(const Player& player, Pos pos) const;

private:
    Engine& engine_;
};

}  // namespace hearthvale
