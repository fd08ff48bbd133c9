/*
 * Gathers the options of the creature package in one struct, which reads them from the engine's
 * `Settings` while it is being constructed. Each member's initializer gives the name, the default
 * and a description, so a new option needs just one declaration. The values are constant
 * afterwards, and code such as the punches and the spawner reads them as plain members. The
 * algorithm for finding ways is an enum, with a function beside it that supplies its names.
 */
#pragma once

#include <string_view>

#include "engine/base/describe.h"
#include "engine/base/settings.h"

namespace hearthvale {

// The order of these values has to match the list of names in `enum_name`.
enum class PathAlgorithm { dijkstra, astar, astar_noprefetch };

// Picks the name by the position of the value, so a value added to the enum needs its name at the
// same place here.
inline std::string_view enum_name(PathAlgorithm algorithm) {
    static constexpr std::string_view names[] = {"Dijkstra", "AStar", "AStar_noprefetch"};
    return pick_name(algorithm, names);
}

// The settings of this package. Each setting has the name of its member.
struct MobSettings {
    // Has to stay the first member: members are initialized in the order of their declaration, and
    // all the others read from this one. Being a reference, it also keeps the struct from being
    // assigned to.
    Settings& all;

    const bool mobs_spawn = all.at_start("mobs_spawn", true, "Creatures come by themselves.");
    const bool only_peaceful_mobs =
        all.at_start("only_peaceful_mobs", false, "There are no monsters: they go as soon as they wake.");
    // Blood needs both this to be false and a `blood_amount` above 0 in the creature's definition.
    const bool mobs_disable_blood = all.at_start("mobs_disable_blood", false, "Hits show no blood.");
    // When true, `show_hit` adds the damage texture for 0.3 seconds and then restores the usual
    // one.
    const bool mob_hit_effect =
        all.at_start("mob_hit_effect", false, "Creatures that are hit change their colour for a moment.");
    const bool mobs_drop_items = all.at_start("mobs_drop_items", true, "Dead creatures leave something behind.");
    const bool mobs_griefing =
        all.at_start("mobs_griefing", true, "Creatures may change nodes: eat grass, dig, blow things up.");
    const bool mobs_spawn_protected =
        all.at_start("mobs_spawn_protected", true, "Creatures come by themselves to protected places, too.");
    const bool mobs_spawn_monster_protected =
        all.at_start("mobs_spawn_monster_protected", true, "Monsters come by themselves to protected places, too.");
    const bool remove_far_mobs =
        all.at_start("remove_far_mobs", true,
                     "Untamed creatures go when all players have left them; otherwise they live for a time.");
    const bool mob_area_spawn =
        all.at_start("mob_area_spawn", false, "Creatures come only where there is room for their whole body.");
    const double mob_difficulty = all.at_start("mob_difficulty", 1.0, "Multiplies the health and damage of creatures.");
    const double mob_nospawn_range =
        all.at_start("mob_nospawn_range", 12.0, "No creature comes by itself so near to a player, in nodes.");
    const double mob_active_limit =
        all.at_start("mob_active_limit", 0.0, "With so many creatures awake, no more come; 0 sets no limit.");
    const double mob_chance_multiplier =
        all.at_start("mob_chance_multiplier", 1.0, "Creatures come so many times more rarely.");
    const bool enable_peaceful_player =
        all.at_start("enable_peaceful_player", false, "Creatures attack nobody who leaves them alone.");
    const bool mob_smooth_rotate = all.at_start("mob_smooth_rotate", true, "Creatures turn bit by bit, not at once.");
    const bool mob_height_fix =
        all.at_start("mob_height_fix", true, "Creatures that are about a node high fit under a ceiling.");
    const double mob_node_timer_interval = all.at_start(
        "mob_node_timer_interval", 0.25, "Seconds between two looks of a creature at the nodes around it.");
    const double mob_main_timer_interval =
        all.at_start("mob_main_timer_interval", 1.0, "Seconds between two decisions of a creature.");
    const bool mob_pathfinding_enable = all.at_start("mob_pathfinding_enable", true, "Creatures look for ways.");
    // The choice is still read and kept, so a configuration that names an algorithm has an option
    // to refer to.
    const PathAlgorithm mob_pathfinding_algorithm =
        all.at_start("mob_pathfinding_algorithm", PathAlgorithm::dijkstra,
                     "Changes nothing: there is one way to search, whatever it is called.");
    const double mob_pathfinding_stuck_timeout = all.at_start(
        "mob_pathfinding_stuck_timeout", 3.0, "Seconds for which a creature is stuck before it looks for a way.");
    const double mob_pathfinding_stuck_path_timeout =
        all.at_start("mob_pathfinding_stuck_path_timeout", 5.0,
                     "Seconds for which a creature is stuck on its way before it gives that up.");
    const double mob_pathfinding_searchdistance =
        all.at_start("mob_pathfinding_searchdistance", 16.0, "How far around them creatures look for a way, in nodes.");
    const double mob_pathfinding_max_jump =
        all.at_start("mob_pathfinding_max_jump", 4.0, "The highest jump on a way, in nodes.");
    const double mob_pathfinding_max_drop = all.at_start(
        "mob_pathfinding_max_drop", 6.0, "The deepest drop on a way for creatures that fear none, in nodes.");
    // The spawner compares with "less than": by default it still works with 98 objects around and
    // stops at 99.
    const double max_objects_per_block =
        all.at_start("max_objects_per_block", 99.0, "No creature comes by itself where so many objects are around.");
};

}  // namespace hearthvale
