#include "engine/terrain/relief.h"

#include <algorithm>
#include <cmath>

namespace hearthvale {
namespace {

// `coast` is the field by which villages choose their places: they take values below -0.3 for deep
// water. So that is where the sea is.
enum Field {
    heat,
    heat_blend,
    humidity,
    humidity_blend,
    coast,
    meadows,
    hilly,
    hills,
    mountains,
    ridges,
    rivers,
    lakes,
    FIELDS
};
const NoiseParams PARAMS[FIELDS] = {
    {.offset = 50, .scale = 44, .spread = {900, 900, 900}, .seed = 5349, .octaves = 5, .persist = 0.6},
    {.scale = 2, .spread = {8, 8, 8}, .seed = 13, .octaves = 2, .persist = 1},
    {.offset = 47, .scale = 44, .spread = {900, 900, 900}, .seed = 842, .octaves = 5, .persist = 0.6},
    {.scale = 2, .spread = {8, 8, 8}, .seed = 90003, .octaves = 2, .persist = 1},
    {.spread = {256, 256, 256}, .seed = 12345, .octaves = 6, .persist = 0.5},
    {.spread = {180, 180, 180}, .seed = 101, .octaves = 3, .persist = 0.4},
    {.spread = {700, 700, 700}, .seed = 102, .octaves = 2, .persist = 0.5},
    {.spread = {140, 140, 140}, .seed = 103, .octaves = 4, .persist = 0.45},
    {.spread = {1100, 1100, 1100}, .seed = 104, .octaves = 3, .persist = 0.4},
    {.spread = {260, 260, 260}, .seed = 105, .octaves = 5, .persist = 0.45, .flags = "absvalue"},
    {.spread = {650, 650, 650}, .seed = 106, .octaves = 4, .persist = 0.45},
    {.spread = {170, 170, 170}, .seed = 107, .octaves = 3, .persist = 0.4},
};

float mix(float a, float b, float t) { return a + (b - a) * t; }
// From 0 at `low` to 1 at `high`, without a bend at either.
float rise(float low, float high, float value) {
    const float t = std::clamp((value - low) / (high - low), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

}  // namespace

Relief::Relief(std::uint64_t seed, bool level) : level_(level) {
    for (const NoiseParams& params : PARAMS) fields_.emplace_back(params, seed);
}

Column Relief::column(const float* f) const {
    Column c;
    c.heat = f[heat] + f[heat_blend];
    c.humidity = f[humidity] + f[humidity_blend];
    if (level_) {
        c.ground = LEVEL;
        c.roof = LEVEL - 4;
        return c;
    }

    const float land = f[coast] + 0.3f;
    // Wide meadows; hills in some parts, mountains in few, and both away from the sea.
    const float hill = rise(0, 0.7f, f[hilly]) * 22 * rise(-0.4f, 0.9f, f[hills]);
    const float peak = 1 - std::min(1.0f, f[ridges] * 0.8f);
    const float mountain = rise(0.3f, 0.75f, f[mountains]) * (15 + 90 * peak * peak);
    const float high = (hill + mountain) * rise(0, 0.7f, land);
    float height = 8 + 2.5f * f[meadows] + high;

    const float lake = rise(0.55f, 0.8f, f[lakes]) * (1 - rise(2, 10, high));
    height = mix(height, -4, lake);

    // A river runs where its field crosses 0, at the sea's height, with a valley as wide as needed.
    constexpr float BED = 0.022f;
    const float off = std::abs(f[rivers]);
    height = mix(std::min(height, 3.0f), height, rise(BED, 0.08f + high * 0.004f, off));
    if (off < BED) height = std::min(height, 3 - 6 * (1 - off / BED * (off / BED)));

    if (land < 0)
        height = std::min(height, -1 + 45 * land);
    else
        height = mix(std::min(height, -1.0f), height, rise(0, 0.15f, land));

    c.ground = static_cast<int>(std::floor(height + 0.5f));
    c.river = off < BED && land > 0;
    // Caves open in hills, but not in meadows, and never into water.
    c.roof = c.ground - static_cast<int>(std::clamp(28.0f - 1.5f * height, 0.0f, 10.0f));
    return c;
}

std::vector<Column> Relief::map(int x, int z, int size) const {
    std::vector<float> values[FIELDS];
    for (int i = 0; i < FIELDS; ++i) fields_[static_cast<std::size_t>(i)].map({x, 0, z}, size, size, values[i]);
    std::vector<Column> columns;
    for (std::size_t i = 0; i < values[0].size(); ++i) {
        float here[FIELDS];
        for (int field = 0; field < FIELDS; ++field) here[field] = values[field][i];
        columns.push_back(column(here));
    }
    return columns;
}

}  // namespace hearthvale
