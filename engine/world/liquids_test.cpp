/*
 * Draws rooms into a block of rock, lets the liquids run for some seconds and compares a drawing
 * of the result with the expected one. The map's callbacks wake the liquids, so drawing a room or
 * adding a block is enough to set them going, and `wait` then drives them. The last test counts
 * changes instead, in a room too large to draw.
 */
#include "engine/world/liquids.h"

#include <gtest/gtest.h>

#include "engine/world/voxel_buffer.h"

namespace hearthvale {

// Rock with rooms, drawn as seen along z: x grows to the right, and the first line is the highest. "W", "R" and "L" are
// sources of water, river water and lava. Digits are flowing liquid, with its distance from the source.
class LiquidsTest : public testing::Test {
protected:
    // The callbacks are set before the block comes in, so that the liquids hear of it as well.
    LiquidsTest() {
        map.node_changed = [this](Pos pos) { liquids.wake(pos); };
        map.area_changed = [this](Box box) { liquids.wake(box); };
        stone = add("stone", {});
        water = add_liquid("water", 1, 8, true);
        river = add_liquid("river", 1, 2, false);
        lava = add_liquid("lava", 7, 8, true);
        add_block({0, 0, 0});
    }
    NodeId add(const std::string& name, ItemDef def) {
        content.register_node(name, std::move(def));
        return content.id(name);
    }
    // Both forms get the same definition except for `liquidtype`, and each names both, because a
    // node whose source or flowing form is unknown isn't treated as a liquid.
    NodeId add_liquid(const std::string& name, int viscosity, int range, bool renewable) {
        ItemDef def;
        def.walkable = false;
        def.buildable_to = true;
        def.liquid_alternative_source = name;
        def.liquid_alternative_flowing = name + "_flowing";
        def.liquid_viscosity = viscosity;
        def.liquid_range = range;
        def.liquid_renewable = renewable;
        def.liquidtype = LiquidType::flowing;
        add(def.liquid_alternative_flowing, def);
        def.liquidtype = LiquidType::source;
        return add(name, def);
    }
    void add_block(BlockPos pos, std::optional<Pos> hole = {}) {
        auto block = std::make_unique<Block>();
        block->pos = pos;
        block->nodes.fill(stone);
        if (hole) block->nodes.edit()[static_cast<std::size_t>(block_index(*hole))] = AIR;
        block->count_all();
        block->made = true;
        map.add_block(std::move(block));
    }
    void draw(const std::vector<std::string>& lines) {
        for (std::size_t y = 0; y < lines.size(); ++y)
            for (std::size_t x = 0; x < lines[y].size(); ++x) {
                const char c = lines[y][x];
                map.set(place(x, y), c == '#' ? stone : c == 'W' ? water : c == 'R' ? river : c == 'L' ? lava : AIR);
            }
    }
    std::vector<std::string> drawn(std::size_t lines, std::size_t width) {
        std::vector<std::string> result(lines);
        for (std::size_t y = 0; y < lines; ++y)
            for (std::size_t x = 0; x < width; ++x) {
                const Node node = map.get(place(x, y));
                const bool flows = content.traits(node.id).liquid == LiquidType::flowing;
                result[y] += flows              ? static_cast<char>('0' + node.param2)
                             : node.id == stone ? '#'
                             : node.id == AIR   ? ' '
                             : node.id == water ? 'W'
                             : node.id == river ? 'R'
                             : node.id == lava  ? 'L'
                                                : '?';
            }
        return result;
    }
    // The first line lies at y 14 and not 15, as a node only changes when the one above it is in
    // memory too.
    static Pos place(std::size_t x, std::size_t y) { return {static_cast<int>(x) + 1, 14 - static_cast<int>(y), 8}; }
    // Five steps make half a second, so 3.5 seconds are 35 steps and seven moves.
    void wait(double seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 10 + 0.5); ++i) liquids.step(0.1);
    }

    Log log;
    Registry content{log};
    Clock clock;
    Map map{content, clock};
    Liquids liquids{map, content};
    NodeId stone, water, river, lava;
};

