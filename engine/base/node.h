#pragma once

#include <cstdint>
#include <ostream>

namespace hearthvale {

// The number that stands for a node name. It is stored with the world and never given to another name.
using NodeId = std::uint16_t;

inline constexpr NodeId IGNORE = 1;  // at all positions that aren't in memory or whose land isn't made yet
inline constexpr NodeId AIR = 2;

struct Node {
    NodeId id = IGNORE;
    std::uint8_t param1 = 0;  // both kinds of light; `Map::light` returns the light that players see
    std::uint8_t param2 = 0;  // its meaning depends on the definition's `paramtype2`

    constexpr Node() = default;
    constexpr Node(NodeId id_, int param2_ = 0) : id(id_), param2(static_cast<std::uint8_t>(param2_)) {}

    // Nodes that differ only in their light are equal.
    constexpr bool operator==(const Node& o) const { return id == o.id && param2 == o.param2; }
};

// Writes the numbers `id` and `param2`. Failed tests show nodes this way.
inline std::ostream& operator<<(std::ostream& out, Node node) { return out << node.id << ' ' << int{node.param2}; }

}  // namespace hearthvale
