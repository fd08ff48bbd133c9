/*
 * Draws small pieces of land as rows of characters, lets the search find a way through them, and
 * compares the steps with a text. Drawing fills `land`, `start` and `goal`; the walking rules read
 * the nodes back through a callback, which also counts the reads. A position that isn't in `land`
 * is solid stone, so a drawing needs no walls around it. The land has to be drawn, and changed by
 * hand where a test does so, before the search runs.
 */
#include "mods/folkmind/ways/pathfinder.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <map>

#include "engine/base/log.h"

namespace hearthvale {
namespace {

using Rows = std::vector<std::string>;

// Tests on land that is drawn with characters, with solid rock all around. S is the start and G the goal.
struct PathfinderTest : testing::Test {
    PathfinderTest() {
        const auto add = [&](char sign, const std::string& name, bool walkable = true, ItemDef def = {}) {
            def.walkable = walkable;
            content.register_node(name, def);
            signs[sign] = content.id(name);
        };
        ItemDef fence;
        // The box is 1.5 nodes tall, from -0.5 to 1. He must not get over it, while he may climb
        // over a chest in the same place.
        fence.collision_box = NodeBox::of({{-0.1, -0.5, -0.1, 0.1, 1, 0.1}});
        ItemDef chest;
        chest.on_construct = [](Pos) {};
        ItemDef bars;
        bars.groups["door"] = 1;
        ItemDef snow;
        snow.buildable_to = true;
        add('#', "default:stone");
        add('D', "doors:door_wood_a");
        add('d', "doors:hidden");
        add('B', "xpanes:door_steel_bar_a", true, bars);
        add('g', "cottages:gate_closed");
        add('-', "cottages:wood_flat");
        add('f', "default:fence_wood", true, fence);
        add('*', "fire:basic_flame", false);
        add('c', "default:chest", true, chest);
        add('s', "default:snow", true, snow);
        add('~', "default:water_source", false);
        signs['?'] = IGNORE;
        signs['.'] = signs['S'] = signs['G'] = AIR;
        content.close();
    }

    void put(char sign, Pos pos) {
        if (sign == 'S') start = pos;
        if (sign == 'G') goal = pos;
        land[pos] = signs.at(sign);
    }
    // Draws land as seen from the side, one node deep. The lowest row is at y 0.
    void draw_side(const Rows& rows) {
        land.clear();
        // The first row is the highest: of five rows, row 0 gets y 4 and row 4 gets y 0. Only z 0
        // is filled, so the stone on both sides keeps the way on the x axis.
        for (std::size_t row = 0; row < rows.size(); ++row)
            for (std::size_t x = 0; x < rows[row].size(); ++x)
                put(rows[row][x], Pos(static_cast<int>(x), static_cast<int>(rows.size() - 1 - row), 0));
    }
    // Draws land as seen from above: a room that is two nodes high.
    void draw_plan(const Rows& rows) {
        land.clear();
        for (std::size_t row = 0; row < rows.size(); ++row)
            for (std::size_t x = 0; x < rows[row].size(); ++x) {
                const Pos pos(static_cast<int>(x), 0, static_cast<int>(row));
                put(rows[row][x], pos);
                // Only stone continues in the upper layer. What lies above that isn't drawn and is
                // therefore stone, so nobody can climb over a wall.
                land[pos.above()] = rows[row][x] == '#' ? signs.at('#') : AIR;
            }
    }
    // Returns the path as text: each step's x, its y (on a plan, its row), and its type unless that is `walkable`.
    std::string way() {
        reads.clear();
        std::string text;
        for (const PathStep& step : pathfinder.find_path(start, goal, villager)) {
            // A side view has z 0 everywhere and a plan has its floor at y 0, so the sum gives the
            // height or the row.
            text += fmt::format("{}{},{}", text.empty() ? "" : " ", step.node.x, step.node.y + step.node.z);
            if (step.type != PathStep::walkable) text += fmt::format("={}", static_cast<int>(step.type));
        }
        return text;
    }

