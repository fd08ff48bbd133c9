#pragma once

#include <compare>
#include <cstdint>

namespace hearthvale {

// Identifies a player or an entity. Code that remembers one keeps this instead of a pointer: a number is never used
// twice in a run, so the id of an object that is gone finds nothing.
struct ObjectId {
    std::uint32_t number = 0;  // 0: no object

    auto operator<=>(const ObjectId&) const = default;
    explicit operator bool() const { return number != 0; }
};

}  // namespace hearthvale
