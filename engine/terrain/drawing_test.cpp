/*
 * Checks how drawings are read: the order of layers and rows, chances, the directions that nodes
 * of buildings find, and the messages for mistakes. The drawings are written inline, and the
 * expected cells and line numbers were counted by hand from them. Adding or removing a line in a
 * drawing therefore shifts the expected values. The tests for buildings share a fixture with a
 * small registry and legend, while the others read without a legend.
 */
#include "engine/terrain/drawing.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace hearthvale {

TEST(Drawing, ShowsLayersFromAboveForSeveralPlans) {
    const auto plans = read_drawing(R"(
# A post with a lamp, or with snow on it.
P = post 7
plan lamp light
* = lamp 20%
plan winter
* = nothing

0   1?
..  .*   # far
P.  P.   # near
)",
                                    "posts.txt");
    // "lamp" and "light" are two names of one plan, and "winter" is the third.
    ASSERT_EQ(plans.size(), 3U);
    const Schematic& lamp = plans.at("light");
    EXPECT_EQ(lamp.size, (Pos{2, 2, 2}));
    // The "1?" halves the probability of its layer: 255 / 2 = 127.
    EXPECT_EQ(lamp.layer_probability, (std::vector<int>{255, 127}));
    // The near row is z = 0, so the post in its first column is at x = 0.
    EXPECT_EQ(lamp.names.at(lamp.at({0, 1, 0}).name), "post");
    EXPECT_EQ(lamp.at({0, 1, 0}).param2, 7);
    EXPECT_EQ(lamp.names.at(lamp.at({1, 1, 1}).name), "lamp");
    EXPECT_EQ(lamp.at({1, 1, 1}).probability, 51);
    EXPECT_EQ(plans.at("winter").at({1, 1, 1}).probability, 0);
}

// Has nodes of buildings whose direction matters, and a legend that says how they find it.
struct BuildingDrawing : testing::Test {
    // The order of these members matters: the registry is made with the log, and the legend refers
    // to the registry.
    Log log;
    Registry content{log};
    // The first word after "=" is the node and the second the way it turns, so "foot foot" is a
    // node named foot that looks for its head.
    const Legend legend{"D = door across\nc = chest wall\nl = lamp wall\nb = foot foot\nB = head head\n", "legend",
                        content};

    BuildingDrawing() {
        for (const char* name : {"wall", "door", "chest", "stair", "foot", "head", "lamp"}) {
            ItemDef def;
            // The lamp is the one node whose back is turned into a wall direction and not into a
            // facing.
            def.paramtype2 = name == std::string("lamp") ? ParamType2::wallmounted : ParamType2::facedir;
            content.register_node(name, def);
        }
    }
};

TEST_F(BuildingDrawing, NodesFindTheirDirection) {
    const DrawnPlan plan = read_drawing(R"(
plan house
W = wall
^>v< = stair ^>v<
A = stair > upturned

-1-0    1
WWWWWW  ^^^^^^
WcBbcW  >.l..<
D..l.W  >....<
WWDWWW  vvvvvv
)",
                                        "house.txt", &legend)
                               .at("house");
    EXPECT_EQ(plan.size, (Pos{6, 3, 4}));
    // "-1-0" and "1" make three layers, so y = 0 stands for height -1.
    EXPECT_EQ(plan.lowest, -1);
    EXPECT_EQ(plan.where({2, 2, 1}), "house.txt:10: at height 1, column 3");
    // The first chest touches walls at the far side and at the left. Both have open space
    // opposite, and the far one wins because facing 0 is tried first.
    const struct {
        Pos cell;
        int param2;
    } cells[] = {{{1, 0, 2}, 0}, {{4, 0, 2}, 0},  // chests at the far wall
                 {{2, 0, 2}, 3}, {{3, 0, 2}, 3},  // a bed with its head to the left
                 {{0, 0, 1}, 1}, {{2, 0, 0}, 0},  // doors with their backs to the inside
                 {{3, 0, 1}, 5},                  // a lamp on the near wall
                 {{0, 2, 3}, 0}, {{0, 2, 1}, 1}, {{5, 2, 1}, 3}, {{0, 2, 0}, 2}};
    for (const auto& [cell, param2] : cells) EXPECT_EQ(plan.at(cell).param2, param2) << plan.where(cell);
}

TEST_F(BuildingDrawing, WhatDoesntFitIsRefused) {
    for (const auto& [drawing, why] : std::vector<std::pair<std::string, std::string>>{
             {"c = chest 50%\n0\nc\n", "house.txt:2: buildings know no chances"},
             {"0?\n.\n", "house.txt:2: buildings know no chances"},
             {"W = wal\n0\nW\n", "house.txt:2: there is no node wal"},
             {"0\n.c.\n", "house.txt:3: at height 0, column 2: chest has no wall beside it: give it an arrow"},
             {"0\nBbB\n",
              "house.txt:3: at height 0, column 2: foot has not one other half beside it: give it an arrow"},
             {"0\n.D.\n", "house.txt:3: at height 0, column 2: door stands in no wall or fence: give it an arrow"},
         }) {
        try {
            read_drawing("plan house\n" + drawing, "house.txt", &legend);
            ADD_FAILURE() << drawing;
        } catch (const LoadError& error) {
            EXPECT_EQ(error.what(), why);
        }
    }
}

TEST(Drawing, MistakesAreNamedWithTheirLine) {
    const std::string begin = "plan a\nx = post\n";
    for (const auto& [text, line] : std::vector<std::pair<std::string, int>>{
             {"plan\n", 1},
             {begin, 3},
             {begin + "x = post 120%\n", 3},
             {begin + "xy = post\n", 3},
             {begin + "0 2\n", 3},
             {begin + "0 1\nx\n", 4},
             {begin + "0 1\nx xx\n", 4},
             {begin + "0\nx\n1\nx\nx\n", 8},
             {begin + "0\ny\n", 4},
             {"0\n.\n", 3},
         }) {
        try {
            read_drawing(text, "tree.txt");
            ADD_FAILURE() << text;
        } catch (const LoadError& error) {
            EXPECT_TRUE(std::string(error.what()).starts_with(fmt::format("tree.txt:{}:", line))) << error.what();
        }
    }
}

}  // namespace hearthvale
