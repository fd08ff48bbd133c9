/*
 * Checks hunger in a running game: eating, poison, healing, starving, exhaustion, sprinting, and
 * worlds without damage. The fixture registers test foods and starts the game; tests then set
 * alice's levels directly, act or let time pass, and compare her health, saturation and bar. Waits
 * such as 4.1 seconds end a little after a tick is due, so that it surely falls inside. Derived
 * fixtures pass other settings to the constructor, since `StaminaSettings` is filled while it is
 * built.
 */
#include "mods/stamina/stamina.h"

#include <cmath>

#include "engine/objects/dropped_item.h"
#include "mods/game_test.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

// The members are built before the constructor's body runs, so `Stamina` is in place when the
// foods are made and the game starts. `player_api` must come before `stamina`, which keeps a
// reference to it.
struct StaminaTest : GameTest {
    explicit StaminaTest(const Choices& settings = {}) : GameTest(settings) {
        for (const auto& [name, points] : std::map<std::string, int>{{"bread", 5}, {"water", 0}, {"rot", -2}}) {
            ItemDef food;
            food.on_use = engine.rules.eating(points);
            engine.content.register_craftitem("test:" + name, food);
        }
        ItemDef soup;
        soup.on_use = engine.rules.eating(3, "test:bowl");
        engine.content.register_craftitem("test:soup", soup);
        start();
    }
    ItemStack eat(const ItemStack& food) { return use(food, {}); }
    double level() const { return stamina.get_saturation(*alice).value(); }
    // Takes the entry with the highest key, which is the stamina bar in these tests.
    HudElement bar() const { return alice->huds().rbegin()->second; }

    PlayerApi player_api{engine};
    Stamina stamina{engine, player_api};
};

TEST_F(StaminaTest, FoodFillsAndRestsButDoesntHeal) {
    struct Case {
        const char* food;
        double before;
        double after;
        int left;  // items that are left of two
        double exhaustion;
    };
    // Bread gives 5: 3 becomes 8, and 19 stops at 20. At 20 it isn't eaten, so both items and the
    // exhaustion of 50 remain. Water (0) and rot (-2) are used up even at 20, but change neither
    // saturation nor exhaustion.
    for (const auto& [food, before, after, left, exhaustion] : std::vector<Case>{{"test:bread", 3, 8, 1, 0},
                                                                                 {"test:bread", 19, 20, 1, 0},
                                                                                 {"test:bread", 20, 20, 2, 50},
                                                                                 {"test:water", 20, 20, 1, 50},
                                                                                 {"test:rot", 20, 20, 1, 50}}) {
        SCOPED_TRACE(std::string(food) + " at " + std::to_string(before));
        alice->set_hp(10);
        stamina.set_saturation(*alice, before);
        stamina.set_exhaustion(*alice, 50);
        EXPECT_EQ(eat({food, 2}).count, left);
        EXPECT_EQ(level(), after);
        EXPECT_EQ(bar().number, after);
        EXPECT_EQ(stamina.get_exhaustion(*alice), exhaustion);
        // Not an exact value, because rot takes health at once.
        EXPECT_LE(alice->hp(), 10);
    }
}

TEST_F(StaminaTest, TheBowlStaysWithWhoEats) {
    stamina.set_saturation(*alice, 5);
    EXPECT_EQ(eat("test:soup"), "test:bowl") << "into the first free slot, which is the hand's";
    // No slot is free for the bowl now, so it must land on the ground.
    for (int slot = 1; slot <= Player::MAIN_SLOTS; ++slot) alice->inventory()->set("main", slot, "test:other 99");
    EXPECT_EQ(eat("test:soup 2"), "test:soup");
    EXPECT_TRUE(lies("test:bowl"));
}

