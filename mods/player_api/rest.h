#pragma once

#include "engine/base/describe.h"

namespace hearthvale {

// How villagers rest on a node. Packages set it for beds and seats when they define them:
//
//     player_api.seats.rest.set(def, {.on = Rest::On::bed_foot, .height = 1.4});
struct Rest {
    enum class On {
        nothing,
        bed_foot,  // villagers recognise a bed by this half
        bed_head,
        seat,
        step,  // a stair: villagers sit on it only when they are sent there
    };
    On on = On::nothing;
    double height = 1;  // of the villager's body above the middle of the node
    // Distance of a sitting villager from the middle of the node, in the direction of the node's facing. He looks the
    // other way.
    double forward = 0;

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
