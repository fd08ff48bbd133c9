#pragma once

#include <cstdint>

namespace hearthvale {

// The number of a node name. It is kept with the world and never given to another name.
using NodeId = std::uint16_t;

inline constexpr NodeId IGNORE = 1;  // what stands where nothing is loaded or made yet
inline constexpr NodeId AIR = 2;

struct Node {
    NodeId id = IGNORE;
    std::uint8_t param1 = 0;  // light; kept by the map itself
    std::uint8_t param2 = 0;  // what it means follows from the definition's `paramtype2`

    constexpr Node() = default;
    constexpr Node(NodeId id_, int param2_ = 0) : id(id_), param2(static_cast<std::uint8_t>(param2_)) {}

    // Light isn't part of what a node is.
    constexpr bool operator==(const Node& o) const { return id == o.id && param2 == o.param2; }
};

}  // namespace hearthvale
