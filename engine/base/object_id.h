#pragma once

#include <compare>
#include <cstdint>

namespace hearthvale {

// Identifies a player or an entity. Code that remembers an object keeps its id instead of a pointer: no number is used
// twice before the game is started again, so the id of an object that is gone finds nothing.
struct ObjectId {
    std::uint32_t number = 0;  // 0: no object

    auto operator<=>(const ObjectId&) const = default;
    explicit operator bool() const { return number != 0; }
};

}  // namespace hearthvale
