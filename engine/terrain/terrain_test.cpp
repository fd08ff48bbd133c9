/*
 * Runs whole small worlds and looks at the land that comes out. A test builds a `TestWorld`, adds
 * its callbacks or stored blocks, calls `start`, and then has land made, either at once with
 * `emerge` or step by step with `request` and `enter_next`. The expected numbers rest on chunks of
 * 80 nodes a side that begin at -32, and on level ground at y 8 in the generators "flat" and
 * "bare".
 */
#include "engine/terrain/terrain.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/terrain/test_world.h"

namespace hearthvale {
namespace {

// Treats block coordinates as node positions, to borrow the loop of `Box`.
std::vector<BlockPos> around(BlockPos centre, int radius) {
    std::vector<BlockPos> blocks;
    Box::around({centre.x, centre.y, centre.z}, radius).for_each([&](Pos p) { blocks.push_back({p.x, p.y, p.z}); });
    return blocks;
}

}  // namespace

TEST(Terrain, IsTheSameOnAnyNumberOfCores) {
    std::vector<std::map<BlockPos, std::vector<Node>>> worlds;
    for (const int cores : {1, 8}) {
        TestWorld world("hills", cores);
        // Stands for a package whose changes depend on the nodes that it finds and reach into neighbouring chunks.
        world.terrain.on_generated.add([&](const NewChunk& chunk) {
            VoxelBuffer buffer = chunk.buffer(world.map);
            // `chunk.seed` depends on the world's seed and the position alone, so both worlds draw
            // the same numbers for a chunk.
            Random random(chunk.seed);
            for (int i = 0; i < 2000; ++i) {
                // Braces evaluate their values from left to right, so x, y and z are drawn in a
                // fixed order.
                const Pos p{random.between(buffer.area().min.x, buffer.area().max.x),
                            random.between(buffer.area().min.y, buffer.area().max.y),
                            random.between(buffer.area().min.z, buffer.area().max.z)};
                // What is written depends on what is found, and a position drawn twice is turned
                // over twice. As the buffer reaches 16 nodes into the neighbours, chunks that came
                // in another order would leave other nodes.
                buffer.set(p, buffer.get(p).id == AIR ? world.id("cobble") : AIR);
            }
            world.map.write(buffer);
        });
        world.start();
        for (const BlockPos player : {BlockPos{0, 0, 0}, BlockPos{4, 1, 0}, BlockPos{-3, 2, -4}}) {
            const auto blocks = around(player, 2);
            const auto missing = [&](BlockPos pos) {
                // A block may exist before its land is made, to hold nodes that were written there
                // early, so its presence isn't enough.
                return world.map.block(pos) == nullptr || !world.map.block(pos)->made;
            };
            // One core takes the waiting path, eight the path that never waits. `request` may
            // refuse and `enter_next` may find nothing ready, so the loop asks again until all
            // blocks are made.
            do {
                if (cores == 1) world.terrain.emerge_blocks(blocks);
                for (const BlockPos pos : blocks) world.terrain.request(pos);
                world.terrain.enter_next();
            } while (std::any_of(blocks.begin(), blocks.end(), missing));
        }
        // `emerge_blocks` doesn't settle the light itself, while `enter_next` does so after each
        // chunk it adds.
        world.map.settle_light();
        auto& blocks = worlds.emplace_back();
        for (Block* block : world.map.blocks())
            blocks[block->pos].assign(block->nodes.edit().begin(), block->nodes.edit().end());
    }
    // The loop below goes through the first world only, so a block that just the second one has
    // would otherwise go unnoticed.
    ASSERT_EQ(worlds[0].size(), worlds[1].size());
    for (const auto& [pos, nodes] : worlds[0]) {
        const auto other = worlds[1].find(pos);
        ASSERT_NE(other, worlds[1].end());
        ASSERT_EQ(std::memcmp(nodes.data(), other->second.data(), BLOCK_NODES * sizeof(Node)), 0)
            << pos.x << " " << pos.y << " " << pos.z;
    }
}

// Each core is used by a thread, and a machine that starts too many of them stands still.
TEST(Terrain, UsesAReasonableNumberOfCores) {
    const auto threads = [] {
        // Linux lists one entry here for each thread of the process. The iterator can be run
        // through only once, so each count opens a new one.
        const std::filesystem::directory_iterator all("/proc/self/task");
        return std::distance(begin(all), end(all));
    };
    const auto before = threads();
    TestWorld world("bare", 100);
    world.start();
    // The 100 cores asked for are cut to `MOST_CORES`. Subtracting the earlier count leaves out
    // threads that the test program already had.
    EXPECT_EQ(threads() - before, 64);
}

TEST(Terrain, PackagesFinishAChunkOneAfterTheOther) {
    TestWorld world("flat");
    // The chunk of `mark` covers x 48 to 127 and z -32 to 47, so `other`, at z 60, lies in the
    // next chunk along z.
    const Pos corner{48, -32, -32}, mark{50, 8, -30}, other{50, 8, 60};
    std::string story;
    world.terrain.on_start.add([&](std::uint64_t seed) { story += std::to_string(seed); });
    world.terrain.on_generated.add([&](const NewChunk& chunk) {
        story += "a";
        // The chunk of `other` comes through here too, while the first is still being handled. It
        // returns before the checks, which hold for the chunk of `mark` alone.
        if (!chunk.box.contains(mark)) return;
        EXPECT_EQ(chunk.box, (Box{corner, corner + Pos{79, 79, 79}}));
        EXPECT_EQ(chunk.heightmap, std::vector<int>(6400, 8));
        VoxelBuffer buffer = chunk.buffer(world.map);
        EXPECT_EQ(buffer.get(corner).id, world.id("stone"));
        // x 47 belongs to a neighbour that hasn't been made, so the margin of the copy reads as
        // "ignore" there.
        EXPECT_EQ(buffer.get(corner - Pos{1, 0, 0}).id, IGNORE);
        buffer.set(mark, world.id("cobble"));
        world.map.write(buffer);
        world.terrain.emerge({other, other});  // a callback may need another chunk
    });
    world.terrain.on_generated.add([&](const NewChunk& chunk) {
        story += "b";
        if (!chunk.box.contains(mark)) return;
        // `buffer` copies the map as it is now, so the second callback sees what the first one
        // wrote.
        EXPECT_EQ(chunk.buffer(world.map).get(mark).id, world.id("cobble"));
    });
    world.start();
    world.terrain.emerge({mark, mark});
    // 7 is the seed. The first "a" is for the chunk of `mark`; its callback then brings in the
    // other chunk, which gets its own "a" and "b" before the last "b" finishes the first chunk.
    EXPECT_EQ(story, "7aabb");
    EXPECT_EQ(world.map.get(mark).id, world.id("cobble"));
}

TEST(Terrain, GroundReplacesWhatWaitedForItAndAirDoesNot) {
    TestWorld world("bare");
    world.start();
    // `beside` is at the edge of the chunk made next, x -32 to 47, while `above` and `below` lie
    // in unmade land, so one buffer spans both kinds.
    const Pos above{100, 9, 0}, below{100, 8, 0}, beside{47, 9, 0};
    world.terrain.emerge({{0, 0, 0}, {0, 0, 0}});
    VoxelBuffer buffer(world.map, {beside - Pos{0, 5, 0}, above.above()});
    for (const Pos p : {above, below, beside}) buffer.set(p, Node(world.id("tree"), 3));
    world.map.write(buffer);
    world.map.meta(above).set("key", "text");
    // Blocks that only hold waiting nodes don't count as loaded.
    EXPECT_FALSE(world.map.loaded(above));
    world.terrain.emerge({above, above});
    // `enter` collects the waiting nodes, adds the new blocks, and writes the nodes back where the
    // land is free. At y 9 it finds air, so the tree returns with its `param2`; at y 8 it finds
    // stone, which stays.
    EXPECT_EQ(world.map.get(above), Node(world.id("tree"), 3));
    EXPECT_EQ(world.map.get(below).id, world.id("stone"));
    EXPECT_EQ(world.map.meta(above).text("key"), "text");
    EXPECT_EQ(world.map.natural_light(above.above()), 15);
}

TEST(Terrain, StoredBlocksAreLoadedAndNeverMadeAgain) {
    TestWorld world("bare");
    const BlockPos stored{0, 0, 0};
    world.map.load_stored = [&](BlockPos pos) {
        std::unique_ptr<Block> block;
        if (pos != stored) return block;
        block = std::make_unique<Block>();
        block->pos = pos;
        block->nodes.fill(world.id("cobble"));
        block->count_all();
        // Without this, `missing` would have the chunk made although the block was loaded.
        block->made = true;
        return block;
    };
    world.start();
    world.terrain.emerge_blocks({stored});
    // A single block shows that no chunk was made for it.
    EXPECT_EQ(world.map.blocks().size(), 1U);
    world.map.remove_block(stored);
    // x 16 needs a new chunk, which also covers the stored block. `enter` finds that one made and
    // drops its own version, so x 0 to 15 stay cobble and x 16 to 31 are stone.
    world.terrain.emerge({{0, 0, 0}, {16, 0, 0}});
    EXPECT_EQ(world.count({{0, 0, 0}, {31, 0, 0}}),
              (std::map<std::string, int>{{"mapgen_cobble", 16}, {"mapgen_stone", 16}}));
}

TEST(Terrain, BareWorldsHoldNothingButLevelStone) {
    TestWorld world("bare");
    world.terrain.on_generated.add([](const NewChunk&) { ADD_FAILURE(); });
    world.start();
    world.terrain.emerge({{0, 0, 0}, {0, 0, 0}});
    // y -32 to 8 are 41 layers of stone, and y 9 to 47 are 39 of air.
    EXPECT_EQ(world.count({{-32, -32, -32}, {47, 8, 47}}),
              (std::map<std::string, int>{{"mapgen_stone", 80 * 80 * 41}}));
    EXPECT_EQ(world.count({{-32, 9, -32}, {47, 47, 47}}), (std::map<std::string, int>{{"air", 80 * 80 * 39}}));
    EXPECT_EQ(world.terrain.start_place(), Vec(0, 8.5, 0));
    // The top node of the ground counts as under the open sky, the one below it doesn't. Both
    // coordinates are negative and map to offset 15 within their block.
    EXPECT_TRUE(world.terrain.open_sky({-1, 8, -17}));
    EXPECT_FALSE(world.terrain.open_sky({-1, 7, -17}));
}

TEST(Terrain, EndsWithTheLastNodesOfTheWorld) {
    TestWorld world("bare");
    world.start();
    for (const int side : {-1, 1}) {
        const Pos last{side * WORLD_LIMIT, 8, side * WORLD_LIMIT};
        world.terrain.emerge({last, last});
        EXPECT_TRUE(world.map.loaded(last));
        // `emerge` passes over blocks outside the world, so one node further nothing is loaded.
        EXPECT_FALSE(world.map.loaded(last + Pos{side, 0, 0}));
    }
}

TEST(Terrain, PlayersStartWhereTheyHaveRoom) {
    for (std::uint64_t seed = 1; seed <= 6; ++seed) {
        TestWorld world("hills", 4, seed);
        world.start();
        // `start_place` gives the top of the ground node, half a node above its middle. Another
        // half leads to the middle of the node above, where the feet are.
        const Pos feet = node_at(world.terrain.start_place() + Vec(0, 0.5, 0));
        EXPECT_GT(feet.y, Terrain::WATER_LEVEL);
        EXPECT_TRUE(world.map.def(feet.below()).is_ground_content);
        EXPECT_EQ(world.map.natural_light(feet.above()), 15);
        // There is no water, no hole and no tree around the player.
        Box{feet - Pos{2, 0, 2}, feet + Pos{2, 0, 2}}.for_each([&](Pos p) {
            // The ground may differ by one node from that under the player. Two below the feet is
            // therefore solid even in the lowest column, and from one above the feet there is air
            // even over the highest.
            EXPECT_TRUE(world.map.def(p.below(2)).walkable) << seed;
            for (int y = 1; y < 10; ++y) EXPECT_EQ(world.map.get(p.above(y)).id, AIR) << seed;
        });
    }
}

// No liquid in rivers, the sea and cave lakes has air beside or below it, so nothing begins to flow when players come
// near.
TEST(Terrain, WaterIsAtRest) {
    TestWorld world("hills", 4);
    world.start();
    // Five by two by five whole chunks, so no part of the box is left unmade.
    const Box land{{-192, -112, -192}, {207, 47, 207}};
    world.terrain.emerge(land);
    const VoxelBuffer nodes(world.map, land);
    int liquids = 0, restless = 0;
    // The outermost nodes are left out, so that each neighbour looked up still lies in the buffer.
    land.grown(-1).for_each([&](Pos p) {
        if (world.content.traits(nodes.get(p).id).liquid == LiquidType::none) return;
        ++liquids;
        // The node above isn't looked at, since liquid doesn't rise and a surface normally has air
        // over it.
        for (const Pos side : {Pos{1, 0, 0}, Pos{-1, 0, 0}, Pos{0, 0, 1}, Pos{0, 0, -1}, Pos{0, -1, 0}})
            restless += nodes.get(p + side).id == AIR;
    });
    // Without enough liquid in the box, a count of zero below would prove nothing.
    EXPECT_GT(liquids, 10'000);
    EXPECT_EQ(restless, 0);
}

}  // namespace hearthvale
