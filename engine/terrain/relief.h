#pragma once

#include <string_view>
#include <vector>

#include "engine/terrain/noise.h"

namespace hearthvale {

struct Biome;

// The heights and the climate of one column of nodes (all nodes with the same x and z). They follow from the world's
// seed alone.
struct Column {
    int ground = 0;      // y of the top node of the ground
    int altitude = 0;    // the height that decides about its biome and its decorations
    int roof = 0;        // the greatest y at which caves are cut
    bool river = false;  // whether the water above low ground is a river's
    float heat = 50;     // mostly 0 to 100, like the humidity
    float humidity = 50;
    // Small offsets to heat and humidity that differ from column to column, so that neighbouring biomes mix where they
    // meet.
    float heat_blend = 0, humidity_blend = 0;

    // Set by `choose_biomes`.
    int climate = 0;               // for the nodes below the ground; without the offsets
    const Biome* biome = nullptr;  // at the surface; with the offsets
};

// Calculates the shape of the land from the world's seed, before any node is placed.
class Relief {
public:
    static constexpr int SEA = 1;    // y of the top nodes of the sea
    static constexpr int LEVEL = 8;  // y of the ground in level worlds

    Relief(std::uint64_t seed, bool level);

    // Returns the columns of a square whose lowest corner lies at `x`, `z`: x fastest, then z.
    std::vector<Column> map(int x, int z, int size) const { return map(x, z, size, true); }
    // Returns only the height of the ground in each column of such a square, which takes half the time.
    std::vector<int> heights(int x, int z, int size) const;

private:
    std::vector<Column> map(int x, int z, int size, bool with_climate) const;
    Column column(const float* fields) const;

    bool level_;
    std::vector<Noise> fields_;
};

}  // namespace hearthvale
