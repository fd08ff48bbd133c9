/*
 * Runs the fire mod in a small test game and checks what becomes of the nodes, the tool, the log
 * and the sounds. Most tests place nodes around one spot, then use the tool, call an action by its
 * label or let time pass. The settings are tested apart from the rest, since each combination
 * needs a game of its own.
 */
#include "mods/fire/fire.h"

#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

// Where the tests put their fuel. The expected log text spells out the same coordinates, so the
// two must change together.
constexpr Pos WOOD{10, 9, 10};
constexpr const char* FLINT = "fire:flint_and_steel";

// Members are built in the order in which they stand here, before start() runs in the
// constructor's body. Default has to come before Fire, which overrides the coal block.
struct FireTest : GameTest {
    explicit FireTest(const Choices& settings = {}) : GameTest(settings) { start(); }
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Fire fire{engine};

    int flames() { return static_cast<int>(engine.map.find_in(Box::around(WOOD, 5), {"group:fire"}).size()); }
};

TEST_F(FireTest, FlintLightsWhatBurns) {
    struct Case {
        const char* what;
        const char* node;
        std::optional<Pos> is_protected;
        Pos flame;
        const char* lit;
        int wear;
    };
    // The flint always strikes the side towards +x, so wood gets its flame beside it. Coal puts
    // its flame on top whichever side is struck.
    const Pos above = WOOD.above(), beside = WOOD + Pos{1, 0, 0};
    for (const auto& [what, node, refused, flame, lit, wear] : std::vector<Case>{
             {"wood", "default:wood", {}, beside, "fire:basic_flame", 1000},
             {"stone", "default:stone", {}, beside, "air", 1000},
             {"somebody's wood", "default:wood", WOOD, beside, "air", 0},
             {"wood beside somebody's land", "default:wood", beside, beside, "air", 0},
             {"coal", "default:coalblock", {}, above, "fire:permanent_flame", 1000},
             {"coal below somebody's land", "default:coalblock", above, above, "air", 1000},
         }) {
        SCOPED_TRACE(what);
        // The new rule ignores the former one. An empty `refused` equals no position, so in such
        // rows nothing is protected.
        engine.rules.is_protected.replace(
            [&](auto) { return [&](Pos pos, const std::string&) { return pos == refused; }; });
        set(WOOD, node);
        set(flame, "air");
        // Leaves a known last line in the log, which must still be the last one if nothing is lit.
        engine.log.info(what);
        // The tool wears even on stone, where nothing catches fire. It is spared only when light()
        // returns false, which it doesn't for coal whose upper place is protected, as on_ignite
        // merely reports that nothing burns.
        EXPECT_EQ(use(FLINT, face(WOOD, {1, 0, 0})).wear, wear);
        EXPECT_EQ(name(flame), lit);
        EXPECT_EQ(engine.log.lines().back().text,
                  name(flame) == "air" ? what : "alice ignites " + std::string(node) + " at (10,9,10)");
    }
    set(WOOD, "default:coalblock");
    set(above, "fire:permanent_flame");
    set(WOOD, "air");
    EXPECT_EQ(name(above), "air") << "it goes with its coal";
    EXPECT_EQ(use(FLINT, {}).wear, 1000) << "at nothing";
}

TEST_F(FireTest, FlamesLastAsLongAsTheirFuel) {
    const Pos flame = WOOD.above();
    // Calls the timer's function directly instead of waiting. Its result says whether the flame
    // goes on.
    const auto burns_on = [&] { return engine.map.def(flame).on_timer(flame, 30); };
    set(WOOD, "default:wood");
    set(flame, "fire:basic_flame");
    // A new flame draws a time between 30 and 60. A missing timer counts as 0 and fails.
    EXPECT_GE(engine.map.timer_left(flame).value_or(0), 30);
    EXPECT_TRUE(burns_on());
    set(WOOD, "default:stone");
    EXPECT_FALSE(burns_on());
    EXPECT_EQ(name(flame), "air");
}

