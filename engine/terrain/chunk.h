#pragma once

#include "engine/base/vec.h"

namespace hearthvale {

// New land is made in cubes of so many nodes a side, with lower corners at -32 + 80k.
inline constexpr int CHUNK_SIZE = 80;

// The lower corner of the chunk that holds a node.
constexpr Pos chunk_corner(Pos p) {
    const auto down = [](int c) {
        const int from = c + 32;
        return (from >= 0 ? from : from - CHUNK_SIZE + 1) / CHUNK_SIZE * CHUNK_SIZE - 32;
    };
    return {down(p.x), down(p.y), down(p.z)};
}

}  // namespace hearthvale
