/*
 * Checks that the bulk and single-point forms of Noise agree, and that its values spread as
 * expected and depend on the whole world seed.
 */
#include "engine/terrain/noise.h"

#include <gtest/gtest.h>

namespace hearthvale {

TEST(Noise, MapsHoldExactlyTheValuesOfSinglePoints) {
    const Box box{{-37, -5, 60}, {11, 6, 70}};
    // The cases cover a different spread on each axis with a negative seed, a single octave of
    // absolute values, and waves shorter than the distance between two nodes.
    for (const NoiseParams& params :
         {NoiseParams{.offset = 3, .scale = 7, .spread = {40, 9, 250}, .seed = -316, .octaves = 6, .persist = 0.7},
          NoiseParams{.spread = {5, 5, 5}, .octaves = 1, .persist = 0, .flags = "absvalue, eased"},
          NoiseParams{.spread = {0.4, 1, 3}, .octaves = 2}}) {
        const Noise noise(params, 0x123456789abcdefULL);
        std::vector<float> values;
        noise.map(box, values);
        // `i` only counts up, so the loops must run in the order in which `map` fills: x fastest,
        // z slowest.
        std::size_t i = 0;
        for (int z = box.min.z; z <= box.max.z; ++z)
            for (int y = box.min.y; y <= box.max.y; ++y)
                for (int x = box.min.x; x <= box.max.x; ++x)
                    ASSERT_EQ(values[i++], noise.at(x, y, z)) << x << " " << y << " " << z;
        // The flat area takes its sizes from the box: 11 + 37 + 1 = 49 nodes along x and 70 - 60 +
        // 1 = 11 along z.
        noise.map(box.min, 49, 11, values);
        i = 0;
        for (int z = box.min.z; z <= box.max.z; ++z)
            for (int x = box.min.x; x <= box.max.x; ++x) ASSERT_EQ(values[i++], noise.at(x, z)) << x << " " << z;
    }
}

TEST(Noise, SpreadsAroundZeroAndDiffersFromWorldToWorld) {
    const NoiseParams params{.spread = {50, 50, 50}, .octaves = 3, .persist = 0.5};
    // The seeds 1 and 2^40 + 1 share their lower 32 bits, so a field that ignored the upper half
    // would fail the count of equal values below.
    const Noise noise(params, 1), same(params, 1), other(params, 1ULL << 40 | 1);
    double sum = 0, low = 0, high = 0;
    int equal = 0;
    for (int i = 0; i < 10'000; ++i) {
        const double x = i % 100 * 33.3, z = i / 100 * 41.7, value = noise.at(x, z);
        EXPECT_EQ(value, same.at(x, z));
        equal += value == other.at(x, z);
        sum += value;
        low = std::min(low, value);
        high = std::max(high, value);
    }
    EXPECT_NEAR(sum / 10'000, 0, 0.05);
    // Three octaves with a persistence of 0.5 reach at most 1 + 0.5 + 0.25 = 1.75, and 10,000
    // samples should come close to that on both sides.
    EXPECT_NEAR(low, -1.6, 0.35);
    EXPECT_NEAR(high, 1.6, 0.35);
    EXPECT_LT(equal, 10);
}

}  // namespace hearthvale
