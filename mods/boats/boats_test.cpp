/*
 * Rows, floats and cruises a boat on a small lake, driven by the clicks, punches and keys of
 * players. The fixture registers a water node, starts the game and fills the lake; the tests then
 * set controls, let time pass with `wait` and look at the boat again. `boat` searches the objects
 * afresh at each call, so it also tells whether the boat is gone.
 */
#include "mods/boats/boats.h"

#include "mods/game_test.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

// The first z without water. Nodes reach 0.5 to each side of their middle, so the shore begins at
// 11.5, and a boat whose box reaches 0.5 ahead stops at 11.
constexpr int SHORE = 12;

struct BoatsTest : GameTest {
    PlayerApi player_api{engine};
    Boats boats{engine, player_api};

    BoatsTest() {
        ItemDef water;
        water.drawtype = DrawType::liquid;
        water.liquidtype = LiquidType::source;
        water.walkable = false;
        water.groups = {{"water", 3}};
        engine.content.register_node("test:water", water);
        start();
        fill("test:water");
    }
    void fill(const std::string& node) {
        for (Pos p{-3, 7, -8}; p.x <= 3; ++p.x)
            for (p.z = -8; p.z < SHORE; ++p.z)
                for (p.y = 7; p.y <= 8; ++p.y) set(p, node);
    }
    Object* boat() {
        for (Object* object : engine.objects.all())
            if (object->type() == Boat::NAME) return object;
        return nullptr;
    }
};

TEST_F(BoatsTest, CrossesTheLakeAndComesBackIntoTheBag) {
    EXPECT_EQ(place("boats:boat", face({9, 8, 0})).count, 1) << "not on land";
    EXPECT_TRUE(place("boats:boat", face({0, 8, -6})).empty());
    ASSERT_TRUE(boat());
    engine.player_actions.click(*alice, *boat());
    EXPECT_EQ(player_api.get_animation(*alice).animation, "sit");
    boat()->rotation.y = 0;
    Player* bob = join("bob");
    // While the boat has a driver, neither a punch nor a click by another player changes anything.
    engine.player_actions.punch(*bob, Pointed::at_object(boat()->id()));
    engine.player_actions.click(*bob, *boat());
    EXPECT_EQ(player_api.rider(*boat()), alice);

    alice->controls.up = true;
    wait(1);
    // One second of thrust gives 2, less a little drag.
    EXPECT_NEAR(boat()->velocity.z, 2, 0.2);
    EXPECT_EQ(alice->position(), boat()->position());
    wait(8);
    EXPECT_NEAR(boat()->position().z, SHORE - 1, 0.01) << "the shore stops it";
    EXPECT_EQ(boat()->position().y, 8.5);

    engine.players.leave(*alice);
    wait(1);
    ASSERT_TRUE(boat());
    EXPECT_EQ(player_api.rider(*boat()), nullptr);
    engine.player_actions.punch(*bob, Pointed::at_object(boat()->id()));
    EXPECT_FALSE(boat());
    EXPECT_TRUE(bob->items().contains("main", "boats:boat"));
}

TEST_F(BoatsTest, FloatsWhereTheWaterIs) {
    engine.objects.add(Boat::NAME, {0, 7, 5});
    wait(3);
    EXPECT_EQ(boat()->position().y, 8.5) << "from below it comes up";
    fill("air");
    wait(3);
    // The ground ends at 6.5, and the boat's box reaches 0.35 below its middle.
    EXPECT_NEAR(boat()->position().y, 6.85, 0.01) << "it lies on the ground";
    EXPECT_EQ(boat()->velocity, Vec());
}

TEST_F(BoatsTest, CruisesUntilItsDriverGoesAstern) {
    place("boats:boat", face({0, 8, -6}));
    engine.player_actions.click(*alice, *boat());
    boat()->rotation.y = 0;
    // Both keys together switch cruising on, so the boat speeds up after they are let go.
    alice->controls = {.up = true, .down = true};
    wait(0.1);
    alice->controls = {};
    wait(1);
    EXPECT_GT(boat()->velocity.z, 1.5);
    alice->controls = {.down = true};
    wait(2);
    EXPECT_LT(boat()->velocity.z, 0);
    const double yaw = boat()->yaw();
    alice->controls = {.left = true};
    wait(0.5);
    EXPECT_LT(boat()->yaw(), yaw) << "astern it steers the other way round";
}

}  // namespace
}  // namespace hearthvale
