#include "engine/terrain/terrain.h"
#include "bench/ratio.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "mods/oldstone/strata.h"
#include "mods/packages.h"

namespace hearthvale {
namespace {

constexpr int SIDE = 80;

// ---- The floor: gradient noise as it is usually written, with a table of shuffled numbers.

struct Shuffled {
    Shuffled() {
        for (int i = 0; i < 256; ++i) numbers[i] = i;
        std::uint32_t random = 1;
        for (int i = 255; i > 0; --i) {
            random = random * 1664525 + 1013904223;
            std::swap(numbers[i], numbers[(random >> 16) % static_cast<std::uint32_t>(i + 1)]);
        }
        std::copy_n(numbers, 256, numbers + 256);
    }
    int numbers[512];
};

float slope(int number, float x, float y, float z) {
    static constexpr float SLOPES[16][3] = {{1, 1, 0},  {-1, 1, 0},  {1, -1, 0}, {-1, -1, 0}, {1, 0, 1},  {-1, 0, 1},
                                            {1, 0, -1}, {-1, 0, -1}, {0, 1, 1},  {0, -1, 1},  {0, 1, -1}, {0, -1, -1},
                                            {1, 1, 0},  {0, -1, 1},  {-1, 1, 0}, {0, -1, -1}};
    const float* s = SLOPES[number & 15];
    return s[0] * x + s[1] * y + s[2] * z;
}

float noise(const int* p, float x, float y, float z) {
    const auto down = [](float c) { return static_cast<int>(c) - (c < 0 ? 1 : 0); };
    const auto ease = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const auto mix = [](float t, float a, float b) { return a + t * (b - a); };
    const int cx = down(x), cy = down(y), cz = down(z);
    x -= static_cast<float>(cx), y -= static_cast<float>(cy), z -= static_cast<float>(cz);
    const float u = ease(x), v = ease(y), w = ease(z);
    const int a = p[cx & 255] + (cy & 255), b = p[(cx & 255) + 1] + (cy & 255);
    const int* aa = p + p[a] + (cz & 255);
    const int* ab = p + p[a + 1] + (cz & 255);
    const int* ba = p + p[b] + (cz & 255);
    const int* bb = p + p[b + 1] + (cz & 255);
    return mix(w,
               mix(v, mix(u, slope(aa[0], x, y, z), slope(ba[0], x - 1, y, z)),
                   mix(u, slope(ab[0], x, y - 1, z), slope(bb[0], x - 1, y - 1, z))),
               mix(v, mix(u, slope(aa[1], x, y, z - 1), slope(ba[1], x - 1, y, z - 1)),
                   mix(u, slope(ab[1], x, y - 1, z - 1), slope(bb[1], x - 1, y - 1, z - 1))));
}

void noise_at_each_point(benchmark::State& state) {
    const Shuffled shuffled;
    std::vector<float> values(SIDE * SIDE * SIDE);
    for (auto _ : state) {
        float* value = values.data();
        for (int z = 0; z < SIDE; ++z)
            for (int y = 0; y < SIDE; ++y)
                for (int x = 0; x < SIDE; ++x)
                    *value++ = noise(shuffled.numbers, static_cast<float>(x) * 0.025f, static_cast<float>(y) * 0.025f,
                                     static_cast<float>(z) * 0.025f);
        benchmark::DoNotOptimize(values.data());
        benchmark::ClobberMemory();
    }
}

// ---- The work: chunks of all kinds of country, from asking for one to its light in the map.

void new_chunks(benchmark::State& state, int y, bool with_strata = false) {
    const TemporaryFolder folder;
    Engine game({.world = folder.path}, {});
    const Packages packages(game);
    game.content.close();
    // The game's land, on one core and without the callbacks of packages.
    Map map(game.content, game.clock);
    Settings settings;
    settings.set("terrain_cores", "1");
    Terrain terrain(map, game.content, settings, game.log, 1, "hills");
    for (const BiomeDef& biome : game.terrain.biomes()) terrain.add(biome);
    for (const OreDef& ore : game.terrain.ores()) terrain.add(ore);
    for (const DecorationDef& decoration : game.terrain.decorations()) terrain.add(decoration);
    const Strata strata(map, game.content, game.log);
    if (with_strata) terrain.on_generated.add([&](const NewChunk& chunk) { strata.generate_strati(chunk); });
    terrain.start();
    int next = 0;
    for (auto _ : state) {
        const Pos place{next * 7 % 40 * SIDE, y, next * 13 % 40 * SIDE};
        terrain.emerge({place, place});
        map.settle_light();
        if (++next % 40 != 0) continue;
        state.PauseTiming();
        for (const Block* block : map.blocks()) map.remove_block(BlockPos(block->pos));
        state.ResumeTiming();
    }
}

const Ratio ground("a chunk of new land with its biomes, ores, plants and light", 2, noise_at_each_point,
                   [](benchmark::State& state) { new_chunks(state, 0); });
const Ratio depth("a chunk deep below", 2, noise_at_each_point,
                  [](benchmark::State& state) { new_chunks(state, -300); });
// What a package adds to land is measured beside the land without it.
const Ratio strata(
    "a chunk deep below with lenses of rock", 1.1, [](benchmark::State& state) { new_chunks(state, -300); },
    [](benchmark::State& state) { new_chunks(state, -300, true); });

}  // namespace
}  // namespace hearthvale
