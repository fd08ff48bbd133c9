#pragma once

#include <string_view>
#include <vector>

#include "engine/terrain/noise.h"

namespace hearthvale {

struct Biome;

// What the seed alone says about all nodes of one x and z.
struct Column {
    int ground = 0;      // the height of its top node
    int altitude = 0;    // the height by which its biome and its plants are chosen
    int roof = 0;        // the highest that caves reach
    bool river = false;  // what lies over low ground is a river's water
    float heat = 50;     // about 0 to 100, as humidity is
    float humidity = 50;
    // What differs from node to node, so that countries blend where they meet.
    float heat_blend = 0, humidity_blend = 0;

    // Known once biomes are.
    int climate = 0;               // below the ground, where nothing blends
    const Biome* biome = nullptr;  // on the ground
};

// The shape of the land, before anything is laid on it or cut into it.
class Relief {
public:
    static constexpr int SEA = 1;    // the height of its top nodes
    static constexpr int LEVEL = 8;  // the ground of worlds that are level

    Relief(std::uint64_t seed, bool level);

    // Of a square, x fastest, then z.
    std::vector<Column> map(int x, int z, int size) const { return map(x, z, size, true); }
    // The height of the ground there, in half the time.
    std::vector<int> heights(int x, int z, int size) const;

private:
    std::vector<Column> map(int x, int z, int size, bool with_climate) const;
    Column column(const float* fields) const;

    bool level_;
    std::vector<Noise> fields_;
};

}  // namespace hearthvale
