#pragma once

#include <functional>
#include <vector>

#include "engine/base/vec.h"
#include "mods/folkmind/ways/walk_rules.h"

namespace hearthvale {

// What the ways of somebody depend on; by itself, a grown villager.
struct Walker {
    int height = 2;                          // nodes that he fills
    int fear_height = 3;                     // he drops fewer nodes than that
    int jump_height = 4;                     // he climbs no more
    std::function<bool(NodeId)> is_hurt_by;  // he goes around such nodes; left out: nothing hurts him
    std::function<bool(Pos)> is_locked_out;  // of a door or gate; left out: all of them open to him
};

// A step of a way leads to the node in which his feet then are; how high, `WalkRules::feet_at` tells.
struct PathStep {
    enum NodeType { walkable = 2, openable = 3, non_walkable = 4 };

    Pos node;                  // openable: there is the door that he has to open first
    NodeType type = walkable;  // non_walkable: a plank lies there
};

// The ways of people: to all eight sides, up and down steps, through doors and gates, never across a corner, through a
// ceiling, over a fence or through what hurts.
class Pathfinder {
public:
    explicit Pathfinder(const WalkRules& rules) : rules_(rules) {}

    // From the node in which his feet are (`node_at(body.position())`) to the one in which they shall be. The steps
    // begin behind the start, and the last one is the goal. None: there is no way, it would be longer than 100 steps,
    // it is too hard to find, or he is there already.
    std::vector<PathStep> find_path(Pos start, Pos goal, const Walker& walker) const;

private:
    const WalkRules& rules_;
};

}  // namespace hearthvale