    // The order of these members matters: each of the registry, the rules and the pathfinder is
    // built from one before it. All exist before the constructor's body registers the nodes.
    Log log;
    Registry content{log};
    std::map<char, NodeId> signs;
    std::map<Pos, NodeId> land;
    std::map<Pos, int> reads;
    const WalkRules rules{content, [this](Pos pos) {
                              ++reads[pos];
                              const auto node = land.find(pos);
                              return node == land.end() ? signs.at('#') : node->second;
                          }};
    const Pathfinder pathfinder{rules};
    Walker villager{.is_hurt_by = [this](NodeId node) { return node == signs.at('*'); }};
    Pos start, goal;
};

// The first stair differs from the second only by the stone at 3,3. He would stand at 3,2 with his
// head in it, so there is no path.
TEST_F(PathfinderTest, GoesUpAndDownAsFarAsThereIsRoom) {
    const struct {
        const char* what;
        Rows rows;
        std::string way;
    } cases[] = {
        {"a level floor", {"....", "S..G"}, "1,0 2,0 3,0"},
        {"he is there", {".", "S"}, ""},
        {"a stair", {"......", "...#..", ".....G", "...###", "S.####"}, ""},
        {"a stair, with room for his head", {"......", "......", ".....G", "...###", "S.####"}, "1,0 2,1 3,2 4,2 5,2"},
        {"four up", {"...", "..G", "..#", "..#", "..#", "S.#"}, "1,0 2,4"},
        {"five up", {"...", "..G", "..#", "..#", "..#", "..#", "S.#"}, ""},
        {"four up through a ceiling", {"...", "..G", "..#", "###", "..#", "S.#"}, ""},
        {"four up through planks", {"...", "..G", "..#", "--#", "..#", "S.#"}, ""},
        {"a drop of two", {"...", "S..", "##.", "##G"}, "1,2 2,0"},
        {"a drop of three", {"...", "S..", "##.", "##.", "##G"}, ""},
        {"a plank at his head", {".-.", "S.G"}, "1,0 2,0"},
        {"a plank in a ditch", {"....", "S..G", "#-##"}, "1,0=4 2,1 3,1"},
        {"a floor of planks", {"....", "S..G", "#--#", "#..#"}, ""},
        {"a door", {".d..", "SD.G"}, "1,0=3 2,0 3,0"},
        {"a door of steel bars", {".d..", "SB.G"}, "1,0=3 2,0 3,0"},
        {"a door two steps down", {"...", "S..", "#d.", "#DG"}, "1,0=3 2,0"},
        {"a gate", {"....", "S.gG"}, "1,0 2,0=3 3,0"},
        {"a fence", {"....", "....", "....", "S.fG"}, ""},
        {"a chest", {"....", "....", "....", "S.cG"}, "1,0 2,1 3,0"},
        {"water", {"....", "S..G", "#~~#"}, "1,0 2,0 3,1"},
        {"snow", {"....", "S.sG", "#ss#"}, "1,0 2,0 3,1"},
        {"fire", {"....", "S.*G"}, ""},
        {"land that isn't there", {"....", "S..G", "#??#"}, "1,1 2,1 3,1"},
    };
    for (const auto& c : cases) {
        draw_side(c.rows);
        EXPECT_EQ(way(), c.way) << c.what;
    }
}

// The way around the fire takes four steps. The three steps 1,0 2,1 3,2 would be shorter, but the
// second one cuts the corner at 1,1, where the fire is.
TEST_F(PathfinderTest, GoesAroundWhatIsInTheWay) {
    const struct {
        const char* what;
        Rows rows;
        std::string way;
    } cases[] = {
        {"straight across a floor", {"S..", "...", "..G"}, "1,1 2,2"},
        {"a corner", {"S##", ".##", "..G"}, "0,1 0,2 1,2 2,2"},
        {"two corners that touch", {"S#", "#G"}, ""},
        {"a fire in the middle", {"S...", ".*..", "...G"}, "1,0 2,0 3,1 3,2"},
        {"a closed room", {"S.###", "..#G#", "..###"}, ""},
        {"a goal in the wall", {"S..", "..."}, ""},
    };
    // The order of the cases matters: the last drawing has no G, so the goal stays at column 3,
    // row 1 of the closed room. The new drawing has only columns 0 to 2, which puts it in the
    // rock.
    for (const auto& c : cases) {
        draw_plan(c.rows);
        EXPECT_EQ(way(), c.way) << c.what;
    }
}

TEST_F(PathfinderTest, ClimbsAcrossACornerWhereThereIsRoomBesideIt) {
    draw_plan({"S.", ".#"});
    goal = {1, 1, 1};
    for (const Pos pos : {goal, goal.above(), start.above(2)}) land[pos] = AIR;
    EXPECT_EQ(way(), "");
    // Until now both columns beside the diagonal had stone at y 2, where his head would pass. This
    // opens one of them, so he first goes to 1,0 and climbs from there. The diagonal itself needs
    // both, and its single step reads `1,2` because y 1 and z 1 are added.
    land[{1, 2, 0}] = AIR;
    EXPECT_EQ(way(), "1,0 1,2") << "by way of the side that is open";
    land[{0, 2, 1}] = AIR;
    EXPECT_EQ(way(), "1,2");
}

TEST_F(PathfinderTest, GoesAHundredSteps) {
    for (const std::size_t steps : {100, 101}) {
        draw_plan({"S" + std::string(steps - 1, '.') + "G"});
        EXPECT_EQ(pathfinder.find_path(start, goal, villager).size(), steps == 100 ? 100 : 0);
        EXPECT_EQ(pathfinder.find_path(start, goal, villager, true).size(), steps) << "a far path may be longer";
    }
}

// The goal is in a house in open land, and the door is on the far side of the house.
TEST_F(PathfinderTest, IsNotLostInTheOpen) {
    Rows rows(60, std::string(60, '.'));
    const Rows house{"###D####", "#...#..#", "#.#.#..#", "#.#.##.#", "#G#....#", "########"};
    for (std::size_t i = 0; i < house.size(); ++i) rows[i + 5].replace(40, house[i].size(), house[i]);
    rows[55][2] = 'S';
    draw_plan(rows);
    const auto path = pathfinder.find_path(start, goal, villager);
    // From S, 51 steps lead to the node diagonally outside the house's corner, 4 go along its
    // wall, 1 enters the door and 6 go through the rooms to G. The test must end here if the path
    // is empty, since `back` needs an element.
    ASSERT_EQ(path.size(), 62);
    EXPECT_EQ(path.back().node, goal);
    for (const auto& [pos, times] : reads) EXPECT_EQ(times, 1) << position_text(pos);
}

}  // namespace
}  // namespace hearthvale
