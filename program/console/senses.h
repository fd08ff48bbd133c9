#pragma once

#include <set>

#include "engine/base/feed.h"

namespace hearthvale {

class Objects;
class Player;

// What somebody at a terminal is told of all that happens: what reaches the player for whom he acts.
class Senses {
public:
    // Asked once for each event, in the order in which they happen. `player` is null while nobody plays.
    bool notice(const Event& event, const Player* player, const Objects& objects);

private:
    std::set<SoundHandle> loops_, once_;  // sounds that have reached him
};

}  // namespace hearthvale
