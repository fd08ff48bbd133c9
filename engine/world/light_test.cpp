/*
 * Checks the light that a map keeps against one worked out from scratch. Most tests build random
 * land, then add, remove or edit blocks and call `expect_right`, which settles the light and
 * compares each node of `world` with `account`, once for the sky and once for lamps. `account` has
 * its own way of spreading light and shares only the node traits and `open_sky` with the code
 * under test. The last two tests use small fixed scenes whose numbers can be followed by hand.
 */
#include "engine/world/light.h"

#include <gtest/gtest.h>

#include "engine/base/random.h"
#include "engine/world/block_test.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {

// Random land in 2 x 3 x 2 blocks, whose light is compared with the result of `account`, a simple and slow calculation.
class LightTest : public testing::Test {
protected:
    LightTest() {
        // Columns whose x is a multiple of 5, negative ones included, get no sun from above, so
        // sunlight has edges even over empty land.
        map.open_sky = [](Pos p) { return p.x % 5 != 0; };
        // Tests pick kinds by their index, so the order counts: 0 is stone, 1 leaves, 3 torch and
        // 4 lamp. An ember gives light but lets none in.
        add("stone", false, false, 0);
        add("leaves", true, false, 0);
        add("glass", true, true, 0);
        add("torch", true, true, 9);
        add("lamp", true, false, 14);
        add("ember", false, false, 6);
    }
    void add(const std::string& name, bool passes, bool sun, int source) {
        ItemDef def;
        def.paramtype = passes ? ParamType::light : ParamType::none;
        def.sunlight_propagates = sun;
        def.light_source = source;
        content.register_node(name, def);
        kinds.push_back(content.id(name));
    }
    NodeId any_kind() { return random.one_in(2) ? AIR : kinds[static_cast<std::size_t>(random.between(0, 5))]; }
    // The changed nodes lie close together, so that they affect each other's light.
    void change(int nodes) {
        // At z = 16 a new block begins, so the changes fall on both sides of a border. Around x =
        // 0 they reach from -4 to 4 and cross a second one.
        const Pos middle{random.between(-1, 0) * 9, random.between(0, 2) * 9, 16};
        while (nodes-- > 0)
            map.set(middle + Pos{random.between(-4, 4), random.between(-4, 4), random.between(-4, 4)}, any_kind());
    }
    Pos any_place() { return {random.between(-16, 15), random.between(-16, 31), random.between(0, 31)}; }
    Box any_box() {
        const Pos p = any_place();
        return Box{p, p + Pos{random.between(0, 9), random.between(0, 9), random.between(0, 9)}}.intersection(world);
    }
    std::unique_ptr<Block> new_block(BlockPos pos) {
        auto block = made_block(pos, pos.y < 0 ? kinds[0] : AIR);
        for (int i = 0; i < 40; ++i) {
            // The boxes become walls, floors and rooms.
            const Box box = any_box().intersection(pos.box());
            // Half of the boxes are stone outright. Of the rest, `any_kind` makes half air, so
            // about a quarter of all boxes clear space again.
            const NodeId kind = random.one_in(2) ? kinds[0] : any_kind();
            box.for_each([&](Pos p) { block->nodes.edit()[static_cast<std::size_t>(block_index(p))] = kind; });
        }
        // The nodes were written directly and not through a map, so they have to be counted here.
        // The lighting asks `kinds` whether a block has lamps and whether sunlight can pass.
        block->count_all();
        return block;
    }
    void add_air(BlockPos pos) { map.add_block(made_block(pos)); }
    // Removes a block from the map and returns it as it would be loaded again.
    std::unique_ptr<Block> store(BlockPos pos) {
        // Light must be settled before the copy, since the block is going to be marked as `lit`.
        map.settle_light();
        auto stored = std::make_unique<Block>();
        stored->pos = pos;
        stored->nodes.edit() = map.block(pos)->nodes.edit();
        stored->kinds = map.block(pos)->kinds;
        // With `lit`, `settle` keeps the stored light and only joins it at the borders. Without
        // `made`, it would treat the block as absent.
        stored->made = stored->lit = true;
        map.remove_block(pos);
        return stored;
    }
    std::vector<BlockPos> shuffled_places() {
        std::vector<BlockPos> places;
        // Here x changes fastest, then y, then z: 9 gives {0, 0, 1}.
        for (int i = 0; i < 12; ++i) places.push_back({i % 2 - 1, i / 2 % 3 - 1, i / 6});
        for (int i = 11; i > 0; --i)
            std::swap(places[static_cast<std::size_t>(i)], places[static_cast<std::size_t>(random.between(0, i))]);
        return places;
    }

