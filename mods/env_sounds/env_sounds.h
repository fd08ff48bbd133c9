#pragma once

#include <string>
#include <vector>

#include "engine/content/registry.h"

namespace hearthvale {

class Engine;
class Player;

// Flowing water and lava are heard from where most of it is, the louder the more there is.
class EnvSounds {
public:
    explicit EnvSounds(Engine& engine);

private:
    void play_all();
    void play(const Player& player) const;

    struct Trigger {
        NodeId node;
        double gain;  // that each such node adds
    };
    struct Ambience {
        std::string sound;
        double base_gain, max_gain;
        std::vector<Trigger> triggers;
    };

    Engine& engine_;
    std::vector<Ambience> ambiences_;
    NodeSet triggers_;  // of all
};

}  // namespace hearthvale
