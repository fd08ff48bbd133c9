#pragma once

#include "program/console/game.h"
#include "program/console/print.h"

namespace hearthvale {

// Five things to try, each with the commands for it, as they work from where the player is.
Lines things_to_try(Game& game, const Player& player);

}  // namespace hearthvale
