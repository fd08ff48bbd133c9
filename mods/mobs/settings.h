#pragma once

#include <string>

namespace hearthvale {

// What the player's settings say about creatures. Each has the name of its setting.
struct MobSettings {
    bool mobs_spawn = true;           // by themselves
    bool only_peaceful_mobs = false;  // monsters go as soon as they wake
    bool mobs_disable_blood = false;
    bool mob_hit_effect = false;  // who is hit is tinted for a moment
    bool mobs_drop_items = true;
    bool mobs_griefing = true;         // creatures may change nodes
    bool mobs_spawn_protected = true;  // also where nodes are protected
    bool mobs_spawn_monster_protected = true;
    bool remove_far_mobs = true;  // untamed ones whom all have left; otherwise they live for a time
    bool mob_area_spawn = false;  // they need room for their whole body, not just above one node
    double mob_difficulty = 1;    // multiplies health and damage
    double mob_nospawn_range = 12;
    double mob_active_limit = 0;  // 0: none, and nobody counts
    double mob_chance_multiplier = 1;
    bool enable_peaceful_player = false;  // creatures look for no targets
    bool mob_smooth_rotate = true;
    bool mob_height_fix = true;  // bodies of nearly a node's height fit under a ceiling
    double mob_node_timer_interval = 0.25;
    double mob_main_timer_interval = 1;
    bool mob_pathfinding_enable = true;
    std::string mob_pathfinding_algorithm = "Dijkstra";  // changes nothing: the engine has one way to search
    double mob_pathfinding_stuck_timeout = 3;
    double mob_pathfinding_stuck_path_timeout = 5;
    double mob_pathfinding_searchdistance = 16;
    double mob_pathfinding_max_jump = 4;
    double mob_pathfinding_max_drop = 6;

    static void fields(auto& r, auto&& field) {
        field("mobs_spawn", r.mobs_spawn);
        field("only_peaceful_mobs", r.only_peaceful_mobs);
        field("mobs_disable_blood", r.mobs_disable_blood);
        field("mob_hit_effect", r.mob_hit_effect);
        field("mobs_drop_items", r.mobs_drop_items);
        field("mobs_griefing", r.mobs_griefing);
        field("mobs_spawn_protected", r.mobs_spawn_protected);
        field("mobs_spawn_monster_protected", r.mobs_spawn_monster_protected);
        field("remove_far_mobs", r.remove_far_mobs);
        field("mob_area_spawn", r.mob_area_spawn);
        field("mob_difficulty", r.mob_difficulty);
        field("mob_nospawn_range", r.mob_nospawn_range);
        field("mob_active_limit", r.mob_active_limit);
        field("mob_chance_multiplier", r.mob_chance_multiplier);
        field("enable_peaceful_player", r.enable_peaceful_player);
        field("mob_smooth_rotate", r.mob_smooth_rotate);
        field("mob_height_fix", r.mob_height_fix);
        field("mob_node_timer_interval", r.mob_node_timer_interval);
        field("mob_main_timer_interval", r.mob_main_timer_interval);
        field("mob_pathfinding_enable", r.mob_pathfinding_enable);
        field("mob_pathfinding_algorithm", r.mob_pathfinding_algorithm);
        field("mob_pathfinding_stuck_timeout", r.mob_pathfinding_stuck_timeout);
        field("mob_pathfinding_stuck_path_timeout", r.mob_pathfinding_stuck_path_timeout);
        field("mob_pathfinding_searchdistance", r.mob_pathfinding_searchdistance);
        field("mob_pathfinding_max_jump", r.mob_pathfinding_max_jump);
        field("mob_pathfinding_max_drop", r.mob_pathfinding_max_drop);
    }
};

}  // namespace hearthvale
