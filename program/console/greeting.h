#pragma once

#include "program/console/game.h"
#include "program/console/print.h"

namespace hearthvale {

// Tells about the world, and of five things to try from where the player is, if anybody plays: below a sentence about
// each stand its commands, as they are typed. The world runs until there is somebody to meet, for 20 s of its time at
// most.
Lines greeting(Game& game);

}  // namespace hearthvale
