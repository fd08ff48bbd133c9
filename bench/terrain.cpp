#include "engine/terrain/terrain.h"
#include "bench/ratio.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "mods/oldstone/strata.h"
#include "mods/packages.h"

namespace hearthvale {
namespace {

constexpr int SIDE = 80;

// ---- The baseline: gradient noise. Within a cell of the lattice, the noise along x is a blend of two straight lines,
// so that a row of nodes only needs two lines for each cell that it passes.

constexpr int CELL = 40;  // nodes between neighbouring lattice points

struct Line {
    float start, slope;

    float at(float x) const { return start + slope * x; }
};

float mix(float a, float b, float t) { return a + (b - a) * t; }
Line mix(Line a, Line b, float t) { return {mix(a.start, b.start, t), mix(a.slope, b.slope, t)}; }

// The position of a node between two lattice points, on one axis.
struct Between {
    explicit Between(int node)
        : point(node / CELL),
          past(static_cast<float>(node % CELL) / CELL),
          blend(past * past * past * (past * (past * 6 - 15) + 10)) {}

    int point;
    float past, blend;
};

// Returns the line that the lattice points at `x` contribute to a row of nodes.
Line line(int x, const Between& y, const Between& z) {
    static constexpr float SLOPES[16][3] = {{1, 1, 0},  {-1, 1, 0},  {1, -1, 0}, {-1, -1, 0}, {1, 0, 1},  {-1, 0, 1},
                                            {1, 0, -1}, {-1, 0, -1}, {0, 1, 1},  {0, -1, 1},  {0, 1, -1}, {0, -1, -1},
                                            {1, 1, 0},  {0, -1, 1},  {-1, 1, 0}, {0, -1, -1}};
    const auto from = [&](int above, int behind) {
        std::uint32_t n =
            static_cast<std::uint32_t>(x * 73856093 ^ (y.point + above) * 19349663 ^ (z.point + behind) * 83492791);
        n = (n ^ n >> 15) * 0x2c1b3c6du;
        const float* s = SLOPES[n >> 28];
        return Line{s[1] * (y.past - static_cast<float>(above)) + s[2] * (z.past - static_cast<float>(behind)), s[0]};
    };
    return mix(mix(from(0, 0), from(1, 0), y.blend), mix(from(0, 1), from(1, 1), y.blend), z.blend);
}

void noise_at_each_node(benchmark::State& state) {
    std::vector<Between> places;
    for (int i = 0; i < SIDE; ++i) places.emplace_back(i);
    std::vector<float> values(SIDE * SIDE * SIDE);
    for (auto _ : state) {
        float* value = values.data();
        for (const Between& z : places)
            for (const Between& y : places)
                for (int x = 0; x < SIDE; x += CELL) {
                    const Line left = line(x / CELL, y, z), right = line(x / CELL + 1, y, z);
                    for (int i = 0; i < CELL; ++i)
                        *value++ = mix(left.at(places[i].past), right.at(places[i].past - 1), places[i].blend);
                }
        benchmark::DoNotOptimize(values.data());
        benchmark::ClobberMemory();
    }
}

// ---- The work: chunks of all kinds of land, from the request until their light is settled in the map.

void new_chunks(benchmark::State& state, int y, bool with_strata = false) {
    const TemporaryFolder folder;
    Engine game({.world = folder.path});
    const Packages packages(game);
    game.content.close();
    // The same terrain as the game's, but generated on one core and without the callbacks of packages.
    Map map(game.content, game.clock);
    Settings settings(game.log, {{"terrain_cores", "1"}});
    Terrain terrain(map, game.content, settings, game.log, 1, "hills");
    for (const BiomeDef& biome : game.terrain.biomes()) terrain.add(biome);
    for (const OreDef& ore : game.terrain.ores()) terrain.add(ore);
    for (const DecorationDef& decoration : game.terrain.decorations()) terrain.add(decoration);
    const Strata strata(map, game.content, game.log);
    if (with_strata) terrain.on_generated.add([&](const NewChunk& chunk) { strata.generate_strati(chunk); });
    terrain.start();
    constexpr int CHUNKS = 40;  // as many are made before the map is emptied
    int next = 0;
    const auto make = [&] {
        const Pos place{next * 7 % CHUNKS * SIDE, y, next * 13 % CHUNKS * SIDE};
        terrain.emerge({place, place});
        map.settle_light();
        ++next;
    };
    // The first chunks take longer, since they use fresh memory.
    while (next < CHUNKS) make();
    for (auto _ : state) {
        if (next % CHUNKS == 0) {
            state.PauseTiming();
            for (const Block* block : map.blocks()) map.remove_block(BlockPos(block->pos));
            state.ResumeTiming();
        }
        make();
    }
}

// Noise takes a quarter of a chunk's time, and light another quarter. Packing and counting its map blocks takes a
// sixth, ores an eighth; caves, ground, plants and writing into the map share the rest.
const Ratio ground("a chunk of new land with its biomes, ores, plants and light", 17, noise_at_each_node,
                   [](benchmark::State& state) { new_chunks(state, 0); });
const Ratio depth("a chunk deep below", 18, noise_at_each_node,
                  [](benchmark::State& state) { new_chunks(state, -300); });
// What a package adds to the land is compared with the same land without it.
const Ratio strata(
    "a chunk deep below with lenses of rock", 1.2, [](benchmark::State& state) { new_chunks(state, -300); },
    [](benchmark::State& state) { new_chunks(state, -300, true); });

}  // namespace
}  // namespace hearthvale
