/*
 * Runs the flower mod's periodic actions and its waterlily placing in a small world and checks the
 * nodes that result. The fixture starts the engine at noon. The planting tests build ground and a
 * plant at two fixed positions, run an action by its label or place an item, and then compare node
 * names, node counts or what is left of the stack. The time of day is part of the set-up, since
 * both spreading actions depend on light.
 */
#include "mods/flowers/flowers.h"

#include "engine/terrain/terrain.h"
#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

// PLANT must lie right above GROUND: a flower judges the node below it, and a waterlily goes on
// top of the water pointed at.
constexpr Pos GROUND{10, 8, 10};
constexpr Pos PLANT{10, 9, 10};

struct FlowersTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Flowers flowers{engine};
    FlowersTest() {
        start();
        engine.clock.set_time_of_day(0.5);
    }

    // Looks further than the 4 nodes within which flowers spread, so a plant that landed too far
    // away would still be counted.
    int count(const std::string& node) {
        return static_cast<int>(engine.map.find_in(Box::around(PLANT, 8), {node}).size());
    }
    // Spots are drawn at random and one run may add little. Every run starts from PLANT, so the
    // plants that it added don't spread themselves.
    void spread_often(const std::string& label) {
        for (int i = 0; i < 30; ++i) act(label, PLANT);
    }
};

// Each row after the first breaks one condition: the light, the same soil at the new spot, or soil
// under the parent.
TEST_F(FlowersTest, FlowersSpreadOnTheirOwnKindOfSoil) {
    struct Case {
        const char* what;
        const char* ground;
        const char* around;
        double time;
        bool spreads;
    };
    for (const auto& [what, ground, around, time, spreads] : std::vector<Case>{
             {"a meadow", "default:dirt_with_grass", "default:dirt_with_grass", 0.5, true},
             {"at night", "default:dirt_with_grass", "default:dirt_with_grass", 0, false},
             {"other soil around", "default:dirt_with_grass", "default:dirt", 0.5, false},
             {"stone", "default:stone", "default:dirt_with_grass", 0.5, false},
         }) {
        SCOPED_TRACE(what);
        engine.clock.set_time_of_day(time);
        // Cut to y 9 to 13, this clears the plants of the row before and leaves the ground alone.
        fill(Box::around(PLANT, 4).intersection({{-50, 9, -50}, {50, 20, 50}}), "air");
        // Just the layer y 8. It covers GROUND too, so the row's own ground has to be set
        // afterwards.
        fill(Box::around(GROUND, 4).intersection({{-50, 8, -50}, {50, 8, 50}}), around);
        set(GROUND, ground);
        set(PLANT, "flowers:rose");
        spread_often("Flower spread");
        // Flowers only spread where at most three grow, and add at most three at a time.
        if (spreads)
            EXPECT_TRUE(count("flowers:rose") > 3 && count("flowers:rose") <= 6) << count("flowers:rose");
        else
            EXPECT_EQ(count("flowers:rose"), 1);
    }
}

// One run is enough here, because the sand is looked at before light and chance come into it.
TEST_F(FlowersTest, FlowersWitherOnDeserts) {
    for (const auto& [sand, becomes] : std::map<std::string, std::string>{{"default:desert_sand", "default:dry_shrub"},
                                                                          {"default:silver_sand", "default:dry_shrub"},
                                                                          {"default:sand", "flowers:viola"}}) {
        set(GROUND, sand);
        set(PLANT, "flowers:viola");
        EXPECT_EQ(act("Flower spread", PLANT), becomes) << sand;
    }
}

TEST_F(FlowersTest, MushroomsSpreadInTheDarkAndDieInTheSun) {
    fill({{8, 8, 8}, {12, 8, 12}}, "default:dirt");
    set(PLANT, "flowers:mushroom_red");
    engine.clock.set_time_of_day(0);
    EXPECT_EQ(act("Mushroom spread", PLANT), "flowers:mushroom_red") << "the sun would kill it, but it is night";
    engine.clock.set_time_of_day(0.5);
    EXPECT_EQ(act("Mushroom spread", PLANT), "air");

    // Roof at y 11 and walls at y 9 and 10 close off the sky, so that it is dark here even when
    // the light is reckoned for noon.
    fill({{0, 11, 0}, {20, 11, 20}}, "default:stone");
    fill({{0, 9, 0}, {20, 10, 0}}, "default:stone");
    fill({{0, 9, 20}, {20, 10, 20}}, "default:stone");
    fill({{0, 9, 0}, {0, 10, 20}}, "default:stone");
    fill({{20, 9, 0}, {20, 10, 20}}, "default:stone");
    set(PLANT, "flowers:mushroom_red");
    spread_often("Mushroom spread");
    // One step sideways from PLANT gives 3 by 3 spots. Ground with a mushroom on it is no longer
    // under air, so each run fills a new spot and 8 of the 30 runs are enough.
    EXPECT_EQ(count("flowers:mushroom_red"), 9) << "all around, without limit";
}

TEST_F(FlowersTest, WaterliliesFloat) {
    struct Case {
        const char* ground;
        const char* lily;  // null if the waterlily isn't placed
    };
    for (const auto& [ground, lily] : std::vector<Case>{{"default:water_source", "flowers:waterlily_waving"},
                                                        {"default:river_water_source", "flowers:waterlily"},
                                                        {"default:water_flowing", nullptr},
                                                        {"default:lava_source", nullptr},
                                                        {"default:dirt", nullptr}}) {
        SCOPED_TRACE(ground);
        set(GROUND, ground);
        set(PLANT, "air");
        // Starting with two shows whether one was used up: 1 is left after placing, 2 after a
        // refusal.
        EXPECT_EQ(place("flowers:waterlily 2", face(GROUND)).count, lily ? 1 : 2);
        EXPECT_EQ(name(PLANT), lily ? lily : "air");
    }
    set(GROUND, "default:water_source");
    set(PLANT, "default:stone");
    EXPECT_EQ(place("flowers:waterlily 2", face(GROUND)).count, 2);
    EXPECT_EQ(name(PLANT), "default:stone");
    set(PLANT, "air");
    // Protects the lily's spot and not the water below, so this fails if the wrong one of the two
    // is asked about.
    engine.rules.is_protected.replace([](auto) { return [](Pos pos, const std::string&) { return pos == PLANT; }; });
    EXPECT_EQ(place("flowers:waterlily 2", face(GROUND)).count, 2);
    EXPECT_EQ(place("flowers:waterlily 2", {}).count, 2);
}

TEST_F(FlowersTest, DecorationsNameNodesThatExist) {
    // The constructor has already registered the set for the generator in use; this adds the v6
    // set.
    flowers.register_mgv6_decorations();
    int seen = 0;
    for (const DecorationDef& row : engine.terrain.decorations()) {
        if (!row.name.starts_with("flowers:")) continue;
        ++seen;
        for (const auto* names : {&row.place_on, &row.decoration, &row.spawn_by})
            for (const std::string& node : *names)
                EXPECT_TRUE(engine.content.is_node(node)) << row.name << ": " << node;
    }
    // Without this count the test would pass even if no row matched the prefix.
    EXPECT_EQ(seen, 11 + 9);
}

}  // namespace
}  // namespace hearthvale