TEST_F(StaminaTest, OthersMayAnswerForFood) {
    engine.rules.on_eat.add(
        [](int, const ItemStack&, const ItemStack&, Actor, const Pointed&) -> ItemStack { return "test:bowl"; });
    stamina.set_saturation(*alice, 5);
    EXPECT_EQ(eat("test:bread 2"), "test:bowl");
    EXPECT_EQ(level(), 5);
}

TEST_F(StaminaTest, PoisonHurtsForAWhileAndNeverKills) {
    eat("test:rot");
    EXPECT_EQ(alice->hp(), 19);
    EXPECT_EQ(bar().text, "stamina_hud_poison.png");
    // Rot worth -2 poisons for 2 intervals of 2 seconds: health falls at 0, 2 and 4 seconds, from
    // 20 to 17. The tick at 6 seconds only ends the poison.
    wait(4.1);
    EXPECT_EQ(alice->hp(), 17);
    EXPECT_TRUE(stamina.is_poisoned(*alice));
    wait(2);
    EXPECT_FALSE(stamina.is_poisoned(*alice));
    EXPECT_EQ(alice->hp(), 17) << "nobody heals meanwhile";
    EXPECT_EQ(bar().text, "stamina_hud_fg.png");

    alice->set_hp(2);
    // Without the floor of one point, 9 intervals would cost ten. The poison would end after 1
    // second, so it is still running when she leaves below.
    stamina.poison(*alice, 9, 0.1);
    wait(0.8);
    EXPECT_EQ(alice->hp(), 1);

    engine.players.leave(*alice);
    alice = join("alice");
    EXPECT_FALSE(stamina.is_poisoned(*alice)) << "it doesn't outlast leaving";
}

TEST_F(StaminaTest, HealthFollowsSaturation) {
    struct Case {
        double before;
        int hp;
        double after;
    };
    // The wait holds one health tick. At 20 and 5 she heals a point and pays a point of
    // saturation; at 4 and 3 nothing happens; at 2 she starves, which leaves saturation alone.
    for (const auto& [before, hp, after] :
         std::vector<Case>{{20, 11, 19}, {5, 11, 4}, {4, 10, 4}, {3, 10, 3}, {2, 9, 2}}) {
        SCOPED_TRACE(before);
        alice->set_hp(10);
        stamina.set_saturation(*alice, before);
        wait(4.1);
        EXPECT_EQ(alice->hp(), hp);
        EXPECT_EQ(level(), after);
    }
    // Saturation is still 2 from the last case, so she goes on starving.
    alice->set_hp(1);
    wait(4.1);
    EXPECT_EQ(alice->hp(), 0) << "hunger kills";
    engine.players.respawn(*alice);
    EXPECT_EQ(level(), 20);
}

TEST_F(StaminaTest, EffortCostsOnePointAtATime) {
    stamina.set_exhaustion(*alice, 159);
    // 159 + 3 = 162 reaches 160, so one point is paid and 2 remain.
    engine.building.on_node_dug({3, 9, 3}, {}, *alice);
    EXPECT_EQ(stamina.get_exhaustion(*alice), 2);
    EXPECT_EQ(level(), 19);
    stamina.exhaust_player(*alice, 1000, "test");
    EXPECT_EQ(stamina.get_exhaustion(*alice), 842);
    EXPECT_EQ(level(), 18);

    Player* bob = join("bob");
    stamina.set_exhaustion(*alice, 0);
    alice->punch({.puncher = *bob});
    EXPECT_EQ(stamina.get_exhaustion(*bob), 40);
    EXPECT_EQ(stamina.get_exhaustion(*alice), 0);

    stamina.register_on_exhaust_player([](Actor, double, const std::string& cause) { return cause == "test"; });
    EXPECT_TRUE(stamina.exhaust_player(*alice, 1000, "test"));
    EXPECT_EQ(stamina.get_exhaustion(*alice), 0);
    engine.rules.is_creative.replace([](auto) { return [](const std::string&) { return true; }; });
    engine.building.on_node_dug({3, 9, 3}, {}, *alice);
    EXPECT_EQ(stamina.get_exhaustion(*alice), 0) << "nothing tires who is creative";
}

