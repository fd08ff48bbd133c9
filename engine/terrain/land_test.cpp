/*
 * Makes chunks from registered records and checks the nodes that end up in the map. Each test adds
 * its records, calls `start` and then `emerge`, and compares counts or single nodes with what
 * follows from the records. The ore and decoration tests are tables: each row changes one working
 * record and gets a new world, so that no row sees the nodes of another. Level land lets the
 * expected counts be calculated, while hills supply seas, rivers and ground at many heights.
 */
#include <gtest/gtest.h>

#include "engine/terrain/drawing.h"
#include "engine/terrain/test_world.h"

// Tests how registered biomes, ores and decorations shape new land.
namespace hearthvale {
namespace {

// It has 80 nodes along each edge, so one node in each column makes 6,400, the unit of many counts
// below.
const Box CHUNK{{-32, -32, -32}, {47, 47, 47}};

// On the level land of these tests, whose ground lies at 8, this gives grass at 8, dirt from 7
// down to 5 and stone from 4 down.
const BiomeDef GRASSLAND{.name = "grassland",
                         .node_top = "mapgen_dirt_with_grass",
                         .depth_top = 1,
                         .node_filler = "mapgen_dirt",
                         .depth_filler = 3};

// Level land of one biome.
struct FlatWorld : TestWorld {
    FlatWorld() : TestWorld("flat") { terrain.add(GRASSLAND); }
    // Tests add their records before this call, since it starts the world. Indexing the result
    // with a node that doesn't occur gives 0, so callers need no separate check for absent nodes.
    std::map<std::string, int> make() {
        start();
        terrain.emerge(CHUNK);
        return count(CHUNK);
    }
};

}  // namespace

TEST(Land, BiomesLayTheirNodesByHeight) {
    TestWorld world("hills", 4, 1);
    // No caves are cut into these nodes.
    for (const char* name : {"stone", "desert_stone", "dirt", "dirt_with_grass", "sand", "gravel"})
        world.content.override_item(world.prefix + name, [](ItemDef& def) { def.is_ground_content = false; });
    // This biome and the low one share the same heat and humidity, so height alone decides between
    // them.
    BiomeDef high = GRASSLAND;
    high.depth_top = 2;
    high.node_stone = "mapgen_desert_stone";
    high.node_dust = "mapgen_snow";
    high.node_riverbed = "mapgen_gravel";
    high.y_min = 7;
    world.terrain.add(high);
    world.terrain.add(BiomeDef{.name = "low",
                               .node_top = "mapgen_sand",
                               .depth_top = 1,
                               .node_water_top = "mapgen_ice",
                               .depth_water_top = 2,
                               .node_riverbed = "mapgen_gravel",
                               .depth_riverbed = 3,
                               .vertical_blend = 3,
                               .y_max = 6});
    std::map<int, std::set<std::string>> tops;  // by height
    int seas = 0, rivers = 0;
    world.terrain.on_generated.add([&](const NewChunk& chunk) {
        if (chunk.box.min.y != -32) return;
        const int* ground = chunk.heightmap.data();
        // `ground` advances in the header of the loop over x, so it keeps pace with the columns
        // even when `continue` skips one.
        for (int z = chunk.box.min.z; z <= chunk.box.max.z; ++z)
            for (int x = chunk.box.min.x; x <= chunk.box.max.x; ++x, ++ground) {
                const auto at = [&](int y) { return world.short_name({x, y, z}); };
                // The checks read from one node above the ground to five below it. These limits
                // keep all of them inside the chunk, which spans -32 to 47.
                if (*ground > 40 || *ground < -20) continue;
                tops[*ground].insert(at(*ground));
                if (*ground < 0 && at(1) == "river_water_source") {
                    ++rivers;
                    for (int depth = 0; depth < 3; ++depth) EXPECT_EQ(at(*ground - depth), "gravel");
                } else if (*ground < -1) {
                    // Ground at -1 is left out, since its top node would fill the lowest of the
                    // three levels that are read next. From -2 down, water covers that level.
                    ++seas;
                    // The names are joined without a gap: two levels of ice at 1 and 0, as
                    // `depth_water_top` is 2, then water at -1.
                    EXPECT_EQ(at(1) + at(0) + at(-1), "iceicewater_source");
                    // This is "sand" followed by "stone", not one node. The low biome names no
                    // filler, so stone begins right below its single top node.
                    EXPECT_EQ(at(*ground) + at(*ground - 1), "sandstone");
                } else if (*ground > 12) {
                    const std::string layers[] = {"snow", "dirt_with_grass", "dirt_with_grass", "dirt", "dirt",
                                                  "dirt", "desert_stone"};
                    // From the top down: for ground at 20, snow lies at 21, grass at 20 and 19,
                    // dirt from 18 to 16 and desert stone at 15.
                    for (int i = 0; i < 7; ++i) EXPECT_EQ(at(*ground + 1 - i), layers[i]);
                }
            }
    });
    world.start();
    world.terrain.emerge({{-192, 0, -192}, {207, 0, 207}});
    // The checks run only inside the callback. Without these counts, the test would also pass if
    // no sea or river had been met.
    EXPECT_GT(seas, 1000);
    EXPECT_GT(rivers, 100);
    const std::set<std::string> sand{"sand"}, grass{"dirt_with_grass"}, both{"sand", "dirt_with_grass"};
    // These heights lie in meadows, where the ground is lower than the altitude by which biomes are chosen.
    for (const auto& [height, expected] : {std::pair{2, sand}, {3, both}, {4, both}, {5, grass}})
        EXPECT_EQ(tops[height], expected) << height;
}

TEST(Land, OresLieWhereTheirRecordsSay) {
    const NoiseParams blob{.offset = 0.5, .scale = 0.2, .spread = {5, 5, 5}, .octaves = 1};
    // With a scale of 0 the octaves add nothing, so the noise equals its offset everywhere. At
    // -10, a stratum 4 nodes thick fills the levels -12 to -9 in all columns.
    const NoiseParams at_minus_ten{.offset = -10, .scale = 0}, strong{.offset = 1, .scale = 0};
    using Ore = OreDef;
    // The 30 levels hold 192,000 nodes. One cluster in 1,000 makes 192 clusters: with 5 nodes each
    // that is 960, with full cubes of 2 by 2 by 2 it is 1,536. One blob in 4,096 makes about 47,
    // each with about 64 of its cube's 125 nodes.
    const struct {
        const char* what;
        double nodes;   // expected in the chunk, where the ore may lie in 30 levels with 6,400 nodes each
        int low, high;  // the heights between which they lie
        std::function<void(Ore&)> make;
    } rows[] = {
        {"scatter", 960, -29, 0, [](Ore& o) { o.clust_scarcity = 1000, o.clust_num_ores = 5, o.clust_size = 3; }},
        {"whole cubes", 1536, -29, 0, [](Ore& o) { o.clust_scarcity = 1000, o.clust_num_ores = 8, o.clust_size = 2; }},
        {"not in this node", 0, 0, 0, [](Ore& o) { o.wherein = {"mapgen_sand"}; }},
        {"not in this biome", 0, 0, 0, [](Ore& o) { o.biomes = {"desert"}; }},
        {"not at this height", 0, 0, 0, [](Ore& o) { o.y_min = o.y_max = 100; }},
        // Each blob is a ball that fills half of its cube.
        {"blob", 47 * 64, -29, 0,
         [&](Ore& o) { o.ore_type = OreType::blob, o.clust_scarcity = 4096, o.clust_size = 5, o.noise_params = blob; }},
        {"stratum", 4 * 6400, -12, -9,
         [&](Ore& o) { o.ore_type = OreType::stratum, o.stratum_thickness = 4, o.noise_params = at_minus_ten; }},
        {"sheet", 2 * 6400, -29, 0,
         [&](Ore& o) {
             // Equal limits fix the height of the columns, so that each of the 6,400 columns gets
             // exactly 2 nodes.
             o.ore_type = OreType::sheet, o.column_height_min = o.column_height_max = 2, o.noise_params = strong;
         }},
        {"high sheet", 24 * 6400, -29, 0,
         [&](Ore& o) {
             o.ore_type = OreType::sheet, o.column_height_min = o.column_height_max = 24, o.noise_params = strong;
         }},
        {"weak sheet", 0, 0, 0,
         [&](Ore& o) { o.ore_type = OreType::sheet, o.noise_threshold = 1, o.noise_params = strong; }},
    };
    for (const auto& row : rows) {
        FlatWorld world;
        // A row that changes nothing here keeps to stone in the grassland. The range ends at 0,
        // well below the dirt, so every level in it is stone unless a cave cuts it.
        OreDef ore{
            .ore = "mapgen_gravel", .wherein = {"mapgen_stone"}, .y_min = -29, .y_max = 0, .biomes = {"grassland"}};
        row.make(ore);
        world.terrain.add(ore);
        const int found = world.make()["mapgen_gravel"];
        // Some of the places lie in caves, where there is no stone to replace.
        EXPECT_NEAR(found, row.nodes, row.nodes * 0.12) << row.what;
        // Both counts agree only if no gravel lies outside the row's heights. For rows that expect
        // 0, the tolerance above is 0 as well.
        EXPECT_EQ(world.count({{-32, row.low, -32}, {47, row.high, 47}})["mapgen_gravel"], found) << row.what;
    }
}

TEST(Land, DecorationsStandWhereTheirRecordsSay) {
    using Deco = DecorationDef;
    const std::vector<std::string> grass{"mapgen_dirt_with_grass"}, sand{"mapgen_sand"};
    const struct {
        const char* what;
        // Heights from 2 to 4 average 3 nodes per column. Eight neighbours of grass are found only
        // by the 78 by 78 columns that don't lie on the chunk's rim.
        double nodes;
        // The ground lies at 8 and the trees stand on it at 9. The limits of a record apply to the
        // ground, which is why a `y_min` of 9 gives none.
        int low, high;
        std::function<void(Deco&)> make;  // changes a decoration that would stand on every node of grass
    } rows[] = {
        {"everywhere", 6400, 9, 9, [](Deco&) {}},
        {"a tenth", 610, 9, 9, [](Deco& d) { d.fill_ratio = 0.1; }},  // some places are drawn twice
        {"by noise", 6400, 9, 9,
         [](Deco& d) { d.noise_params = NoiseParams{.offset = 1.5, .scale = 0}, d.sidelen = 4; }},
        {"columns", 3 * 6400, 9, 12, [](Deco& d) { d.height = 2, d.height_max = 4; }},
        {"into the ground", 6400, 8, 8, [](Deco& d) { d.place_offset_y = -1, d.flags = "force_placement"; }},
        {"ground in the way", 0, 0, 0, [](Deco& d) { d.place_offset_y = -1; }},
        {"other ground", 0, 0, 0, [&](Deco& d) { d.place_on = sand; }},
        {"other biome", 0, 0, 0, [](Deco& d) { d.biomes = {"desert"}; }},
        {"too low", 0, 0, 0, [](Deco& d) { d.y_min = 9; }},
        {"too high", 0, 0, 0, [](Deco& d) { d.y_max = 7; }},
        {"among its like", 78 * 78, 9, 9, [&](Deco& d) { d.spawn_by = grass, d.num_spawn_by = 8; }},
        {"without company", 0, 0, 0, [&](Deco& d) { d.spawn_by = sand, d.num_spawn_by = 1; }},
    };
    for (const auto& row : rows) {
        FlatWorld world;
        Deco decoration{
            .place_on = grass, .fill_ratio = 1, .decoration = {"mapgen_tree"}, .param2 = 5, .param2_max = 7};
        row.make(decoration);
        world.terrain.add(decoration);
        const int found = world.make()["mapgen_tree"];
        EXPECT_NEAR(found, row.nodes, row.nodes * 0.05) << row.what;
        // Without any trees, the set of `param2` values would be empty and the last check would
        // fail.
        if (found == 0) continue;
        EXPECT_EQ(world.count({{-32, row.low, -32}, {47, row.high, 47}})["mapgen_tree"], found) << row.what;
        std::set<int> param2;
        for (const Pos p : world.map.find_in(CHUNK, {"mapgen_tree"})) param2.insert(world.map.get(p).param2);
        EXPECT_EQ(param2, (std::set<int>{5, 6, 7}));
    }
}

TEST(Land, TreesAreWholeAcrossChunks) {
    // The layers stand side by side, from the lowest at the left. The top one is a cross that
    // reaches 3 nodes from the trunk, so it looks the same after each rotation.
    const auto plans = read_drawing(R"(
plan tree
T = mapgen_tree
@ = mapgen_leaves
0        1        2
.......  .......  ...@...
.......  .......  ...@...
.......  .......  ...@...
...T...  ...T...  @@@T@@@
.......  .......  ...@...
.......  .......  ...@...
.......  .......  ...@...
)",
                                    "a tree");
    for (const bool backwards : {false, true}) {
        FlatWorld world;
        BiomeDef snowy = GRASSLAND;
        snowy.node_dust = "mapgen_snow";
        // The constructor has already added the grassland without snow, which would compete with
        // this one.
        world.terrain.clear_biomes();
        world.terrain.add(snowy);
        DecorationDef tree{
            .place_on = {"mapgen_dirt_with_grass"}, .fill_ratio = 0.01, .place_offset_y = 1, .rotation = "random"};
        tree.deco_type = DecorationType::schematic;
        tree.flags = "place_center_x, place_center_z";
        tree.plan = std::make_shared<const Schematic>(plans.at("tree"));
        world.terrain.add(tree);
        world.start();
        // Reversing the order makes each neighbour of the middle chunk once before it and once
        // after it, so leaves have to cross the border in both cases.
        const int order = backwards ? -1 : 1;
        for (int x = -1; x <= 1; ++x)
            for (int z = -1; z <= 1; ++z) {
                const Pos p{x * 80 * order, 0, z * 80 * order};
                world.terrain.emerge({p, p});
            }
        int trunks = 0;
        // With an offset of 1, the three layers lie at 9, 10 and 11. Only trunks of the middle
        // chunk are examined, since all chunks that their branches reach have been made.
        for (const Pos p : world.map.find_in({{-32, 11, -32}, {47, 11, 47}}, {"mapgen_tree"})) {
            ++trunks;
            for (int i = -3; i <= 3; ++i)
                for (const Pos branch : {p + Pos{i, 0, 0}, p + Pos{0, 0, i}}) {
                    // The step 0 is the trunk itself, and another tree may cross a branch, so
                    // anything but air is accepted.
                    EXPECT_NE(world.map.get(branch).id, AIR);
                    EXPECT_EQ(world.short_name(branch.above()), "snow");
                }
        }
        EXPECT_GT(trunks, 40);
    }
}

