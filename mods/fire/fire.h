#pragma once

#include <map>
#include <string>

#include "engine/base/feed.h"
#include "engine/content/registry.h"

namespace hearthvale {

class Engine;
class Player;

// Flames, what lights them, and what they burn. A node with `on_ignite` decides itself what happens when it is lit,
// instead of getting a flame beside it. A node with `on_burn` decides what happens when it burns down, instead of being
// removed.
class Fire {
public:
    explicit Fire(Engine& engine);

    // Plays the crackling of all flames near a player as a single sound from their middle. The sound is only started
    // anew when its place or volume has changed.
    void update_player_sound(Player& player);
    void update_sounds_around(Pos) {}  // does nothing, as sounds are updated regularly; for packages that call it

private:
    void register_flames();
    void register_flint_and_steel();
    void register_coal_fire();
    void register_spreading();
    void register_sounds();

    std::optional<ItemStack> strike(ItemStack stack, Actor user, const Pointed& pointed);
    // Lights the node that is pointed at, if it can burn. Returns false if the node is unknown or protected, or if the
    // place where it would get a basic flame is protected.
    bool light(Actor user, const Pointed& pointed);
    // Whether the place is protected against the user, who is then told so.
    bool refuses(Pos pos, Actor user);
    void stop_sound(const std::string& player);

    Engine& engine_;
    NodeId basic_flame_ = IGNORE;
    NodeId permanent_flame_ = IGNORE;
    NodeSet air_{"air"};
    NodeSet flammable_{"group:flammable"};
    NodeSet flames_{"fire:basic_flame", "fire:permanent_flame"};
    struct Crackling {
        SoundHandle sound;
        Vec at;
        double gain;
    };
    std::map<std::string, Crackling> crackling_;  // by player name
    double since_sounds_ = 0;
};

}  // namespace hearthvale
