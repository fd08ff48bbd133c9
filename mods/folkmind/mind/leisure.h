#pragma once

#include "mods/folkmind/mind/mind.h"

// Programs for a villager who has nothing else to do: he stands about and turns to those who pass by, or strolls.
namespace hearthvale {

class Engine;

void register_leisure(Skills& skills, Engine& engine);

struct Idle {
    static constexpr const char* NAME = "folkmind:idle";
    bool acknowledge_nearby_objs = false;  // he turns to players, villagers and animals near him
    double obj_search_radius = 4;
    int wander_chance = 30;  // out of 101
    double max_wandering_radius = 10;
    double max_acknowledge_time = 0;  // seconds after which he stops turning to others if nobody talks to him; 0: never
    static void fields(auto& r, auto&& field) {
        field("acknowledge_nearby_objs", r.acknowledge_nearby_objs);
        field("obj_search_radius", r.obj_search_radius);
        field("wander_chance", r.wander_chance);
        field("max_wandering_radius", r.max_wandering_radius);
        field("max_acknowledge_time", r.max_acknowledge_time);
    }
    void run(Mind& self) const;
};

struct Wander {
    static constexpr const char* NAME = "folkmind:wander";
    bool acknowledge_nearby_objs = false;
    double obj_search_radius = 3;
    int chance = 60;         // of taking a step, out of 101
    double max_radius = 10;  // he turns back this many nodes from where he started
    double speed = 1;
    int idle_chance = 10;  // of standing idle afterwards, out of 101
    double max_acknowledge_time = 0;
    static void fields(auto& r, auto&& field) {
        field("acknowledge_nearby_objs", r.acknowledge_nearby_objs);
        field("obj_search_radius", r.obj_search_radius);
        field("chance", r.chance);
        field("max_radius", r.max_radius);
        field("speed", r.speed);
        field("idle_chance", r.idle_chance);
        field("max_acknowledge_time", r.max_acknowledge_time);
    }
    void run(Mind& self) const;
};

}  // namespace hearthvale
