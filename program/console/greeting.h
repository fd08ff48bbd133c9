#pragma once

#include "program/console/game.h"
#include "program/console/print.h"

namespace hearthvale {

// Returns some lines about the world and, if somebody plays, up to five things that he can try. Each of these is a
// sentence, followed by the commands as they are typed. To find a good villager to meet, the world first runs for up to
// 20 s of game time.
Lines greeting(Game& game);

}  // namespace hearthvale
