#pragma once

#include <functional>

#include "engine/world/map.h"

namespace hearthvale {

// Nodes of the group `falling_node` fall when nothing walkable is below; those of `attached_node`
// break off when what they hang on is gone. Nothing checks by itself: rules that take support away
// ask for it.
class Falling {
public:
    Falling(Map& map, Registry& content) : map_(map), content_(content) {}

    // The node at a place and, where it goes or has gone, all that rested on it.
    void check_around(Pos pos);
    // This one alone. Answers whether it went.
    bool check(Pos pos);

    // What becomes of a node that falls, and of one that breaks off.
    std::function<void(Pos, Node)> let_fall;
    std::function<void(Pos, Node)> break_off;

private:
    Map& map_;
    Registry& content_;
};

}  // namespace hearthvale
