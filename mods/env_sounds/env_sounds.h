#pragma once

#include <string>
#include <vector>

#include "engine/content/registry.h"

namespace hearthvale {

class Engine;
class Player;

// Lets players hear flowing water and lava. Each of the two sounds comes from the average position of its nodes around
// the player, and is the louder the more there are.
class EnvSounds {
public:
    explicit EnvSounds(Engine& engine);

private:
    void play_all();
    void play(const Player& player) const;

    struct Trigger {
        NodeId node;
        double gain;  // added for each such node
    };
    struct Ambience {
        std::string sound;
        double base_gain, max_gain;
        std::vector<Trigger> triggers;
    };

    Engine& engine_;
    std::vector<Ambience> ambiences_;
    NodeSet triggers_;  // the nodes of all triggers
};

}  // namespace hearthvale