TEST_F(FireTest, FireSpreadsAndConsumes) {
    set(WOOD, "default:wood");
    // The labels must match those in Fire::register_spreading.
    act("Ignite flame", WOOD);
    // Stops the test here if there is no flame, since front() below needs one.
    ASSERT_EQ(flames(), 1);
    const Pos flame = engine.map.find_in(Box::around(WOOD, 1), {"fire:basic_flame"}).front();
    act("Remove flammable nodes", flame);
    EXPECT_EQ(name(WOOD), "air");
}

// Both liquids wash the flame away, but only one that isn't an igniter itself makes it hiss.
TEST_F(FireTest, WaterPutsFlamesOutAloud) {
    for (const auto& [liquid, is_heard] :
         std::map<std::string, bool>{{"default:water_source", true}, {"default:lava_source", false}}) {
        set(WOOD, "fire:permanent_flame");
        set(WOOD + Pos{0, 1, 0}, liquid);
        wait(4);
        EXPECT_NE(name(WOOD), "fire:permanent_flame") << liquid;
        EXPECT_EQ(heard("fire_extinguish_flame"), is_heard) << liquid;
        set(WOOD.above(), "air");
        // Gives the liquid time to drain, and then empties the feed, so that the next round starts
        // without leftovers.
        wait(20, 1);
        engine.feed.take();
    }
}

TEST_F(FireTest, AllFlamesNearAPlayerCrackleAsOne) {
    // The feed is emptied first, so that only the events of this one update are returned.
    const auto sounds = [&] {
        engine.feed.take();
        fire.update_player_sound(*alice);
        return engine.feed.take();
    };
    EXPECT_TRUE(sounds().empty());
    set({1, 9, 0}, "fire:permanent_flame");
    set({5, 11, 4}, "fire:permanent_flame");
    const auto first = sounds();
    ASSERT_EQ(first.size(), 1U);
    const auto& sound = std::get<SoundEvent>(first[0]);
    // The middle between (1,9,0) and (5,11,4). Two flames give a gain of 0.06 * (1 + 2 * 0.125).
    EXPECT_EQ(sound.place.at, Vec(3, 10, 2));
    EXPECT_DOUBLE_EQ(sound.sound.gain, 0.06 * 1.25);
    EXPECT_TRUE(sound.place.loop);
    EXPECT_TRUE(sounds().empty()) << "it goes on";
    set({2, 9, 2}, "fire:permanent_flame");
    // The third flame lies within the box of the first two, so the middle stays and only the gain
    // changes. That alone must replace the sound.
    const auto louder = sounds();
    ASSERT_EQ(louder.size(), 2U);
    EXPECT_TRUE(std::holds_alternative<StopEvent>(louder[0])) << "the former one";
    EXPECT_DOUBLE_EQ(std::get<SoundEvent>(louder[1]).sound.gain, 0.06 * 1.375);
    engine.players.leave(*alice);
    EXPECT_TRUE(std::holds_alternative<StopEvent>(engine.feed.take().at(0)));
}

// A game that a test can build by hand with its own settings. TestBody is defined only because the
// class would otherwise be abstract.
struct FireSettingsTest : FireTest {
    using FireTest::FireTest;
    void TestBody() override {}
    bool spreads() {
        const auto& actions = engine.actions.periodic();
        const bool ignites = std::any_of(actions.begin(), actions.end(),
                                         [](const PeriodicAction& action) { return action.label == "Ignite flame"; });
        // GoogleTest doesn't call this for an object that it hasn't made itself. The answer is
        // worked out before, while the game still stands.
        TearDown();
        return ignites;
    }
};

// Covers the default, each setting alone and both together, where "enable_fire" must win.
TEST(FireSettings, FireSpreadsOnlyWhereItMay) {
    struct Case {
        const char* enable;
        const char* disable;
        bool spreads;
    };
    for (const auto& [enable, disable, spreads] :
         std::vector<Case>{{"", "", true}, {"false", "", false}, {"true", "true", true}, {"", "true", false}}) {
        Choices settings;
        if (*enable) settings["enable_fire"] = enable;
        if (*disable) settings["disable_fire"] = disable;
        EXPECT_EQ(FireSettingsTest(settings).spreads(), spreads) << enable << "/" << disable;
    }
}

}  // namespace
}  // namespace hearthvale
