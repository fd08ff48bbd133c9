/*
 * Tests tilling, sowing, growing, drying out and drops in a small game. The tables of cases share
 * two places, SOIL and the node above it, so a case sets both before it acts. Some tests act as a
 * player would, with a hoe or seeds in hand; others call grow_plant or a registered action
 * directly, which spares them waiting for timers.
 */
#include "mods/farming/farming.h"

#include "mods/default/default.h"
#include "mods/game_test.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {
namespace {

constexpr Pos SOIL{10, 8, 10};

// Members are built in this order. Farming takes the stairs and overrides grasses of default, so
// both have to come before it, and start() runs once everything is registered.
struct FarmingTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Stairs stairs{engine};
    Farming farming{engine, stairs};
    FarmingTest() { start(); }
};

TEST_F(FarmingTest, HoesTillWhatHasSoilBelowAir) {
    struct Case {
        const char* ground;
        const char* above;
        const char* tilled;  // null if nothing happens
    };
    for (const auto& [ground, above, tilled] : std::vector<Case>{
             {"default:dirt_with_grass", "air", "farming:soil"},
             {"default:dry_dirt_with_dry_grass", "air", "farming:dry_soil"},
             {"default:desert_sand", "air", "farming:desert_sand_soil"},
             {"default:dirt", "default:torch", nullptr},
             {"default:dirt_with_snow", "air", nullptr},
             {"farming:soil", "air", nullptr},
             {"default:stone", "air", nullptr},
         }) {
        SCOPED_TRACE(std::string(ground) + " below " + above);
        set(SOIL, ground);
        set(SOIL.above(), above);
        // A wooden hoe has 30 uses, and one of them costs 65535 / 29 = 2259 wear.
        EXPECT_EQ(use("farming:hoe_wood", face(SOIL)).wear, tilled ? 65535 / 29 : 0);
        EXPECT_EQ(name(SOIL), tilled ? tilled : ground);
    }
    set(SOIL, "default:dirt");
    set(SOIL.above(), "air");
    // 65000 + 2259 is more than 65535, so the hoe breaks and an empty stack comes back. Pointing
    // at the side works because the hoe looks at the node above the soil, not at the one beside
    // it.
    EXPECT_TRUE(use("farming:hoe_wood 1 wear=65000", face(SOIL, {1, 0, 0})).empty())
        << "its last use, at the side of the soil";
    EXPECT_EQ(name(SOIL), "farming:soil");
    EXPECT_TRUE(heard("default_tool_breaks"));
}

TEST_F(FarmingTest, NobodyFarmsOnProtectedLand) {
    Pos refused;
    // The rule holds `refused` by reference, so the loop below moves the protected place just by
    // assigning to it.
    engine.rules.is_protected.replace(
        [&](auto) { return [&](Pos pos, const std::string&) { return pos == refused; }; });
    // Protection of either the ground or the place above it has to be enough. A refused hoe
    // doesn't wear, and a refused seed stays in the stack.
    for (const Pos pos : {SOIL, SOIL.above()}) {
        set(SOIL, "default:dirt");
        refused = pos;
        EXPECT_EQ(use("farming:hoe_steel", face(SOIL)).wear, 0);
        EXPECT_EQ(name(SOIL), "default:dirt");
        set(SOIL, "farming:soil");
        EXPECT_EQ(place("farming:seed_wheat 2", face(SOIL)).count, 2);
        EXPECT_EQ(name(SOIL.above()), "air");
    }
}

TEST_F(FarmingTest, SeedsGoOnTopOfTilledSoil) {
    struct Case {
        const char* ground;
        Pos side;
        bool sown;
    };
    for (const auto& [ground, side, sown] : std::vector<Case>{
             {"farming:soil", {0, 1, 0}, true},
             {"farming:desert_sand_soil_wet", {0, 1, 0}, true},
             {"farming:soil", {1, 0, 0}, false},
             {"default:dirt", {0, 1, 0}, false},
         }) {
        SCOPED_TRACE(ground);
        set(SOIL, ground);
        set(SOIL.above(), "air");
        // A seed leaves the stack only if it was sown, and sowing also starts the timer by which
        // it grows.
        EXPECT_EQ(place("farming:seed_wheat 5", face(SOIL, side)).count, sown ? 4 : 5);
        EXPECT_EQ(name(SOIL.above()), sown ? "farming:seed_wheat" : "air");
        EXPECT_EQ(engine.map.timer_left(SOIL.above()).has_value(), sown);
    }
}

