#include "engine/terrain/relief.h"

#include <algorithm>
#include <cmath>

namespace hearthvale {
namespace {

// The noise fields, those of the climate first.
// Villages choose their places by `wild`: they take everything below -0.3 for deep water and keep away from it. That is
// why all land that isn't good to live on lies there: seas and lakes and, where the land is high, hills and mountains.
enum Field { heat, heat_blend, humidity, humidity_blend, wild, highlands, meadows, ridges, rivers, FIELDS };
const NoiseParams PARAMS[FIELDS] = {
    {.offset = 50, .scale = 44, .spread = {1000, 1000, 1000}, .seed = 5349, .octaves = 5, .persist = 0.55},
    {.scale = 2, .spread = {8, 8, 8}, .seed = 13, .octaves = 2, .persist = 1},
    {.offset = 50, .scale = 44, .spread = {1000, 1000, 1000}, .seed = 842, .octaves = 5, .persist = 0.55},
    {.scale = 2, .spread = {8, 8, 8}, .seed = 90003, .octaves = 2, .persist = 1},
    {.spread = {256, 256, 256}, .seed = 12345, .octaves = 6, .persist = 0.5},
    {.spread = {1200, 1200, 1200}, .seed = 104, .octaves = 2, .persist = 0.4},
    {.spread = {180, 180, 180}, .seed = 101, .octaves = 3, .persist = 0.4},
    {.spread = {150, 150, 150}, .seed = 105, .octaves = 4, .persist = 0.45, .flags = "absvalue"},
    {.spread = {800, 800, 800}, .seed = 106, .octaves = 4, .persist = 0.35},
};

// Rises smoothly from 0 at `low` to 1 at `high`.
float rise(float low, float high, float value) {
    const float t = std::clamp((value - low) / (high - low), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

// Returns the height of the ground for an altitude. Villages stand only a little above the sea, so meadows are lowered,
// and hills rise a little more steeply from there. Biomes and plants still go by the altitude, since low ground far
// from the sea is no beach.
float lowered(float altitude) {
    constexpr float SHORE = 1, MEADOW = 12, MEADOW_GROUND = 5, MOUNTAIN = 40;
    if (altitude < SHORE || altitude > MOUNTAIN) return altitude;
    return altitude < MEADOW ? mix(SHORE, MEADOW_GROUND, (altitude - SHORE) / (MEADOW - SHORE))
                             : mix(MEADOW_GROUND, MOUNTAIN, (altitude - MEADOW) / (MOUNTAIN - MEADOW));
}

}  // namespace

Relief::Relief(std::uint64_t seed, bool level) : level_(level) {
    for (const NoiseParams& params : PARAMS) fields_.emplace_back(params, seed);
}

Column Relief::column(const float* f) const {
    Column c;
    c.heat = f[heat];
    c.heat_blend = f[heat_blend];
    c.humidity = f[humidity];
    c.humidity_blend = f[humidity_blend];
    if (level_) {
        c.ground = c.altitude = LEVEL;
        c.roof = LEVEL - 4;
        return c;
    }

    const float depth = -0.3f - f[wild];  // how far `wild` lies below the value at which villages assume water
    const float inland = rise(-0.2f, 0.5f, f[highlands]);
    const float sea = depth - inland - 0.15f * rise(-1, 1, f[meadows]);
    const float peak = 1 - std::min(1.0f, f[ridges] * 0.8f);
    const float mountain = inland * rise(0, 0.5f, depth) * (20 + 80 * peak * peak);
    const float hill = inland * rise(-0.3f, 0.3f, depth) * 10 + rise(0.3f, 1.2f, f[meadows]) * 9;
    const float high = (mountain + hill) * rise(0, 0.4f, -sea);
    float height = 9 + 1.7f * f[meadows] + high;
    if (sea > 0)
        height = -1 - 28 * rise(0, 0.6f, sea);
    else
        height = mix(-1, height, rise(0, 0.35f, -sea));

    // A river runs at the height of the sea where its field crosses 0. The higher the land around it, the wider its
    // valley.
    constexpr float BED = 0.022f;
    const float off = std::abs(f[rivers]);
    c.river = off < BED && height > SEA;
    height = mix(std::min(height, 3.0f), height, rise(BED, 0.08f + high * 0.004f, off));
    if (off < BED) height = std::min(height, 3 - 6 * (1 - off / BED * (off / BED)));

    const auto node = [](float y) { return static_cast<int>(std::floor(y + 0.5f)); };
    c.ground = node(lowered(height));
    c.altitude = node(height);
    // Caves may have openings in hills, but not in meadows, and never into water.
    c.roof = c.ground - static_cast<int>(std::clamp(40.0f - 1.5f * height, 0.0f, 10.0f));
    return c;
}

std::vector<Column> Relief::map(int x, int z, int size, bool with_climate) const {
    const int first = with_climate ? 0 : wild;
    std::vector<float> values[FIELDS];
    for (int i = first; i < FIELDS; ++i) fields_[static_cast<std::size_t>(i)].map({x, 0, z}, size, size, values[i]);
    std::vector<Column> columns;
    for (std::size_t i = 0; i < values[wild].size(); ++i) {
        float here[FIELDS] = {};
        for (int field = first; field < FIELDS; ++field) here[field] = values[field][i];
        columns.push_back(column(here));
    }
    return columns;
}

std::vector<int> Relief::heights(int x, int z, int size) const {
    std::vector<int> heights;
    for (const Column& column : map(x, z, size, false)) heights.push_back(column.ground);
    return heights;
}

}  // namespace hearthvale
