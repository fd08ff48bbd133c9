#pragma once

#include <string>

#include "engine/base/describe.h"

namespace hearthvale {

// A node that a villager remembers, such as his bed, and where he stands to use it.
struct Place {
    enum class Status { shared, owned };

    std::string type;
    Pos pos, access_node;
    Status status = Status::shared;

    static void fields(auto& r, auto&& field) {
        field("type", r.type);
        field("pos", r.pos);
        field("access_node", r.access_node);
        field("status", r.status);
    }
};
inline std::string_view enum_name(Place::Status status) { return pick_name(status, {"shared", "owned"}); }

}  // namespace hearthvale