    // Returns the correct light of each node. It begins with the light of the open sky or of the lamps, and then
    // spreads it level by level.
    std::vector<int> account(bool sky) {
        std::vector<int> light(world.volume());
        const VoxelBuffer nodes(map, world);
        // Keeps the larger of the old and the new light, so the order of calls within one level
        // doesn't matter. Nodes that aren't in memory stay at 0.
        const auto hand_on = [&](Pos p, int level, bool down) {
            if (!world.contains(p)) return;
            const NodeTraits& t = content.traits(nodes.get(p).id);
            int& there = light[nodes.index(p)];
            if (t.light_passes && nodes.get(p).id != IGNORE)
                there = std::max(there, level == 15 && down && t.sunlight_propagates ? 15 : level - 1);
        };
        // Goes from the top down, because the light of the node above must be known first.
        for (int y = world.max.y; y >= world.min.y; --y)
            Box{{world.min.x, y, world.min.z}, {world.max.x, y, world.max.z}}.for_each([&](Pos p) {
                // With no known node above, `open_sky` decides. Leaves in direct sun get 15 - 1 =
                // 14, so the node below them gets no direct sun.
                const NodeId id = nodes.get(p).id, above = nodes.get(p.above()).id;
                if (!sky)
                    light[nodes.index(p)] = content.traits(id).light_source;
                else if (above != IGNORE ? light[nodes.index(p.above())] == 15 : map.open_sky(p))
                    hand_on(p, 15, true);
            });
        // A level is final when its turn comes, since nodes only hand on less than they have: a
        // torch of 9 gives 8 to those beside it, which give 7 in the next pass. Level 1 has
        // nothing left to give.
        for (int level = 15; level > 1; --level)
            world.for_each([&](Pos p) {
                if (light[nodes.index(p)] != level) return;
                for (const Pos side : {Pos{1, 0, 0}, Pos{0, 1, 0}, Pos{0, 0, 1}}) {
                    hand_on(p + side, level, false);
                    hand_on(p - side, level, false);
                }
            });
        return light;
    }
    void expect_right(const std::string& when) {
        map.settle_light();
        const auto sky = account(true), lamps = account(false);
        // Needed only for `index`. It covers the same box as the buffer in `account`, so the
        // indices match.
        const VoxelBuffer nodes(map, world);
        int wrong = 0;
        std::string first;
        world.for_each([&](Pos p) {
            const Node node = map.get(p);
            const int want_sky = sky[nodes.index(p)], want_lamps = lamps[nodes.index(p)];
            if (sky_light(node.param1) == want_sky && lamp_light(node.param1) == want_lamps) return;
            if (++wrong == 1)
                first = fmt::format("{} at {},{},{} has {} and {} in place of {} and {}", content.name(node.id), p.x,
                                    p.y, p.z, sky_light(node.param1), lamp_light(node.param1), want_sky, want_lamps);
        });
        // This leaves only `expect_right`; the calling test goes on.
        ASSERT_EQ(wrong, 0) << when << ": " << first;
    }

    Log log;
    Registry content{log};
    Clock clock;
    Map map{content, clock};
    // Each test has its own fixture and so starts from the same seed.
    Random random{1};
    std::vector<NodeId> kinds;
    const Box world{{-16, -16, 0}, {15, 31, 31}};
};

TEST_F(LightTest, IsThatOfAFullAccountWhateverChanges) {
    for (const BlockPos pos : shuffled_places()) {
        map.add_block(new_block(pos));
        // A check in between covers borders where the neighbour is still missing.
        if (random.one_in(3)) expect_right("with some blocks");
    }
    for (int round = 0; round < 20; ++round) {
        change(random.between(1, 30));
        if (random.one_in(2)) {
            // A box can hold up to 10 x 10 x 10 nodes. From 200 changes in one block,
            // `Light::nodes_changed` has the whole block worked out again.
            VoxelBuffer buffer(map, any_box());
            std::fill(buffer.ids.begin(), buffer.ids.end(), any_kind());
            map.write(buffer);
        }
        expect_right("round " + std::to_string(round));
    }
}

