#pragma once

#include <optional>

#include "engine/base/describe.h"

namespace hearthvale {

// How a villager's body is stored: whether he stands, walks, sits or lies. `is_idle` is also set while he sits or lies.
struct Movement {
    struct Walking {
        bool is_walking = false;        // only set while he walks to `target_pos`, not when he walks without a target
        std::optional<Vec> target_pos;  // where his latest step to another node ends

        static void fields(auto& r, auto&& field) {
            field("is_walking", r.is_walking);
            field("target_pos", r.target_pos);
        }
    };
    bool is_idle = false, is_sitting = false, is_laying = false;
    Walking walking;
    double yaw = 0;            // used to turn a sitting or lying villager when his land is loaded
    std::optional<Pos> place;  // the node that he uses or is on his way to, mostly a bed or seat
    bool is_marked = true;     // whether `place` is marked as used for him; the mark is removed when he leaves

    // Whether he sits or lies.
    bool rests() const { return is_sitting || is_laying; }

    static void fields(auto& r, auto&& field) {
        field("is_idle", r.is_idle);
        field("is_sitting", r.is_sitting);
        field("is_laying", r.is_laying);
        field("walking", r.walking);
        field("yaw", r.yaw);
        field("place", r.place);
        field("is_marked", r.is_marked);
    }
};

}  // namespace hearthvale
