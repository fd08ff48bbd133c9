#pragma once

#include <set>

#include "mods/mobs/mobs.h"

namespace hearthvale {

// A type of zombies. The defaults are those of a zombie that walks upright.
struct Zombie {
    std::string name;  // of its package and of its type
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
    bool breaks_in = true;  // breaks doors and glass and climbs ladders when a player is near
    // Where and how often it appears.
    double chance = 7000;
    int active_object_count = 6;
    int max_light = 7;
    int min_height = -20000;
};

// The crawler zombie, and the function with which other packages add their zombies.
class CrawlerZombie {
public:
    CrawlerZombie(Engine& engine, Mobs& mobs);

    void register_zombie(const Zombie& zombie);

private:
    void break_in(Creature& zombie);

    Engine& engine_;
    Mobs& mobs_;
    const NodeSet breakable_, ladders_{"default:ladder_wood", "default:ladder_steel"};
    std::set<Pos> breaking_;  // doors and glass that will soon be removed
};

}  // namespace hearthvale
