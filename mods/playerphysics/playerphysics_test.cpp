/*
 * Checks how factors combine, how they are removed and what is left of them after the player has
 * gone and come back. The factors and their products are exact in binary, so they can be compared
 * without a tolerance.
 */
#include "mods/playerphysics/playerphysics.h"

#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct PlayerPhysicsTest : GameTest {
    PlayerPhysics physics{engine};
    PlayerPhysicsTest() { start(); }
};

TEST_F(PlayerPhysicsTest, FactorsMultiply) {
    physics.add_physics_factor(*alice, "speed", "bow", 0.25);
    physics.add_physics_factor(*alice, "speed", "mud", 3);
    // The same name replaces the 3 instead of multiplying with it: 0.25 * 0.5 = 0.125.
    physics.add_physics_factor(*alice, "speed", "mud", 0.5);
    physics.add_physics_factor(*alice, "jump", "mud", 0);
    EXPECT_EQ(alice->physics.speed, 0.125);
    EXPECT_EQ(alice->physics.jump, 0);

    physics.remove_physics_factor(*alice, "speed", "bow");
    EXPECT_EQ(alice->physics.speed, 0.5);
    EXPECT_EQ(physics.get_physics_factor(*alice, "speed", "mud"), 0.5);
    EXPECT_EQ(physics.get_physics_factor(*alice, "speed", "bow"), std::nullopt);

    alice->physics.gravity = 2;  // as another package would
    // No gravity factor is stored, so the removal must leave the foreign value alone.
    physics.remove_physics_factor(*alice, "gravity", "mud");
    EXPECT_EQ(alice->physics.gravity, 2);
}

TEST_F(PlayerPhysicsTest, FactorsOutlastLeaving) {
    physics.add_physics_factor(*alice, "speed", "mud", 0.5);
    engine.players.leave(*alice);
    alice = join("alice");
    EXPECT_EQ(alice->physics.speed, 1);
    // The stored 0.5 counts again from here on: 0.5 * 0.5 = 0.25.
    physics.add_physics_factor(*alice, "speed", "bow", 0.5);
    EXPECT_EQ(alice->physics.speed, 0.25);

    // Covers text that doesn't parse and a number in the place where the factors of an attribute
    // belong.
    for (const char* broken : {"", "return {", "return {speed = 7}"}) {
        alice->set_meta("playerphysics:physics", broken);
        physics.add_physics_factor(*alice, "speed", "mud", 0.5);
        EXPECT_EQ(alice->physics.speed, 0.5) << broken;
    }
}

}  // namespace
}  // namespace hearthvale
