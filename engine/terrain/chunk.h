#pragma once

#include "engine/base/vec.h"

namespace hearthvale {

// New land is made in chunks: cubes with this many nodes a side, whose lower corners lie at -32 + 80k on each axis.
inline constexpr int CHUNK_SIZE = 80;

// Returns the lower corner of the chunk that contains a node.
constexpr Pos chunk_corner(Pos p) {
    const auto down = [](int c) {
        const int from = c + 32;
        return (from >= 0 ? from : from - CHUNK_SIZE + 1) / CHUNK_SIZE * CHUNK_SIZE - 32;
    };
    return {down(p.x), down(p.y), down(p.z)};
}

}  // namespace hearthvale
