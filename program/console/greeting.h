#pragma once

#include "program/console/game.h"
#include "program/console/print.h"

namespace hearthvale {

// What the game is, and five things to try from where the player is: below a sentence about each stand its commands, as
// they are typed. The world runs on until there is somebody to trade with, for 20 s of its time at most.
// Without a player, only the former.
Lines greeting(Game& game, const Player* player);

}  // namespace hearthvale
