#pragma once

#include <map>
#include <string>

#include "engine/base/feed.h"
#include "engine/content/registry.h"

namespace hearthvale {

class Engine;
class Player;

// Flames, what lights them, and what they consume. A node's `on_ignite` takes the place of a flame
// before it, its `on_burn` that of burning away.
class Fire {
public:
    explicit Fire(Engine& engine);

    // The crackling of all flames near a player, as one sound from their middle. It goes on until that moves or becomes
    // louder or softer.
    void update_player_sound(Player& player);
    void update_sounds_around(Pos) {}  // for packages that ask: all sounds follow by themselves

private:
    void register_flames();
    void register_flint_and_steel();
    void register_coal_fire();
    void register_spreading();
    void register_sounds();

    std::optional<ItemStack> strike(ItemStack stack, Actor user, const Pointed& pointed);
    // Lights what is pointed at, if that burns. False: he may not, or nobody knows the node.
    bool light(Actor user, const Pointed& pointed);
    // Whether a place is protected against him; then he is told.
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
    std::map<std::string, Crackling> crackling_;  // by player
    double since_sounds_ = 0;
};

}  // namespace hearthvale
