#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>

#include "engine/content/registry.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// Along which of a plan's axes, as it is stored, it is mirrored before it is turned.
enum class Mirror { none, x, z };

// How a plan is placed.
struct Orientation {
    int quarters = 0;  // 0 to 3 turns about y, each from +z to +x
    Mirror mirror = Mirror::none;

    Orientation() = default;
    // A mirrored plan is mirrored along z, with an `axis` of 1 along x, and with 3 along both, which is half a turn.
    Orientation(int turns, bool mirrored, int axis);

    Pos size_of(Pos plan) const { return quarters % 2 == 0 ? plan : Pos{plan.z, plan.y, plan.x}; }
    // Where a cell of a plan of that size lies in the building, from the building's lowest corner; and back.
    Pos place_of(Pos cell, Pos plan) const;
    Pos cell_at(Pos place, Pos plan) const;
};

// By the `param2` of a node in the plan: what it has in the building.
using TurnedParam2 = std::array<std::uint8_t, 256>;
const TurnedParam2& rotation_table(ParamType2 kind, Orientation orientation);
// The same for stairs around a corner. They have two sides that look alike, which a mirror exchanges.
const TurnedParam2& corner_rotation_table(Orientation orientation);

// Node types that take each other's place in a mirrored building.
class MirroredNodes {
public:
    explicit MirroredNodes(const Registry& content);

    // One direction. For an alias it counts under both names.
    void add_mirrored_node_type(const std::string& name, const std::string& mirrored_name);
    const std::string& mirrored(const std::string& name) const;

private:
    const Registry& content_;
    std::map<std::string, std::string> mirrored_node_;
};

}  // namespace hearthvale
