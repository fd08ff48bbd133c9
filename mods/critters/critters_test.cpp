/*
 * Checks what the animals add to the general mob code: where bats sleep, how pets take orders,
 * whom beasts of prey hunt, how small the outlines of little ones are and what a capybara does
 * with an apple. The fixture takes the world of the mob tests and passes it a factory that creates
 * the animals there. The tests then add an animal, drive it by a click or by a direct call of its
 * hook, and read its fields or properties.
 */
#include "mods/critters/critters.h"

#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

struct CrittersTest : MobsTest {
    CrittersTest()
        : MobsTest({}, [](MobsTest& test) { return std::make_shared<Critters>(test.mobs.engine, test.mobs); }) {
        engine.privileges.revoke("alice", "protection_bypass");
    }
};

TEST_F(CrittersTest, BatsSleepUnderCeilingsByDay) {
    struct Row {
        double time;
        const char *above, *below, *state;
    };
    // By day, a bat under a ceiling with room below sleeps. The times enclose the limits: 0.2 is
    // still night and 0.25 is day, 0.74 is day and 0.75 is night again. The last two rows lack the
    // ceiling or the room, so the state stays "stand".
    const Row rows[] = {
        {0.25, "default:glass", "air", "sleep"},
        {0.74, "default:stone", "air", "sleep"},
        {0.75, "default:stone", "air", "walk"},
        {0.2, "default:stone", "air", "walk"},
        {0.5, "air", "air", "stand"},
        {0.5, "default:stone", "default:stone", "stand"},
    };
    for (const Row& row : rows) {
        set({3, 13, 0}, row.above);
        set({3, 11, 0}, row.below);
        engine.clock.set_time_of_day(row.time);
        // A node reaches half a unit to each side of its position, so a height of 11.9 lies in the
        // node at 12, between the two that were just set.
        Creature& bat = add("bat:bat", {3, 11.9, 0});
        bat.def.do_custom(bat, 0.6, {});
        EXPECT_EQ(bat.state, row.state) << row.time << " " << row.above << " " << row.below;
        if (bat.state == "sleep") {
            // The push shows that a sleeping bat holds still: its velocity must be back at zero
            // after the wait.
            bat.velocity = {1, 0, 0};
            wait(0.2);
            EXPECT_EQ(bat.animation.first, 20);
            EXPECT_EQ(bat.velocity, Vec{});
        }
        bat.remove();
    }
}

TEST_F(CrittersTest, OwnersTellThemToStayAndToComeAlong) {
    // The second text is the order after the owner's second click, which ends "stand": a dog then
    // follows, while a crow is left without an order.
    const std::pair<const char*, const char*> rows[] = {{"dog:dog", "follow"}, {"crow:crow", ""}};
    for (const auto& [type, order] : rows) {
        Creature& mob = add(type, {3, FLOOR + 0.5, 0});
        click("default:stone", mob);
        EXPECT_NE(mob.order, "stand") << "it is wild";
        mob.tamed = true;
        mob.owner = "alice";
        click("default:stone", mob);
        EXPECT_EQ(mob.order, "stand");
        click("default:stone", mob);
        EXPECT_EQ(mob.order, order);
        mob.remove();
    }
}

TEST_F(CrittersTest, BeastsOfPreyLeavePeopleAlone) {
    const Creature& villager = MobsTest::add("test:villager", {.traits = quiet(MobKind::npc)}, {3, FEET, 3});
    const Creature& sheep = MobsTest::add("test:sheep", {.traits = quiet()}, {3, FEET, -3});
    for (const char* type : {"bear:bear", "crocodile:crocodile"}) {
        const Creature& beast = add(type, {6, FEET, 0});
        // Villager and sheep are equally far from the beast, 3 along x and 3 along z, so distance
        // can't explain the different answers.
        EXPECT_FALSE(beast.is_target(villager)) << type;
        EXPECT_TRUE(beast.is_target(sheep) && beast.is_target(*alice)) << type;
    }
}

TEST_F(CrittersTest, SmallAnimalsArePointedAtWhereTheyAreSeen) {
    for (const char* type : {"bat:bat", "birdie:birdie", "crab:crab", "crow:crow", "frog:frog"}) {
        const Cuboid outline = add(type, {3, FLOOR + 1, 0}).properties().selectionbox.value();
        EXPECT_LT(outline.max.y - outline.min.y, 0.5) << type;
    }
}

TEST_F(CrittersTest, WildDogsAndDucksGetLostLikeOtherAnimals) {
    for (const char* type : {"dog:dog", "duck:duck"}) EXPECT_TRUE(add(type, {3, FLOOR + 1, 0}).gets_lost()) << type;
}

TEST_F(CrittersTest, CapybarasBalanceApples) {
    Creature& mob = add("capybara:capybara", {3, FLOOR + 0.5, 0});
    // One of the two apples is used up, and it shows in the texture until the next click.
    EXPECT_EQ(click("default:apple 2", mob).count, 1);
    EXPECT_EQ(mob.properties().textures, TextureSet{"capybara_apple.png"});
    click("", mob);
    EXPECT_EQ(mob.properties().textures, TextureSet{"capybara.png"});
}

}  // namespace
}  // namespace hearthvale