TEST_F(LightTest, NewLandLitOnAnotherCoreJoinsWhatIsThere) {
    // Four blocks at a time, first in random places and then in whole layers.
    for (const bool in_layers : {false, true}) {
        auto places = shuffled_places();
        // From the bottom up, each group of four is one whole layer. It covers land that was lit
        // as if under the open sky, so sunlight has to be taken away again.
        if (in_layers) std::sort(places.begin(), places.end(), [](BlockPos a, BlockPos b) { return a.y < b.y; });
        for (const BlockPos pos : places) map.remove_block(pos);
        for (std::size_t i = 0; i < places.size(); i += 4) {
            std::vector<std::unique_ptr<Block>> blocks;
            for (std::size_t j = i; j < i + 4; ++j) blocks.push_back(new_block(places[j]));
            // Lights the four as if nothing were around them; light crosses to the blocks in the
            // map only when it is settled.
            light_blocks(blocks, content, map.open_sky);
            map.add_blocks(std::move(blocks));
            expect_right((in_layers ? "layers, " : "anywhere, ") + std::to_string(i + 4));
        }
    }
}

// While a block isn't in memory, the others change, so its light is out of date when it is loaded again.
TEST_F(LightTest, StoredBlocksComeBackToAChangedWorld) {
    for (const BlockPos pos : shuffled_places()) map.add_block(new_block(pos));
    for (int round = 0; round < 10; ++round) {
        std::vector<std::unique_ptr<Block>> away;
        for (const BlockPos pos : shuffled_places()) {
            away.push_back(store(pos));
            change(10);
            // Between one and all twelve blocks are away in a round.
            if (random.one_in(4)) break;
        }
        for (int i = static_cast<int>(away.size()) - 1; i > 0; --i)
            std::swap(away[static_cast<std::size_t>(i)], away[static_cast<std::size_t>(random.between(0, i))]);
        for (auto& block : away) {
            map.add_block(std::move(block));
            // Without settling each time, several returned blocks are sometimes joined at once.
            if (random.one_in(2)) map.settle_light();
        }
        expect_right("round " + std::to_string(round));
    }
}

// While a block isn't in memory, a lamp in the next one moves away from it by one node. At the border, the block's old
// light then equals the new light of its neighbour, but must go all the same.
TEST_F(LightTest, StaleLightThatEqualsItsNeighboursGoesToo) {
    map.open_sky = [](Pos) { return false; };
    add_air({-1, 0, 0});
    add_air({0, 0, 0});
    // The lamp's 14 falls to 8 at x = -1 and 7 at x = 0, which is stored. From x = -8 it gives
    // only 7 at x = -1, equal to the stored 7, while x = 0 should now have 6.
    map.set({-7, 8, 8}, kinds[4]);
    auto stored = store({0, 0, 0});
    map.remove({-7, 8, 8});
    map.set({-8, 8, 8}, kinds[4]);
    // Brings the neighbour's light up to date while the block is still away, so that only the
    // border can show that the stored light is stale.
    map.settle_light();
    map.add_block(std::move(stored));
    expect_right("back");
}

TEST_F(LightTest, FollowsTheTimeOfDay) {
    map.open_sky = [](Pos) { return true; };
    add_air({0, 0, 0});
    const Pos crop{3, 3, 3}, inside{8, 8, 8};
    map.set(crop, kinds[1]);
    // Leaves don't let full sun through, so the crop has 14 by day and stays one below the open
    // air at each of these times.
    for (const auto& [time, in_the_open, under_leaves] : {std::tuple{0.0, 4, 3},
                                                          {0.2, 4, 3},
                                                          {0.225, 9, 8},
                                                          {0.25, 15, 14},
                                                          {0.5, 15, 14},
                                                          {0.75, 15, 14},
                                                          {0.9, 4, 3}}) {
        EXPECT_EQ(map.light(inside, time), in_the_open) << time;
        EXPECT_EQ(map.light(crop, time), under_leaves) << time;
    }
    map.set(inside, kinds[3]);
    // Two nodes above the torch, 9 - 2 = 7 is left, which beats the 4 of the night sky.
    EXPECT_EQ(map.light(inside.above(2), 0), 7);
    EXPECT_EQ(map.natural_light(inside), 15);
    EXPECT_EQ(map.natural_light(inside.above(2), 0), 4) << "lamps aside";
    EXPECT_FALSE(map.light({40, 0, 0}));
}

}  // namespace hearthvale
