/*
 * Grows, places and digs plants in a test world and compares the nodes that result. Each test lays
 * out a few nodes, sets off one change and reads the names back. The change comes from a direct
 * call to a function of `default_`, from a named map rule through `act`, from the player's placing
 * and digging, or from a node timer. The tables of cases use the same positions again, so each
 * case first overwrites what the one before has left. Spreading grass, cooling lava and growing
 * moss are covered as well.
 */
#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct PlantsTest : GameTest {
    // `default_` is built from `player_api`, so this member has to be declared first. `start` runs
    // in the constructor's body, when both exist.
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    PlantsTest() { start(); }

    // Fills upwards from `foot` and replaces what was there. A height of 0 changes nothing.
    void column(Pos foot, int height, const std::string& node) {
        for (int y = 0; y < height; ++y) set(foot.above(y), node);
    }
};

TEST_F(PlantsTest, CactiAndPapyrusGrowToFourNodes) {
    struct Case {
        const char* what;
        const char* ground;
        const char* plant;
        int height;
        int param2;
        bool grows;
    };
    set({12, 8, 10}, "default:water_source");
    // The water set above lies level with the ground and two nodes from it, which is near enough
    // for papyrus. The case "lying" differs from an upright cactus only in its param2.
    for (const auto& [what, ground, plant, height, param2, grows] : std::vector<Case>{
             {"cactus", "default:desert_sand", "default:cactus", 3, 0, true},
             {"tall enough", "default:sand", "default:cactus", 4, 0, false},
             {"lying", "default:sand", "default:cactus", 1, 4, false},
             {"no sand", "default:dirt", "default:cactus", 1, 0, false},
             {"papyrus", "default:dirt", "default:papyrus", 3, 0, true},
             {"wrong soil", "default:dirt_with_snow", "default:papyrus", 1, 0, false},
         }) {
        SCOPED_TRACE(what);
        const Pos foot{10, 9, 10};
        // Clears more than the four nodes that a grown plant can have, so nothing from the last
        // case stands above the new column.
        column(foot, 6, "air");
        set(foot.below(), ground);
        column(foot, height, plant);
        set(foot, plant, param2);
        // The conversion to a string makes this compare the text. Two `const char*` would compare
        // addresses.
        auto& grow = plant == std::string("default:cactus") ? default_.grow_cactus : default_.grow_papyrus;
        EXPECT_EQ(grow(foot, engine.map.get(foot)), grows);
        // This is the first node above the old column: a cactus of 3 nodes that grows has its
        // fourth there.
        EXPECT_EQ(name(foot.above(height)), grows ? plant : "air");
    }
    set({12, 8, 10}, "default:stone");
    // Dirt and papyrus suit each other, as an earlier case shows, so the missing water is what
    // stops the growth here.
    column({10, 9, 10}, 6, "air");
    set({10, 8, 10}, "default:dirt");
    set({10, 9, 10}, "default:papyrus");
    EXPECT_FALSE(default_.grow_papyrus({10, 9, 10}, id("default:papyrus"))) << "it needs water";
}

TEST_F(PlantsTest, GrassCreepsInTheLightAndDiesUnderABlock) {
    const Pos dirt{10, 8, 10};
    struct Case {
        const char* above;
        const char* beside;
        const char* becomes;
    };
    // The neighbour touches the dirt only diagonally. With snow on top, a neighbour that can
    // spread wins, and the dirt turns snowy only when there is none.
    for (const auto& [above, beside, becomes] : std::vector<Case>{
             {"air", "default:stone", "default:dirt"},
             {"air", "default:dirt_with_grass", "default:dirt_with_grass"},
             {"default:snow", "default:dirt_with_rainforest_litter", "default:dirt_with_rainforest_litter"},
             {"default:snow", "default:stone", "default:dirt_with_snow"},
             {"default:grass_2", "default:stone", "default:dirt_with_grass"},
             {"default:dry_grass_2", "default:stone", "default:dirt_with_dry_grass"},
             {"default:cobble", "default:dirt_with_grass", "default:dirt"},
         }) {
        SCOPED_TRACE(std::string(above) + ", " + beside);
        set({11, 8, 11}, beside);
        set(dirt, "default:dirt");
        set(dirt.above(), above);
        EXPECT_EQ(act("Grass spread", dirt), becomes);
    }
    set(dirt.above(), "air");
    // The last case left grass beside the dirt, so at midnight only the darkness keeps it from
    // spreading.
    engine.clock.set_time_of_day(0);
    EXPECT_EQ(act("Grass spread", dirt), "default:dirt");

    // Nodes that aren't registered or aren't loaded must not kill the grass below them.
    for (const auto& [above, covers] : {std::pair{"default:cobble", true},
                                        {"default:water_source", true},
                                        {"default:glass", false},
                                        {"default:fern_1", false},
                                        {"nobody:registered", false},
                                        {"ignore", false}}) {
        SCOPED_TRACE(above);
        set(dirt.above(), above);
        set(dirt, "default:dirt_with_dry_grass");
        EXPECT_EQ(act("Grass covered", dirt), covers ? "default:dirt" : "default:dirt_with_dry_grass");
        set(dirt, "default:dry_dirt_with_dry_grass");
        EXPECT_EQ(act("Grass covered", dirt), covers ? "default:dry_dirt" : "default:dry_dirt_with_dry_grass");
    }
}