TEST_F(LiquidsTest, FlowToTheirRest) {
    const struct {
        const char* what;
        std::vector<std::string> before, after;
    } cases[] = {
        {"as far as it reaches", {"W            "}, {"W12345678    "}},
        {"a river", {"R     "}, {"R12   "}},
        {"down before aside, and anew below",
         {"W       ", "### ####", "###     "},
         {"W123    ", "###1####", "###12345"}},
        {"into a pool", {"W      ", "## ####", "##W####"}, {"W12    ", "##1####", "##W####"}},
        {"a source beside a drop", {" W ", "   "}, {"1W1", "111"}},
        {"renewed between two", {"W W", "###"}, {"WWW", "###"}},
        {"not over a drop", {"W W", "# #"}, {"W1W", "#1#"}},
        {"not a river", {"R R"}, {"R1R"}},
        {"two that don't mix", {"W    L"}, {"W1234L"}},
    };
    // Rock is drawn over the room first, so that no liquid of the case before is left. The half
    // seconds count on through the cases: the last one starts after 8 * 120 = 960, so lava may
    // move at 966, when water has already filled the four nodes in 961 to 964.
    for (const auto& c : cases) {
        draw(std::vector<std::string>(6, std::string(13, '#')));
        draw(c.before);
        wait(60);
        EXPECT_EQ(drawn(c.before.size(), c.before[0].size()), c.after) << c.what;
    }
}

// Seven half seconds take water seven nodes far, but lava with its viscosity of 7 only one. After
// fourteen, water has stopped at its range of 8 and lava is at 2.
TEST_F(LiquidsTest, MoveANodeEachHalfSecondTimesTheirViscosity) {
    draw({"W        ", "#########", "L        "});
    wait(3.5);
    EXPECT_EQ(drawn(3, 9), (std::vector<std::string>{"W1234567 ", "#########", "L1       "}));
    wait(3.5);
    EXPECT_EQ(drawn(3, 9), (std::vector<std::string>{"W12345678", "#########", "L12      "}));
}

TEST_F(LiquidsTest, RunDryWithoutASource) {
    draw({"W   ", "### ", "    "});
    wait(10);
    EXPECT_EQ(drawn(3, 4), (std::vector<std::string>{"W123", "###1", "4321"}));
    // The flowing nodes still feed each other for a while. The 1 beside the removed source now
    // takes its distance from the 2 and becomes 3. So the distances climb past 8, where the nodes
    // turn to air.
    map.remove(place(0, 0));
    wait(15);
    EXPECT_EQ(drawn(3, 4), (std::vector<std::string>{"    ", "### ", "    "}));
}

TEST_F(LiquidsTest, FloodWhatLetsThem) {
    std::string story;
    ItemDef torch;
    torch.floodable = true;
    torch.on_flood = [&](Pos p, Node old, Node liquid) {
        // The first name comes from the map and is still the torch, as this runs before the node
        // is replaced.
        story += map.name(p) + " " + content.name(old.id) + " " + content.name(liquid.id) + ".";
    };
    torch.after_destruct = [&](Pos, Node) { story += "gone."; };
    ItemDef grass;
    grass.buildable_to = true;
    draw({"W    "});
    map.set(place(1, 0), add("torch", torch));
    map.set(place(3, 0), add("grass", grass));
    wait(5);
    EXPECT_EQ(drawn(1, 5)[0], "W12? ");
    EXPECT_EQ(story, "torch torch water_flowing.gone.");
}

TEST_F(LiquidsTest, GoOnWhenTheLandComes) {
    draw({"           W   "});
    wait(5);
    // The node at x 15 stays empty, because its neighbour at x 16 isn't in memory yet.
    EXPECT_EQ(drawn(1, 15)[0], "   87654321W12 ");
    add_block({1, 0, 0}, place(15, 0));
    wait(5);
    EXPECT_EQ(drawn(1, 17)[0], "   87654321W1234#");
}

// A lake that is suddenly above a cave is too much for one step. It has to fall in parts, and still come to rest.
TEST_F(LiquidsTest, FloodsComeInParts) {
    for (int x = 0; x <= 2; ++x)
        for (int z = 0; z <= 2; ++z) add_block({x, 0, z});
    VoxelBuffer buffer(map, {{1, 1, 1}, {46, 14, 46}});
    std::fill(buffer.ids.begin(), buffer.ids.end(), AIR);
    Box{{1, 14, 1}, {46, 14, 46}}.for_each([&](Pos p) { buffer.set(p, water); });
    map.write(buffer);
    int moved = 0, most = 0, all = 0;
    map.node_changed = [&](Pos p) {
        liquids.wake(p);
        ++moved;
    };
    do {
        moved = 0;
        wait(0.5);
        most = std::max(most, moved);
        all += moved;
    } while (moved != 0);
    // The 46 * 46 = 2116 sources fall 13 nodes deep, and the sum shows that no node changes its
    // type twice. The first round can move only 2000, so 116 nodes wait for a later one.
    EXPECT_EQ(all, 46 * 46 * 13);
    EXPECT_LE(most, 2000);
}

}  // namespace hearthvale
