#pragma once

#include <functional>
#include <vector>

#include "engine/world/map.h"

namespace hearthvale {

// Lets nodes fall that have lost their support. Those of the group `falling_node` fall when the node below isn't
// walkable; those of `attached_node` break off when the node that they hang on isn't. Nothing checks this by itself:
// code that removes a support has to call `check_around`. Nodes that aren't in memory count as a support.
class Falling {
public:
    Falling(Map& map, Registry& content) : map_(map), content_(content) {}

    // Callbacks of a node that is being removed may call these two as well. The checks are then made after its removal,
    // and `check` returns false.

    // Checks a node and the six beside it. Where one falls or breaks off, those beside it are checked too, and so on.
    void check_around(Pos pos);
    // Checks a single node. Returns whether it fell or broke off.
    bool check(Pos pos);

    // Whether a node of `attached_node` would have its support at this position. True for all other nodes.
    bool has_support(Pos pos, Node node) const;

    // Called for a node that falls, and for one that breaks off. The node has already been removed, with its callbacks.
    using Gone = std::function<void(Pos, Node, const NodeMeta& old_meta)>;
    Gone let_fall;
    Gone break_off;

private:
    bool supports(Pos pos) const { return content_.traits(map_.get(pos).id).walkable; }
    bool let_go(Pos pos);
    void wait_around(Pos pos);
    void check_waiting();

    Map& map_;
    Registry& content_;
    std::vector<Pos> waiting_;
    bool letting_go_ = false;
};

}  // namespace hearthvale
