#pragma once

#include "engine/base/describe.h"

namespace hearthvale {

// How villagers rest on a node. Beds and seats say so where they are defined:
//
//     player_api.seats.rest.set(def, {.on = Rest::On::bed_foot, .height = 1.4});
struct Rest {
    enum class On {
        nothing,
        bed_foot,  // the half by which villagers know a bed
        bed_head,
        seat,
        step,  // a stair: villagers sit on one when they are sent there, and look for none
    };
    On on = On::nothing;
    double height = 1;   // of the body above the middle of the node
    double forward = 0;  // of a villager who sits: from the middle, to where the node faces

    bool is_bed() const { return on == On::bed_foot; }
    bool is_seat() const { return on == On::seat || on == On::step; }

    static void fields(auto& r, auto&& field) {
        field("on", r.on);
        field("height", r.height);
        field("forward", r.forward);
    }
};
inline std::string_view enum_name(Rest::On on) {
    return pick_name(on, {"nothing", "bed_foot", "bed_head", "seat", "step"});
}

}  // namespace hearthvale
