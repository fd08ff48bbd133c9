// Changing and finding single nodes in a world of 729 map blocks.
#include <array>
#include <memory>
#include <unordered_map>
#include <vector>

#include "bench/ratio.h"
#include "engine/base/random.h"
#include "engine/world/liquids.h"

namespace hearthvale {
namespace {

constexpr int BLOCKS = 9;  // map blocks along each side

std::vector<Pos> places() {
    Random random(1);
    std::vector<Pos> places(1 << 12);
    // The range covers 9 blocks of 16 nodes, from 0 to 143. The fixed seed gives all benchmarks
    // the same 4096 places.
    for (Pos& p : places) p = {random.between(0, 143), random.between(0, 143), random.between(0, 143)};
    return places;
}

void read_from_hash_table(benchmark::State& state) {
    using Nodes = std::array<std::uint32_t, 4096>;
    std::unordered_map<int, std::unique_ptr<Nodes>> blocks;
    // Eight bits for each coordinate are plenty for 0 to 8. Block (1, 2, 3) gets 1 + 512 + 196608
    // = 197121.
    const auto key = [](int x, int y, int z) { return x | y << 8 | z << 16; };
    for (int i = 0; i < BLOCKS * BLOCKS * BLOCKS; ++i)
        blocks[key(i % 9, i / 9 % 9, i / 81)] = std::make_unique<Nodes>(Nodes{});
    const auto all = places();
    std::size_t i = 0;
    for (auto _ : state) {
        const Pos p = all[++i % all.size()];
        // Each place lies in one of the stored blocks, so the lookup needs no check for a miss.
        const Nodes& nodes = *blocks.find(key(p.x / 16, p.y / 16, p.z / 16))->second;
        // Node (17, 2, 35) is in block (1, 0, 2) at index 1 + 2 * 16 + 3 * 256 = 801.
        benchmark::DoNotOptimize(nodes[static_cast<std::size_t>(p.x % 16 + p.y % 16 * 16 + p.z % 16 * 256)]);
    }
}

// A map of stone, with `others` other types of nodes in every map block.
struct World {
    explicit World(int others = 0) {
        content.register_node("stone", {});
        for (int i = 0; i < BLOCKS * BLOCKS * BLOCKS; ++i) {
            auto block = std::make_unique<Block>();
            block->pos = {i % 9, i / 9 % 9, i / 81};
            block->nodes.fill(content.id("stone"));
            // The nodes were filled in directly and not through the map, so the block has to count
            // them itself.
            block->count_all();
            block->made = true;
            map.add_block(std::move(block));
        }
        for (int other = 0; other < others; ++other) {
            const std::string name = "ore:" + std::to_string(other);
            content.register_node(name, {});
            for (int i = 0; i < BLOCKS * BLOCKS * BLOCKS; ++i)
                map.set(BlockPos{i % 9, i / 9 % 9, i / 81}.corner().above(other), content.id(name));
        }
        // Settles the light here, before any timed loop begins.
        map.settle_light();
    }
    Log log;
    // The registry needs the log, and the map needs the registry and the clock, so they are
    // declared in this order.
    Registry content{log};
    Clock clock;
    Map map{content, clock};
};

void set_nodes(benchmark::State& state) {
    World world;
    Map& map = world.map;
    world.content.register_node("dirt", {});
    const NodeId stone = world.content.id("stone"), dirt = world.content.id("dirt");
    Liquids liquids(map, world.content);
    map.node_changed = [&](Pos pos) { liquids.wake(pos); };
    const auto all = places();
    std::size_t i = 0;
    for (auto _ : state) {
        ++i;
        // Changes from dirt to stone and back with each pass over the 4096 places, so that a pass
        // doesn't just set what is already there.
        map.set(all[i % all.size()], i / all.size() % 2 == 0 ? dirt : stone);
        // Includes the work on woken liquids in the measured time, spread over 1024 changes.
        if (i % 1024 == 0) liquids.step(0.5);
    }
}

// Searches for fire as smoke detectors do: in all nodes around them, where usually nothing burns.
void look_for_fire(benchmark::State& state) {
    constexpr int REACH = 20;
    const World world(9);
    // No node of this name is registered in this world, so the search can't end early with a find.
    const NodeSet fire{"fire"};
    const auto all = places();
    std::size_t i = 0;
    for (auto _ : state) {
        const Pos p = all[++i % all.size()];
        // Keeps the centre between 20 and 123, so that the search reaches from 0 to 143 at most
        // and doesn't leave the map.
        const auto inside = [&](int c) { return std::clamp(c, REACH, 143 - REACH); };
        benchmark::DoNotOptimize(world.map.find_near({inside(p.x), inside(p.y), inside(p.z)}, REACH, fire));
    }
}

const Ratio setting("setting a node whose light stays the same", 40, read_from_hash_table, set_nodes);
const Ratio searching("a smoke detector's search where nothing burns", 100, read_from_hash_table, look_for_fire);

}  // namespace
}  // namespace hearthvale
