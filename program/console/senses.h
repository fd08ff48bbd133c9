#pragma once

#include <set>

#include "engine/base/feed.h"

namespace hearthvale {

class Objects;
class Player;

// Decides which events are printed at a terminal: sounds and particles only when they reach the player for whom
// commands act, the end of a sound only when the sound has reached him, and all other events.
class Senses {
public:
    // Returns whether the event is printed. Has to be called once for each event, in the order in which they happen.
    // `player` is null while nobody plays.
    bool notice(const Event& event, const Player* player, const Objects& objects);

private:
    std::set<SoundHandle> loops_, one_shots_;  // sounds that have reached the player
};

}  // namespace hearthvale
