#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/base/vec.h"
#include "mods/folkmind/ways/walk_rules.h"

namespace hearthvale {

// The abilities on which the paths of somebody depend. The default values are those of an adult villager.
struct Walker {
    int height = 2;                          // in nodes
    int fear_height = 3;                     // he only drops by fewer nodes than this
    int jump_height = 4;                     // he climbs up to this many nodes
    std::function<bool(NodeId)> is_hurt_by;  // nodes that hurt him, which he avoids; empty: none
    std::function<bool(Pos)> is_locked_out;  // doors and gates that he can't open; empty: none
    bool swims = false;                      // he crosses water at its surface, and otherwise on its ground
};

// A step of a path, which ends with the walker standing in `node`. `WalkRules::feet_at` returns the exact position of
// his feet there.
struct PathStep {
    // The walker can pass through all of these. A node is `walkable` when it is free, `openable` when there is an open
    // or closed door or gate in it, and `non_walkable` when there is a thin plank in it.
    enum NodeType { walkable = 2, openable = 3, non_walkable = 4 };

    Pos node;
    NodeType type = walkable;
};

// The path search for people. Their paths lead in all eight directions, up and down steps, and through doors and gates,
// but never across a solid corner, up or down through a ceiling, over a fence or through something that hurts.
class Pathfinder {
public:
    explicit Pathfinder(const WalkRules& rules) : rules_(rules) {}

    // Returns the steps from `start`, the node in which the walker stands or in which his feet are, to `goal`, without
    // the start and with the goal. Returns none when the walker is already there, when there is no path, when it would
    // be longer than 100 steps, or when the search gives up after 2000 nodes. A `far` path may have any length, and the
    // search for it only gives up after 4000 nodes, so that it can take twice as long.
    std::vector<PathStep> find_path(Pos start, Pos goal, const Walker& walker, bool far = false) const;

    // Returns the node in which a walker stands whose feet are at a position, or to which he falls or swims up from it.
    // Where that is impossible, it is the nearest one beside it: who leans against a fence has his feet in its node.
    std::optional<Pos> place_of(const Vec& feet, const Walker& walker) const;
    // Whether a walker whose feet are at `from` can go straight along `way`. Steps of one node are no obstacle to him,
    // but doors and gates are, even open ones.
    bool is_clear(const Vec& from, const Vec& way, const Walker& walker) const;

private:
    const WalkRules& rules_;
};

}  // namespace hearthvale
