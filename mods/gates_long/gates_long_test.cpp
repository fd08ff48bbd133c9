/*
 * Checks that a click turns a gate and time closes it, both without changing its direction, and
 * that a row of closed gates stops a jumping player.
 */
#include "mods/gates_long/gates_long.h"

#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct GatesLongTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    GatesLong gates_long{engine, default_};
    GatesLongTest() { start(); }
};

TEST_F(GatesLongTest, OpensAtAClickAndClosesByItself) {
    const Pos gate{2, 9, 2};
    const std::string closed = "gates_long:fence_gate_closed_pine", open = "gates_long:gate_open_pine";
    set(gate, closed, 3);
    // The list ends with the open state, so that there is something left to close after the wait.
    for (const std::string& state : {open, closed, open}) {
        place("", face(gate));
        EXPECT_EQ(name(gate), state);
        EXPECT_EQ(param2(gate), 3);
    }
    EXPECT_EQ(engine.building.drops(id(open)), std::vector<ItemStack>{closed});
    wait(5.1);
    EXPECT_EQ(name(gate), closed);
    EXPECT_EQ(param2(gate), 3);
}

TEST_F(GatesLongTest, NobodyJumpsOverAClosedOne) {
    // Each gate blocks 1.7 nodes, which leaves gaps of only 0.3 between them.
    for (int x = -3; x <= 3; x += 2) set({x, 9, 2}, "gates_long:fence_gate_closed_wood");
    look(*alice, 0, 0);
    alice->controls = {.up = true, .jump = true};
    wait(5);
    EXPECT_LT(alice->position().z, 2);
}

}  // namespace
}  // namespace hearthvale