TEST_F(PlantsTest, LavaCoolsAndCobbleGetsMossy) {
    set({5, 9, 5}, "default:lava_source");
    EXPECT_EQ(act("Lava cooling", {5, 9, 5}), "default:obsidian");
    set({5, 9, 5}, "default:lava_flowing");
    EXPECT_EQ(act("Lava cooling", {5, 9, 5}), "default:stone");
    set({5, 9, 5}, "default:cobble");
    EXPECT_EQ(act("Moss growth", {5, 9, 5}), "default:mossycobble");
    set({5, 9, 5}, "stairs:stair_cobble", 7);
    EXPECT_EQ(act("Moss growth", {5, 9, 5}), "stairs:stair_mossycobble");
    // The mossy stair must keep the direction in which the old one was turned.
    EXPECT_EQ(param2({5, 9, 5}), 7);

    // A package can replace the way in which lava cools.
    default_.cool_lava.replace([&](auto) { return [&](Pos pos, Node) { set(pos, "default:ice"); }; });
    set({5, 9, 5}, "default:lava_source");
    // Without the replacement, this source would become obsidian as it does above.
    EXPECT_EQ(act("Lava cooling", {5, 9, 5}), "default:ice");
}

TEST_F(PlantsTest, CutPapyrusBringsDownWhatStandsOnIt) {
    const Pos foot{10, 9, 10};
    column(foot, 4, "default:papyrus");
    // Cuts the second of four nodes. The foot stays, and alice gets three items: the one she dug
    // and the two that came down after it.
    ASSERT_TRUE(engine.building.dig(foot.above(), *alice));
    EXPECT_EQ(name(foot), "default:papyrus");
    for (int y = 1; y < 4; ++y) EXPECT_EQ(name(foot.above(y)), "air");
    EXPECT_TRUE(alice->items().contains("main", "default:papyrus 3"));
}

TEST_F(PlantsTest, GrassComesUpInAnyStage) {
    std::set<std::string> stages;
    // If the five stages are equally likely, the chance that one is missing after 40 tries is
    // about 5 × 0.8^40, less than one in a thousand.
    for (int x = 1; x <= 40; ++x) {
        EXPECT_EQ(place("default:grass_1 7", face({x, 8, 3})).to_text(), "default:grass_1 6");
        stages.insert(name({x, 9, 3}));
    }
    EXPECT_EQ(stages.size(), 5U);
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    // When protection refuses the node, the stack must come back whole.
    EXPECT_EQ(place("default:grass_1 7", face({1, 8, 5})).count, 7);
}

TEST_F(PlantsTest, KelpRootsInSandUnderDeepWater) {
    const Pos sand{10, 2, 10};
    // Stone fills the seven nodes above the ground before the water does, so everything above
    // `depth` is solid. The result tells whether an item was used.
    const auto planted = [&](int depth, const char* ground) {
        column(sand.above(), 7, "default:stone");
        column(sand.above(), depth, "default:water_source");
        set(sand, ground);
        const int left = place("default:sand_with_kelp 3", face(sand)).count;
        // Ties the stack to the world: an item may be missing only if the sand has turned into
        // kelp.
        EXPECT_EQ(left, name(sand) == "default:sand_with_kelp" ? 2 : 3);
        return left == 2;
    };
    // The kelp needs a height of 4 to 6, so at a depth of 3 each possible tip is in stone. A depth
    // of 7 has water at all three heights.
    EXPECT_FALSE(planted(3, "default:sand"));
    EXPECT_FALSE(planted(7, "default:gravel"));
    ASSERT_TRUE(planted(7, "default:sand"));
    EXPECT_TRUE(param2(sand) == 64 || param2(sand) == 80 || param2(sand) == 96);
    ASSERT_TRUE(engine.building.dig(sand, *alice));
    EXPECT_EQ(name(sand), "default:sand");
}

TEST_F(PlantsTest, ALargeCactusNeedsSandAndLight) {
    const Pos seedling{10, 9, 10};
    const auto grow = [&](const char* ground) {
        set(seedling.below(), ground);
        set(seedling, "default:large_cactus_seedling");
        // The seedling starts its own long timer when it is set. The test checks the lower bound
        // and then replaces the timer with a short one.
        EXPECT_GE(engine.map.timer_left(seedling).value_or(0), 1859);
        engine.map.start_timer(seedling, 0.1);
        wait(0.2);
        return name(seedling);
    };
    EXPECT_EQ(grow("default:dirt"), "air");
    EXPECT_EQ(grow("default:desert_sand"), "default:cactus");
    engine.clock.set_time_of_day(0);
    // In the dark the seedling stays and waits for 300 more. Less than the 0.2 of the wait has
    // passed since then, so over 299 must be left.
    EXPECT_EQ(grow("default:desert_sand"), "default:large_cactus_seedling");
    EXPECT_GT(engine.map.timer_left(seedling).value_or(0), 299);
}

}  // namespace
}  // namespace hearthvale
