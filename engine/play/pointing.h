#pragma once

#include "engine/base/pointed.h"
#include "engine/objects/objects.h"
#include "engine/objects/player.h"

namespace hearthvale {

// What a player's mouse does where there is none: he looks somewhere, and points at things.

// In degrees; the pitch goes from -90, straight down, to 90.
void look(Player& player, double yaw, double pitch);
void look_at(Player& player, Vec point);

// The side of the node `under` that faces `above`, whether or not he could see and reach it. The point on it is where
// his line of sight meets it, or its middle. Of a door or a bed, either half will do.
Pointed point_at(const Objects& objects, const Player& player, Pos under, Pos above);

}  // namespace hearthvale
