#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

// The villager takes one step straight towards a place that is more than one node away, without looking for a path. If
// the place is nearer than NEAR, he then turns to it.
struct StraightWalk {
    static constexpr const char* NAME = "folkmind:optimized_walk_to_pos";
    static constexpr double NEAR = 3;
    Vec end_pos;
    static void fields(auto& r, auto&& field) { field("end_pos", r.end_pos); }
    void run(Mind& self) const;
};

}  // namespace hearthvale
