#pragma once

#include <set>

#include "mods/mobs/mobs.h"

namespace hearthvale {

// A kind of zombie, by what tells it from others. Left as it is, it walks upright.
struct Zombie {
    std::string name;  // of its package
    std::string description;
    std::string mesh = "walkingzombie.b3d";
    std::vector<TextureSet> textures;
    double health = 20;
    double height = 1.8;
    double stepheight = 1.1;
    double run_velocity = 3;
    double reach = 3;
    std::vector<MobDrop> drops;
    std::string random_sound;
    bool breaks_in = true;  // where a player is near: through doors and glass, and up ladders
    // Where it comes into the world.
    double chance = 7000;
    int active_object_count = 6;
    int max_light = 7;
    int min_height = -20000;
};

// The crawler, and how other packages add their zombies.
class CrawlerZombie {
public:
    CrawlerZombie(Engine& engine, Mobs& mobs);

    void register_zombie(const Zombie& zombie);

private:
    void break_in(Creature& zombie);

    Engine& engine_;
    Mobs& mobs_;
    const NodeSet breakable_, ladders_{"default:ladder_wood", "default:ladder_steel"};
    std::set<Pos> breaking_;  // doors and glass that will soon be gone
};

}  // namespace hearthvale
