#pragma once

#include <compare>
#include <cstdint>

namespace hearthvale {

// What rules keep instead of a pointer to a player or an entity. Numbers are never used twice in a
// run, so one whose object is gone finds nothing.
struct ObjectId {
    std::uint32_t number = 0;  // 0: no object

    auto operator<=>(const ObjectId&) const = default;
    explicit operator bool() const { return number != 0; }
};

}  // namespace hearthvale
