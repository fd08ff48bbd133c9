/*
 * Checks the shape and direction of panes in a running game, first for fixed sets of neighbours
 * and then while nodes beside a pane come and go.
 */
#include "mods/game_test.h"

#include "mods/default/default.h"
#include "mods/doors/doors.h"
#include "mods/xpanes/xpanes.h"

namespace hearthvale {
namespace {

// Each member is built from those above it, so their order matters. The game starts only after all
// of them have registered their content.
struct XpanesTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Doors doors{engine, default_};
    Xpanes xpanes{engine, doors};

    XpanesTest() { start(); }
};

TEST_F(XpanesTest, ReachesOutToItsNeighbours) {
    constexpr Pos PANE{3, 9, 3}, NORTH{0, 0, 1}, EAST{1, 0, 0}, SOUTH{0, 0, -1}, WEST{-1, 0, 0};
    struct Case {
        std::vector<Pos> sides;
        const char* name;
        int param2;
    };
    const Case cases[] = {
        {{}, "xpanes:pane_flat", 2},  // keeps the direction in which it was placed
        {{NORTH}, "xpanes:pane_flat", 1},
        {{EAST}, "xpanes:pane_flat", 2},
        {{EAST, WEST}, "xpanes:pane_flat", 0},
        {{NORTH, SOUTH}, "xpanes:pane_flat", 3},
        {{NORTH, EAST}, "xpanes:pane", 0},
        {{NORTH, EAST, SOUTH}, "xpanes:pane", 0},
        {{NORTH, EAST, SOUTH, WEST}, "xpanes:pane", 0},
    };
    // A pane without neighbours takes its direction from the player, so she has to look south to
    // get the 2 of the first case.
    alice->rotation.y = dir_to_yaw(Vec(SOUTH));
    for (const char* neighbour : {"default:stone", "xpanes:bar_flat"})
        for (const Case& c : cases) {
            // Clears what the previous case left, or its neighbours would be counted again.
            for (const Pos side : {NORTH, EAST, SOUTH, WEST}) engine.map.remove(PANE + side);
            for (const Pos side : c.sides) set(PANE + side, neighbour);
            place("xpanes:pane_flat", face(PANE.below()));
            EXPECT_EQ(engine.map.get(PANE), Node(id(c.name), c.param2)) << neighbour << " " << c.sides.size();
            engine.map.remove(PANE);
        }
}

TEST_F(XpanesTest, FollowsWhatIsPlacedAndDugBesideIt) {
    place("xpanes:pane_flat", face({3, 8, 3}));
    place("xpanes:pane_flat", face({3, 8, 4}));
    place("xpanes:pane_flat", face({4, 8, 3}));
    // It has neighbours to the north and east, which form a corner. Digging the eastern one leaves
    // only the north, hence direction 1.
    EXPECT_EQ(name({3, 9, 3}), "xpanes:pane");
    EXPECT_TRUE(engine.building.dig({4, 9, 3}, *alice));
    EXPECT_EQ(engine.map.get({3, 9, 3}), Node(id("xpanes:pane_flat"), 1));
    // The door takes the same eastern place, but panes don't join it, so no corner comes back.
    place("doors:door_wood", face({4, 8, 3}));
    EXPECT_EQ(name({3, 9, 3}), "xpanes:pane_flat");
}

}  // namespace
}  // namespace hearthvale