TEST_F(FarmingTest, CropsWaitForWaterAndLight) {
    const Pos plant = SOIL.above();
    struct Case {
        const char* what;
        const char* ground;
        const char* before;
        double time;
        const char* after;
        bool goes_on;  // whether its timer runs
    };
    // Time 0 is midnight and 0.5 is noon. A seed needs fitting ground but neither water nor light,
    // while a growing plant needs both. If either is lacking, its timer goes on so that it tries
    // again later. A seed on unfit ground and a ripe plant get no new timer.
    for (const auto& [what, ground, before, time, after, goes_on] : std::vector<Case>{
             {"a seed sprouts in the dark", "farming:soil", "farming:seed_wheat", 0, "farming:wheat_1", true},
             {"but not in sand", "farming:desert_sand_soil_wet", "farming:seed_wheat", 0.5, "farming:seed_wheat",
              false},
             {"where cotton does", "farming:desert_sand_soil", "farming:seed_cotton", 0.5, "farming:cotton_1", true},
             {"a dry field", "farming:soil", "farming:wheat_1", 0.5, "farming:wheat_1", true},
             {"a wet one", "farming:soil_wet", "farming:wheat_1", 0.5, "farming:wheat_2", true},
             {"night", "farming:soil_wet", "farming:wheat_1", 0, "farming:wheat_1", true},
             {"the last step", "farming:soil_wet", "farming:wheat_7", 0.5, "farming:wheat_8", false},
             {"ripe", "farming:soil_wet", "farming:wheat_8", 0.5, "farming:wheat_8", false},
         }) {
        SCOPED_TRACE(what);
        engine.clock.set_time_of_day(time);
        set(SOIL, ground);
        set(plant, before, 1);
        farming.grow_plant(plant);
        EXPECT_EQ(name(plant), after);
        EXPECT_EQ(engine.map.timer_left(plant).has_value(), goes_on);
    }
    // This is still the ripe wheat of the last case, set with param2 1. The seed below, set with 1
    // as well, gets the place_param2 of wheat when it sprouts.
    EXPECT_EQ(param2(plant), 1) << "a ripe plant stays as it was";
    set(plant, "farming:seed_wheat", 1);
    farming.grow_plant(plant);
    EXPECT_EQ(param2(plant), 3) << "the look of wheat";
    EXPECT_EQ(engine.map.def(plant).description, "Wheat") << "for who looks at it";
}

TEST_F(FarmingTest, FieldsGetWetAndDryOutStepByStep) {
    struct Case {
        const char* soil;
        const char* above;
        std::optional<Pos> water;
        const char* becomes;
    };
    // Water still counts at 3 nodes along all three axes, but not at 4. Without it, a field goes
    // back one stage per call, from wet to dry to untilled, and a seed or plant on it prevents the
    // last stage. Stone on top undoes even a wet field at once, while a torch does not.
    for (const auto& [soil, above, water, becomes] : std::vector<Case>{
             {"farming:soil", "air", Pos{3, -3, 3}, "farming:soil_wet"},
             {"farming:soil_wet", "air", Pos{3, -3, 3}, "farming:soil_wet"},
             {"farming:soil_wet", "air", Pos{4, 0, 0}, "farming:soil"},
             {"farming:soil", "air", {}, "default:dirt"},
             {"farming:desert_sand_soil", "air", {}, "default:desert_sand"},
             {"farming:soil", "farming:seed_wheat", {}, "farming:soil"},
             {"farming:soil", "farming:wheat_3", {}, "farming:soil"},
             {"farming:soil_wet", "default:stone", Pos{1, 0, 0}, "default:dirt"},
             {"farming:soil_wet", "default:torch", Pos{1, 0, 0}, "farming:soil_wet"},
         }) {
        SCOPED_TRACE(std::string(soil) + " below " + above);
        set(SOIL, soil);
        set(SOIL.above(), above);
        if (water) set(SOIL + *water, "default:water_source");
        EXPECT_EQ(act("Farming soil", SOIL), becomes);
        // The water is replaced so that it can't wet the field of the next case.
        if (water) set(SOIL + *water, "default:stone");
    }
}

TEST_F(FarmingTest, TheRiperThePlantTheMoreItYields) {
    const auto yield = [&](const std::string& plant) {
        std::map<std::string, int> items;
        for (int i = 0; i < 2000; ++i)
            for (const ItemStack& stack : engine.building.drops(id(plant))) items[stack.name] += stack.count;
        return items;
    };
    // The margins leave room for chance. A young plant gives 2000 * 3 / 16 = 375 wheat on average,
    // a ripe one 1.5 wheat and 1.5 seeds each time.
    EXPECT_NEAR(yield("farming:wheat_1")["farming:wheat"], 2000 * (1.0 / 8 + 1.0 / 16), 100);
    auto ripe = yield("farming:wheat_8");
    EXPECT_NEAR(ripe["farming:wheat"], 3000, 150);
    EXPECT_NEAR(ripe["farming:seed_wheat"], 3000, 150);
    // One grass in five gives a seed, 2000 / 5 = 400. The others give grass instead, and nothing
    // gives both, so the sum is exact.
    auto grass = yield("default:grass_4");
    EXPECT_NEAR(grass["farming:seed_wheat"], 400, 80);
    EXPECT_EQ(grass["farming:seed_wheat"] + grass["default:grass_1"], 2000);
}

TEST_F(FarmingTest, PlantsWithoutTimersGetOne) {
    const Pos plant = SOIL.above();
    set(plant, "farming:cotton_3");
    // Runs the load action by hand, picked out by its name, on a plant that was set without a
    // timer.
    for (const LoadAction& action : engine.actions.at_load())
        if (action.name == "farming:start_nodetimer_cotton") action.action(plant, engine.map.get(plant));
    ASSERT_TRUE(engine.map.timer_left(plant));
    EXPECT_GE(*engine.map.timer_left(plant), 40);
}

}  // namespace
}  // namespace hearthvale