// Plants reach into the sea next door, but the ditches of a village keep their water.
TEST(Land, PlantsOnlyTakeTheWaterOfTheSea) {
    DecorationDef hedge{.place_on = {"mapgen_dirt_with_grass", "mapgen_dirt"}, .fill_ratio = 1, .place_offset_y = 1};
    hedge.deco_type = DecorationType::schematic;
    hedge.flags = "place_center_x";
    hedge.plan = std::make_shared<const Schematic>(
        read_drawing("plan hedge\n@ = mapgen_leaves\n0\n@@@\n", "a hedge").at("hedge"));

    FlatWorld world;
    world.terrain.add(hedge);
    world.start();
    // A hedge centred at x = 48 reaches from 47 to 49, and so into the last column of the chunk
    // that is made first.
    const Pos edge{47, 9, 0}, beside = edge + Pos{0, 0, 1}, next{48, 9, 0};
    world.terrain.emerge({edge, edge});
    world.map.set(edge, world.id("water_source"));
    // The air next to the water shows that the hedges do cross the border; otherwise the water
    // could have stayed merely because nothing reached it.
    world.map.set(beside, AIR);
    world.terrain.emerge({next, next});
    EXPECT_EQ(world.short_name(edge), "water_source");
    EXPECT_EQ(world.short_name(beside), "leaves");

    // At this height, plants stand in shallow water.
    hedge.y_min = hedge.y_max = 0;
    std::vector<std::size_t> leaves;
    // The x values -1 and 1 give the positions -32 and 48, one in each of two adjoining rows of
    // five chunks. Swapping which row comes first must not change the number of leaves.
    for (const int first : {-1, 1}) {
        TestWorld hills("hills");
        hills.terrain.add(GRASSLAND);
        hills.terrain.add(hedge);
        hills.start();
        for (const int x : {first, -first})
            for (int z = -2; z <= 2; ++z) hills.terrain.emerge({{8 + 40 * x, 0, 80 * z}, {8 + 40 * x, 0, 80 * z}});
        leaves.push_back(hills.map.find_in({{-32, 1, -192}, {127, 1, 207}}, {"mapgen_leaves"}).size());
    }
    // Two worlds without any leaves would be equal too.
    EXPECT_GT(leaves[0], 100u);
    EXPECT_EQ(leaves[0], leaves[1]);
}

