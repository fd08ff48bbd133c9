#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

// The villager takes one step straight towards a place, without looking for a way. If the place is near, he then turns
// to it.
struct StraightWalk {
    static constexpr const char* NAME = "folkmind:optimized_walk_to_pos";
    static constexpr double NEAR = 3;
    Vec end_pos;
    static void fields(auto& r, auto&& field) { field("end_pos", r.end_pos); }
    void run(Mind& self) const;
};

}  // namespace hearthvale
