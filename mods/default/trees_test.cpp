/*
 * Checks how leaves decay, how saplings are planted and grow, and how picked apples and berries
 * come back. The tests set single nodes at fixed positions, act through alice or call the engine
 * and the mod directly, and then read node names, param2 and node timers from the map. Long delays
 * are cut short by starting a node's timer anew with 0.1 seconds and letting 0.2 pass. Tests that
 * grow several trees at one spot clear the space after each round, so that no count includes the
 * tree before.
 */
#include "engine/world/voxel_buffer.h"
#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct TreesTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    TreesTest() { start(); }

    int count(Box box, const std::string& node) { return static_cast<int>(engine.map.find_in(box, {node}).size()); }
    void clear(Box box) {
        VoxelBuffer air(box);
        std::ranges::fill(air.ids, AIR);
        engine.map.write(air);
    }
    // Plants a sapling on dirt and in the light.
    void plant(Pos pos, const std::string& sapling) {
        set(pos.below(), "default:dirt");
        set(pos, sapling);
    }
};

TEST_F(TreesTest, LeavesGoWhenNoTrunkIsNear) {
    // The trunk at {5, 9, 5} matters to leaves up to 3 nodes away on each axis: `near` is 3 above
    // it, `apple` is off by 2 and 3, `held` by 3 and 3, but `far` by 4 in z. `held` is also
    // exactly 3 away from the second trunk at {-1, 9, -1}, so it loses one trunk and keeps the
    // other.
    const Pos trunk{5, 9, 5}, near{5, 12, 5}, apple{7, 12, 5}, held{2, 9, 2}, placed{5, 12, 4}, far{5, 9, 9};
    set(trunk, "default:tree");
    set({-1, 9, -1}, "default:tree");  // just near enough to hold a leaf
    for (const Pos leaf : {near, held, far}) set(leaf, "default:leaves");
    set(apple, "default:apple");
    place("default:leaves 2", face(placed.below()));
    set(placed, "default:leaves", 1);

    ASSERT_TRUE(engine.building.dig(trunk, *alice));
    for (const Pos leaf : {near, apple, held}) {
        const double left = engine.map.timer_left(leaf).value_or(0);
        EXPECT_TRUE(left >= 2 && left <= 12) << left;
    }
    // No timer was started here, so `far` stays although no trunk is near it.
    EXPECT_FALSE(engine.map.timer_left(far));
    wait(12.2);
    EXPECT_EQ(name(near), "air");
    EXPECT_EQ(name(apple), "air");
    EXPECT_EQ(name(held), "default:leaves");
    EXPECT_EQ(name(placed), "default:leaves");
    EXPECT_EQ(name(far), "default:leaves");
    EXPECT_TRUE(items().contains("default:apple"));
    EXPECT_FALSE(items().contains("default:leaves"));
}

TEST_F(TreesTest, LeavesThatPlayersPlaceAreMarked) {
    place("default:pine_needles", face({3, 8, 3}));
    EXPECT_EQ(param2({3, 9, 3}), 1);
    engine.building.place_item("default:pine_needles", {}, face({5, 8, 3}));
    EXPECT_EQ(name({5, 9, 3}), "default:pine_needles");
    EXPECT_EQ(param2({5, 9, 3}), 0);
}

