// A large explosion in solid stone.
#include <array>
#include <unordered_map>
#include <utility>
#include <vector>

#include "bench/creatures.h"
#include "bench/ratio.h"
#include "engine/objects/objects.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {
namespace {

constexpr int RADIUS = 9;  // of the explosion of 27 TNT nodes, each of which has radius 3
constexpr Pos MIDDLE{8, -24, 8};

struct Quarry : CreatureWorld {
    Quarry() { start(); }

    // Fills a ball around MIDDLE with one type of node.
    void fill(int radius, const char* name) {
        VoxelBuffer area(engine.map, Box::around(MIDDLE, radius));
        const NodeId id = engine.content.id(name);
        area.area().for_each([&](Pos p) {
            const Pos d = p - MIDDLE;
            if (d.x * d.x + d.y * d.y + d.z * d.z <= radius * radius) area.ids[area.index(p)] = id;
        });
        engine.map.write(area);
        engine.map.settle_light();
    }
    void restore() {
        for (Object* object : engine.objects.all()) object->remove();
        engine.objects.end_step();
        engine.feed.take();
        fill(RADIUS + 3, "default:stone");
    }
};

// The baseline: replaces the nodes of the same ball, in arrays of 16 nodes a side, and counts the former ones by type.
void empty_ball(benchmark::State& state) {
    struct Key {
        int x, y, z;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& k) const {
            return static_cast<std::size_t>(k.x * 73856093 ^ k.y * 19349663 ^ k.z * 83492791);
        }
    };
    std::unordered_map<Key, std::vector<std::uint16_t>, Hash> blocks;
    std::array<int, 8> found{};
    std::uint16_t next = 0;
    for (auto _ : state) {
        next = (next + 1) % 8;
        for (int x = -RADIUS; x <= RADIUS; ++x)
            for (int y = -RADIUS; y <= RADIUS; ++y)
                for (int z = -RADIUS; z <= RADIUS; ++z) {
                    if (x * x + y * y + z * z > RADIUS * RADIUS) continue;
                    const int i = (x & 15) | (y & 15) << 4 | (z & 15) << 8;
                    auto& block = blocks.try_emplace(Key{x >> 4, y >> 4, z >> 4}, 4096).first->second;
                    ++found[std::exchange(block[static_cast<std::size_t>(i)], next)];
                }
        benchmark::DoNotOptimize(found);
    }
}

void explode(benchmark::State& state) {
    Quarry quarry;
    for (auto _ : state) {
        state.PauseTiming();
        quarry.restore();
        Box::around(MIDDLE, 1).for_each([&](Pos p) { quarry.engine.map.set(p, quarry.engine.content.id("tnt:tnt")); });
        state.ResumeTiming();
        quarry.tnt.boom(MIDDLE, {.radius = 3});
        quarry.engine.map.settle_light();
    }
}

const Ratio exploding("an explosion of 27 blocks in stone, beside emptying the ball", 55, empty_ball, explode);

}  // namespace
}  // namespace hearthvale
