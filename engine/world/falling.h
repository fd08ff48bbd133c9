#pragma once

#include <functional>
#include <vector>

#include "engine/world/map.h"

namespace hearthvale {

// Nodes of the group `falling_node` fall when nothing walkable is below; those of `attached_node`
// break off when what they hang on is gone. Nothing checks by itself: rules that take support away
// ask for it. What isn't in memory supports.
class Falling {
public:
    Falling(Map& map, Registry& content) : map_(map), content_(content) {}

    // The node at a place and the six beside it; where one goes, those beside it too, and so on.
    void check_around(Pos pos);
    // This one alone. Answers whether it went.
    bool check(Pos pos);
    // Callbacks of a node that is just going may ask as well: that is looked at when it has gone.

    // Whether a node of `attached_node` finds its support there; others need none.
    bool holds(Pos pos, Node node) const;

    // What becomes of a node that falls, and of one that breaks off. It has been removed, with its
    // callbacks.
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
