#pragma once

#include "engine/base/pointed.h"
#include "engine/objects/objects.h"
#include "engine/objects/player.h"

namespace hearthvale {

// These functions do what a player's mouse does, for programs without a mouse: the player looks somewhere and points at
// things.

// Angles are in degrees; the pitch goes from -90, straight down, to 90.
void look(Player& player, double yaw, double pitch);
void look_at(Player& player, Vec point);

// Returns the side of the node `under` that faces `above`, whether or not the player could see and reach it. The point
// on it is where his line of sight meets that side, or else the middle of the side. For a door or a bed, `under` may be
// either half.
Pointed point_at(const Objects& objects, const Player& player, Pos under, Pos above);

}  // namespace hearthvale