TEST_F(TreesTest, SaplingsGrowIntoTheirTree) {
    struct Case {
        const char* sapling;
        const char* stem;
        const char* crown;
    };
    const Pos pos{10, 9, 10};
    for (const auto& [sapling, stem, crown] : std::vector<Case>{
             {"default:sapling", "default:tree", "default:leaves"},
             {"default:junglesapling", "default:jungletree", "default:jungleleaves"},
             {"default:emergent_jungle_sapling", "default:jungletree", "default:jungleleaves"},
             {"default:pine_sapling", "default:pine_tree", "default:pine_needles"},
             {"default:acacia_sapling", "default:acacia_tree", "default:acacia_leaves"},
             {"default:aspen_sapling", "default:aspen_tree", "default:aspen_leaves"},
             {"default:bush_sapling", "default:bush_stem", "default:bush_leaves"},
             {"default:blueberry_bush_sapling", "default:blueberry_bush_leaves",
              "default:blueberry_bush_leaves_with_berries"},
             {"default:acacia_bush_sapling", "default:acacia_bush_stem", "default:acacia_bush_leaves"},
             {"default:pine_bush_sapling", "default:pine_bush_stem", "default:pine_bush_needles"},
         }) {
        SCOPED_TRACE(sapling);
        plant(pos, sapling);
        const double left = engine.map.timer_left(pos).value_or(0);
        EXPECT_TRUE(left >= 300 && left <= 1500) << left;
        engine.map.start_timer(pos, 0.1);
        wait(0.2);
        EXPECT_EQ(name(pos), stem);
        EXPECT_FALSE(engine.map.timer_left(pos));
        const Box air{{6, 9, 6}, {14, 42, 14}};
        EXPECT_GT(count(air, crown), 2);
        EXPECT_EQ(count(air, "default:snow"), 0);
        clear(air);
    }
}

TEST_F(TreesTest, SaplingsWaitForSoilAndLight) {
    const Pos pos{10, 9, 10};
    const auto try_to_grow = [&] {
        default_.grow_sapling(pos);
        return name(pos) != "default:sapling";
    };
    plant(pos, "default:sapling");
    set(pos.below(), "default:sand");
    EXPECT_FALSE(try_to_grow());
    // A failed attempt starts the timer again with a fixed 300 seconds, not with a value from the
    // 300 to 1500 of a planted sapling.
    EXPECT_EQ(engine.map.timer_left(pos), 300);

    set(pos.below(), "default:dirt");
    // Puts 8 stones beside the sapling and 9 over it, so that no light gets in. The layer at y 8
    // is left out, as it holds the dirt. Once the stone right above is gone, 8 are left in each of
    // these two layers, and the last check adds the 8 of the ground.
    Box::around(pos, 1).for_each([&](Pos p) {
        if (p.y > 8 && p != pos) set(p, "default:stone");
    });
    EXPECT_FALSE(try_to_grow());
    set(pos.above(), "air");
    EXPECT_TRUE(try_to_grow());
    // The stones around the sapling are still there.
    EXPECT_EQ(count(Box::around(pos, 1), "default:stone"), 8 + 8 + 8);
}

TEST_F(TreesTest, PinesNearSnowAreSnowy) {
    plant({10, 9, 10}, "default:pine_sapling");
    set({11, 8, 11}, "default:snowblock");
    default_.grow_sapling({10, 9, 10});
    EXPECT_GT(count({{8, 10, 8}, {12, 24, 12}}, "default:snow"), 2);
}

TEST_F(TreesTest, ASaplingIsPlantedWhereItMayGrow) {
    const std::string chat = "Apple Tree Sapling will intersect protection on growth.";
    Pos guarded{0, -100, 0};
    // The rule reads `guarded` by reference, so assigning to it later moves the one protected node
    // without replacing the rule again. It starts far below the ground, where it affects nothing.
    engine.rules.is_protected.replace(
        [&](auto) { return [&](Pos pos, const std::string&) { return pos == guarded; }; });
    const auto planted = [&](Pos at, const Pointed& pointed) {
        const ItemStack left = place("default:sapling 5", pointed);
        // Ties the stack to the map: one of the 5 saplings is gone exactly if a sapling now stands
        // at `at`.
        EXPECT_EQ(left.count, name(at) == "default:sapling" ? 4 : 5);
        return name(at) == "default:sapling";
    };
    EXPECT_TRUE(planted({10, 9, 10}, face({10, 8, 10})));
    // A sapling takes the place of grass.
    set({10, 9, 14}, "default:grass_3");
    EXPECT_TRUE(planted({10, 9, 14}, face({10, 9, 14})));

    guarded = {14, 9, 10};
    EXPECT_FALSE(planted(guarded, face(guarded.below())));
    // It is 3 nodes off in x and z and 6 up from {14, 9, 10}, so planting is refused although the
    // spot itself is free.
    guarded = {17, 15, 13};  // a corner of the tree's crown
    told();
    EXPECT_FALSE(planted({14, 9, 10}, face({14, 8, 10})));
    EXPECT_EQ(told(), chat);
}

