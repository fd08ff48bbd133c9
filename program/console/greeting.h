#pragma once

#include "program/console/game.h"
#include "program/console/print.h"

namespace hearthvale {

// Returns some lines about the world and, if somebody plays, up to five things that he can try. Each of these is a
// sentence, followed by the commands as they are typed. The world runs until there is a villager to meet, for 20 s of
// game time at most.
Lines greeting(Game& game);

}  // namespace hearthvale
