#include "engine/terrain/drawing.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"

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
    ASSERT_EQ(plans.size(), 3U);
    const Schematic& lamp = plans.at("light");
    EXPECT_EQ(lamp.size, (Pos{2, 2, 2}));
    EXPECT_EQ(lamp.layer_probability, (std::vector<int>{255, 127}));
    EXPECT_EQ(lamp.names.at(lamp.at({0, 1, 0}).name), "post");
    EXPECT_EQ(lamp.at({0, 1, 0}).param2, 7);
    EXPECT_EQ(lamp.names.at(lamp.at({1, 1, 1}).name), "lamp");
    EXPECT_EQ(lamp.at({1, 1, 1}).probability, 51);
    EXPECT_EQ(plans.at("winter").at({1, 1, 1}).probability, 0);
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
             {begin + "0\ny\n", 5},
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