TEST_F(TreesTest, PickedApplesComeBack) {
    const Pos apple{5, 12, 5}, leaf{5, 13, 5};
    set(leaf, "default:leaves");
    set(apple, "default:apple");
    const auto ripen = [&] {
        engine.map.start_timer(apple, 0.1);
        wait(0.2);
    };
    ASSERT_TRUE(engine.building.dig(apple, *alice));
    EXPECT_EQ(name(apple), "default:apple_mark");
    EXPECT_GE(engine.map.timer_left(apple).value_or(0), 300);
    engine.clock.set_time_of_day(0);
    ripen();
    EXPECT_EQ(name(apple), "default:apple_mark");
    // The new delay may already have lost a part of the 0.2 seconds, so the bound is below 200.
    EXPECT_GT(engine.map.timer_left(apple).value_or(0), 199);
    engine.clock.set_time_of_day(0.5);
    ripen();
    EXPECT_EQ(name(apple), "default:apple");

    // Without the leaf beside it, the mark turns into air when its timer ends, even by day.
    engine.building.dig(apple, *alice);
    engine.map.remove(leaf);
    ripen();
    EXPECT_EQ(name(apple), "air");

    place("default:apple", face({5, 8, 5}));
    // An apple that a player has placed carries param2 1 and leaves no mark when it is dug.
    EXPECT_EQ(param2({5, 9, 5}), 1);
    engine.building.dig({5, 9, 5}, *alice);
    EXPECT_EQ(name({5, 9, 5}), "air");
}

TEST_F(TreesTest, PickedBerriesComeBack) {
    const Pos bush{5, 9, 5};
    set(bush, "default:blueberry_bush_leaves_with_berries");
    ASSERT_TRUE(engine.building.dig(bush, *alice));
    EXPECT_TRUE(alice->items().contains("main", "default:blueberries"));
    EXPECT_EQ(name(bush), "default:blueberry_bush_leaves");
    engine.map.start_timer(bush, 0.1);
    wait(0.2);
    EXPECT_EQ(name(bush), "default:blueberry_bush_leaves_with_berries");
}

TEST_F(TreesTest, TreesOfOlderLandKeepWhatStandsThere) {
    struct Case {
        std::function<void(Pos)> grow;
        const char* trunk;
        int lowest, highest;  // how many trunk nodes the tree has
        const char* crown;
    };
    // The stone touches the trunk's column 4 nodes up, and a growing tree must leave it in place.
    // It lies within the box cleared below, so each round sets it anew.
    const Pos pos{10, 9, 10}, wall{10, 13, 11};
    for (const auto& [grow, trunk, lowest, highest, crown] : std::vector<Case>{
             {[&](Pos p) { default_.grow_tree(p, true); }, "default:tree", 4, 5, "default:apple"},
             {[&](Pos p) { default_.grow_jungle_tree(p); }, "default:jungletree", 8, 12, "default:jungleleaves"},
             {[&](Pos p) { default_.grow_pine_tree(p, true); }, "default:pine_tree", 10, 14, "default:snow"},
         }) {
        SCOPED_TRACE(trunk);
        set(pos, "default:sapling");
        set(wall, "default:stone");
        grow(pos);
        // Counts just the column of 21 nodes that starts at the sapling, so trunk nodes beside it
        // don't add to the height.
        const int height = count({pos, pos.above(20)}, trunk);
        EXPECT_TRUE(height >= lowest && height <= highest) << height;
        EXPECT_EQ(name(wall), "default:stone");
        const Box air{{6, 9, 6}, {14, 42, 14}};
        EXPECT_GT(count(air, crown), 0);
        clear(air);
    }
}

}  // namespace
}  // namespace hearthvale