TEST(Land, RecordsWithUnknownNodesAreReportedAndLeftOut) {
    FlatWorld world;
    world.terrain.add(BiomeDef{.name = "moon", .node_top = "cheese"});
    world.terrain.add(OreDef{.ore = "mapgen_gravel", .wherein = {"mapgen_stone", "cheese"}});
    // One unknown name is enough to drop the whole record, so the known tree must not appear
    // either.
    world.terrain.add(DecorationDef{.name = "holes",
                                    .place_on = {"mapgen_dirt_with_grass"},
                                    .fill_ratio = 1,
                                    .decoration = {"cheese", "mapgen_tree"}});
    world.terrain.add(DecorationDef{
        .name = "craters", .deco_type = DecorationType::schematic, .fill_ratio = 1, .schematic = "nowhere.vxp"});
    const auto nodes = world.make();
    for (const char* name : {"mapgen_gravel", "mapgen_tree", "cheese"}) EXPECT_FALSE(nodes.contains(name));
    // The loop below reads four lines, so the test has to stop here if there are fewer.
    ASSERT_EQ(world.log.lines().size(), 4U);
    // An ore has no name of its own and is reported by its node.
    const char* told[] = {"biome moon", "ore mapgen_gravel", "decoration holes", "decoration craters"};
    for (std::size_t i = 0; i < 4; ++i)
        EXPECT_NE(world.log.lines()[i].text.find(told[i]), std::string::npos) << world.log.lines()[i].text;
}

