#pragma once

#include <optional>

#include "engine/base/object_id.h"
#include "engine/base/vec.h"

namespace hearthvale {

// What somebody points at: nothing, a node, or an object.
struct Pointed {
    enum class Kind { nothing, node, object };

    Kind kind = Kind::nothing;
    Pos under;  // the node that is pointed at
    Pos above;  // the position next to it, in front of the face that is pointed at
    ObjectId object;
    std::optional<Vec> point;  // where the line of sight meets the node or the object

    static Pointed node(Pos under, Pos above, std::optional<Vec> point = {}) {
        return {Kind::node, under, above, {}, point};
    }
    static Pointed at_object(ObjectId id) { return {Kind::object, {}, {}, id, {}}; }

    bool is_node() const { return kind == Kind::node; }
    bool is_object() const { return kind == Kind::object; }
};

}  // namespace hearthvale
