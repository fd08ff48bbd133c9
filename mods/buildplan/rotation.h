#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>

#include "engine/content/registry.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// The axis along which a plan, as it is stored, is mirrored before it is turned.
enum class Mirror { none, x, z };

// How a plan is turned and mirrored when it is placed.
struct Orientation {
    int quarters = 0;  // 0 to 3 turns about y, each from +z to +x
    Mirror mirror = Mirror::none;

    Orientation() = default;
    // A mirrored plan is mirrored along z by default, along x if `axis` is 1, and along both if `axis` is 3, which
    // equals half a turn.
    Orientation(int turns, bool mirrored, int axis);

    Pos size_of(Pos plan) const { return quarters % 2 == 0 ? plan : Pos{plan.z, plan.y, plan.x}; }
    // `place_of` returns where a cell of a plan lies in the building, counted from the building's lowest corner.
    // `cell_at` does the reverse. `plan` is the size of the plan as it is stored.
    Pos place_of(Pos cell, Pos plan) const;
    Pos cell_at(Pos place, Pos plan) const;
};

// For each `param2` of a node in the plan, the `param2` that it has in the building.
using TurnedParam2 = std::array<std::uint8_t, 256>;
const TurnedParam2& rotation_table(ParamType2 kind, Orientation orientation);
// The same for stairs around a corner. Two adjacent sides of such a stair look alike, and mirroring exchanges them.
const TurnedParam2& corner_rotation_table(Orientation orientation);

// Node types that replace each other in a mirrored building, such as doors with the hinge on the left and on the right.
class MirroredNodes {
public:
    explicit MirroredNodes(const Registry& content);

    // Adds one direction only. If a name is an alias, the pair also counts for the node that it stands for.
    void add_mirrored_node_type(const std::string& name, const std::string& mirrored_name);
    const std::string& mirrored(const std::string& name) const;

private:
    const Registry& content_;
    std::map<std::string, std::string> mirrored_node_;
};

}  // namespace hearthvale