TEST(Land, NothingHangsOverCavesOfTheChunkBelow) {
    TestWorld world("flat");
    world.content.override_item("mapgen_sand", [](ItemDef& def) { def.groups["falling_node"] = 1; });
    // Sand reaches from 8 down to -41 and thus crosses the border between the chunks at -33 and
    // -32.
    world.terrain.add(BiomeDef{.name = "dunes", .node_filler = "mapgen_sand", .depth_filler = 50});
    world.start();
    const Box land{{-32, -60, -32}, {47, 8, 47}};
    world.terrain.emerge(land);
    int caves = 0;
    land.for_each([&](Pos roof) {
        if (world.map.get(roof).id != AIR) return;
        // This counts nodes of air, not separate caves.
        ++caves;
        EXPECT_NE(world.short_name(roof.above()), "sand") << position_text(roof);
    });
    EXPECT_GT(caves, 100);
}

TEST(Land, CavesCutOnlyGroundContent) {
    for (const bool ground : {true, false}) {
        FlatWorld world;
        world.content.override_item("mapgen_stone", [&](ItemDef& def) { def.is_ground_content = ground; });
        world.make();
        // Stone starts at 4, so this part would hold nothing but stone without caves, and any air
        // in it was cut.
        const int air = world.count({{-32, -32, -32}, {47, 0, 47}})["air"];
        EXPECT_TRUE(ground ? air > 1000 : air == 0) << air;
    }
}

}  // namespace hearthvale