TEST_F(StaminaTest, OnlookersDontStarveFurther) {
    stamina.set_saturation(*alice, 4);
    engine.privileges.revoke("alice", "interact");
    // True although 4 stays: the result doesn't tell whether the level moved. As 4 is below 5, the
    // missing privilege holds it.
    EXPECT_TRUE(stamina.change_saturation(*alice, -1));
    EXPECT_EQ(level(), 4);
    engine.privileges.grant("alice", "interact");
    stamina.change_saturation(*alice, -1);
    EXPECT_EQ(level(), 3);
}

TEST_F(StaminaTest, TheSpecialKeySprintsOnAFullStomach) {
    alice->controls = {.up = true, .aux = true};
    // Two looks at her movement, after 0.5 and 1 second, fall into this wait.
    wait(1.3);
    EXPECT_DOUBLE_EQ(alice->physics.speed, 1.8);
    EXPECT_DOUBLE_EQ(alice->physics.jump, 1.1);
    EXPECT_EQ(stamina.get_exhaustion(*alice), 2 * (28 + 1.5));

    stamina.set_saturation(*alice, 6);
    // Sprinting needs more than 6, so exactly 6 isn't enough.
    wait(0.7);
    EXPECT_EQ(alice->physics.speed, 1);

    // A bed holds her: she gets exhausted as before, but her speed doesn't change.
    player_api.player_attached["alice"] = true;
    stamina.set_saturation(*alice, 20);
    // `set_sprinting` would overwrite these zeros, so their staying shows that the physics weren't
    // replaced.
    alice->physics = {.speed = 0, .jump = 0, .gravity = 0};
    wait(0.7);
    EXPECT_EQ(alice->physics.speed, 0);
    EXPECT_EQ(alice->physics.gravity, 0);
}

struct SettingsTest : StaminaTest {
    SettingsTest()
        : StaminaTest(Choices{{"stamina.sprint", "false"}, {"stamina.exhaust_dig", "7"}, {"stamina.tick", "often"}}) {}
};

TEST_F(SettingsTest, WrongNumbersGiveWayToTheUsualOnes) {
    EXPECT_FALSE(stamina.settings.sprint);
    EXPECT_EQ(stamina.settings.exhaust_dig, 7);
    EXPECT_EQ(stamina.settings.tick, 800);
    const auto& log = engine.log.lines();
    EXPECT_TRUE(std::any_of(log.begin(), log.end(), [](const Log::Line& line) {
        return line.text ==
               "Invalid value for setting stamina.tick: \"often\". Using default \"800\". It takes a number.";
    }));
}

struct PeacefulTest : StaminaTest {
    PeacefulTest() : StaminaTest(Choices{{"enable_damage", "false"}}) {}
};

TEST_F(PeacefulTest, WithoutDamageNobodyIsHungry) {
    alice->set_hp(10);
    eat("test:bread");
    EXPECT_EQ(alice->hp(), 15);
    EXPECT_TRUE(alice->huds().empty());
    EXPECT_EQ(stamina.get_saturation(*alice), std::nullopt);

    // Unlike the members of `StaminaSettings`, this setting works at once: alice gets a full level
    // and a bar without joining again.
    engine.settings.set("enable_damage", "true");
    EXPECT_EQ(level(), 20);
    EXPECT_EQ(bar().number, 20);
    eat("test:rot");
    engine.settings.set("enable_damage", "false");
    alice->set_hp(10);
    // Long enough for the poison ticks that were due at 2 and 4 seconds, and for a health tick.
    wait(5);
    EXPECT_EQ(alice->hp(), 10) << "neither poison nor hunger is left";
    EXPECT_TRUE(alice->huds().empty());
}

}  // namespace
}  // namespace hearthvale
