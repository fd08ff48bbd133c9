/*
 * Checks that plans pass through their file format unchanged and arrive in the world turned,
 * filtered and replaced as asked. The file tests compare against bytes put together by hand, so an
 * error that reader and writer have in common still shows. The placing tests write a plan as a
 * string of digits with `plan_of`, place it in the world of `PlacingTest`, and read the result
 * back with `layer` as a string of the same kind. All draws come from a fixed seed, so the tests
 * with chances repeat exactly.
 */
#include "engine/terrain/schematic.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include "engine/base/errors.h"
#include "engine/world/block_test.h"

namespace hearthvale {

using namespace std::string_literals;

namespace {

// `length` goes in as the room in `out` and comes back as the bytes used, so the string is cut to
// that. `to_bytes` is compared byte for byte with this result, so it has to compress just as
// `compress` does.
std::string packed(const std::string& data) {
    std::string out(compressBound(data.size()), '\0');
    uLongf length = out.size();
    compress(reinterpret_cast<Bytef*>(out.data()), &length, reinterpret_cast<const Bytef*>(data.data()), data.size());
    return out.substr(0, length);
}

// Two nodes along x: a torch with `param2` 4 that is always placed, and a lamp that is placed in every second case.
const std::string CELLS = packed("\0\1\0\0\xff\x7f\4\0"s);
// A count of two, then each name after its own length, all in 16 bits. The suffix `s` matters here
// and below: without it, each string would end at its first zero byte.
const std::string NAMES = "\0\2\0\4lamp\0\5torch"s;
// The mark, version 3, the size 2 by 1 by 1, and one byte for the single layer. The layer byte is
// at offset 12, after 4 + 2 + 6 bytes.
const std::string FILE = "VXPL\0\3\0\2\0\1\0\1\xff"s + NAMES + CELLS;

// Returns a plan whose cells are given by characters: a digit stands for the node of that name, '.' for a cell that is
// never placed.
Schematic plan_of(Pos size, std::string_view cells) {
    // The caller has to give exactly size.x * size.y * size.z characters, x fastest, then y, then
    // z; nothing here checks it.
    Schematic plan{.size = size, .layer_probability = std::vector<int>(static_cast<std::size_t>(size.y), 255)};
    // Name i is the digit i, so a character's distance from '0' is its index into `names`.
    for (const char c : "0123456789"s) plan.names.push_back({c});
    for (const char c : cells) {
        if (c == '.')
            plan.cells.push_back({.probability = 0});
        else
            plan.cells.push_back({.name = static_cast<std::uint16_t>(c - '0')});
    }
    return plan;
}

}  // namespace

TEST(SchematicFile, HoldsEveryByteWhereItBelongs) {
    const Schematic plan = Schematic::parse(FILE, "hut");
    EXPECT_EQ(plan.size, (Pos{2, 1, 1}));
    EXPECT_EQ(plan.names, (std::vector<std::string>{"lamp", "torch"}));
    EXPECT_EQ(plan.at({0, 0, 0}).name, 1);
    EXPECT_EQ(plan.at({0, 0, 0}).param2, 4);
    // The byte 0x7f of the second cell.
    EXPECT_EQ(plan.at({1, 0, 0}).probability, 127);
    EXPECT_EQ(plan.to_bytes(), FILE);

    // Files of version 2 have no probabilities for layers, and files of version 1 none for cells either.
    const Schematic second = Schematic::parse("VXPL\0\2\0\2\0\1\0\1"s + NAMES + CELLS, "hut");
    // The writer makes version 3 from what was read as version 2, so this also shows that the
    // missing layer probability became 255.
    EXPECT_EQ(second.to_bytes(), FILE);
    // The cell bytes still hold 127 here, but in version 1 that byte isn't taken as a probability.
    EXPECT_EQ(Schematic::parse("VXPL\0\1\0\2\0\1\0\1"s + NAMES + CELLS, "hut").at({1, 0, 0}).probability, 255);
}

TEST(SchematicFile, DamageIsRefusedByName) {
    // After the empty and the unmarked file come sizes of 65535 each way, far above `MOST_CELLS`,
    // then a size of one cell and a size of four, both with data for two.
    std::vector<std::string> damaged{"", "no plan at all", "VXPL\0\3\xff\xff\xff\xff\xff\xff"s + FILE.substr(12),
                                     "VXPL\0\3\0\1\0\1\0\1\xff"s + NAMES + CELLS,
                                     "VXPL\0\2\0\2\0\1\0\2"s + NAMES + CELLS};
    for (std::size_t length = 0; length < FILE.size(); ++length) damaged.push_back(FILE.substr(0, length));
    // Only the compressed cells are altered, since zlib's checks notice that. A changed letter in
    // a name would just give another valid plan.
    for (std::size_t i = FILE.size() - CELLS.size(); i < FILE.size(); ++i) {
        damaged.push_back(FILE);
        damaged.back()[i] = static_cast<char>(damaged.back()[i] ^ 0x55);
    }
    for (const std::string& data : damaged) {
        try {
            Schematic::parse(data, "old/hut.vxp");
            ADD_FAILURE() << testing::PrintToString(data);
        } catch (const WorldError& error) {
            // Any other type of exception isn't caught here and fails the test.
            EXPECT_NE(std::string(error.what()).find("old/hut.vxp"), std::string::npos);
        }
    }
    EXPECT_THROW(Schematic::read("there/is/none.vxp"), WorldError);
}

TEST(Schematic, ParamTurnsWithTheNode) {
    struct Case {
        ParamType2 kind;
        int param2;
        // Indexed by the number of quarter turns, so the first entry equals `param2`.
        std::array<int, 4> turned;
    };
    using enum ParamType2;
    // A facedir value is 4 * axis + turn. So 5 (axis 1, turn 1) becomes 14 (axis 3, turn 2), then
    // 11 and 16. Around the downward axis, 21 counts backwards to 20. The value 24 is past the
    // last direction and stays. Colours sit in the bits above the direction and are kept: 64 + 3
    // becomes 64 + 0, and 8 + 4 becomes 8 + 2. Of the wallmounted values, 0 points along the y
    // axis and doesn't turn.
    for (const auto& [kind, param2, turned] : std::vector<Case>{{facedir, 1, {1, 2, 3, 0}},
                                                                {facedir, 5, {5, 14, 11, 16}},
                                                                {facedir, 13, {13, 10, 19, 4}},
                                                                {facedir, 21, {21, 20, 23, 22}},
                                                                {facedir, 24, {24, 24, 24, 24}},
                                                                {colorfacedir, 64 + 3, {67, 64, 65, 66}},
                                                                {wallmounted, 0, {0, 0, 0, 0}},
                                                                {wallmounted, 2, {2, 5, 3, 4}},
                                                                {colorwallmounted, 8 + 4, {12, 10, 13, 11}},
                                                                {leveled, 5, {5, 5, 5, 5}}})
        for (int quarters = 0; quarters < 4; ++quarters)
            EXPECT_EQ(turn_param2(kind, param2, quarters), turned[static_cast<std::size_t>(quarters)]) << param2;
}

class PlacingTest : public testing::Test {
protected:
    void SetUp() override {
        ItemDef turning, liquid;
        // Without this type, `param2` would stay the same when a plan turns.
        turning.paramtype2 = ParamType2::facedir;
        liquid.liquidtype = LiquidType::source;
        for (const char c : "0123456789"s) content.register_node({c}, turning);
        content.register_node("w", liquid);
    }
    // Returns the names of the nodes in one layer of the buffer, x fastest, then z.
    std::string layer(const VoxelBuffer& buffer, int y) const {
        std::string text;
        for (int z = buffer.area().min.z; z <= buffer.area().max.z; ++z)
            for (int x = buffer.area().min.x; x <= buffer.area().max.x; ++x) {
                // A position that nothing was written to reads as "ignore". Each node gives one
                // character, so an index into the text is also an index into the layer.
                const std::string& name = content.name(buffer.get({x, y, z}).id);
                text += name == "air" ? "." : name == "ignore" ? "?" : name;
            }
        return text;
    }

    // `content` is built from `log`, and `map` from `content` and `clock`, so the members have to
    // stay in this order.
    Log log;
    Registry content{log};
    Clock clock;
    Map map{content, clock};
    Random random{1};
};

TEST_F(PlacingTest, PlansTurnFromNorthToEast) {
    Schematic plan = plan_of({3, 1, 2}, "123456");
    plan.cells[0].param2 = 1;
    // A quarter turn takes (x, z) to (z, 2 - x) here. Node 1 goes from (0, 0) to (0, 2), the
    // seventh character of "36?25?14?". The turned plan is two wide, so the third column stays
    // unwritten.
    const std::string turned[] = {"123456???", "36?25?14?", "654321???", "41?52?63?"};
    for (int quarters = 0; quarters < 4; ++quarters) {
        VoxelBuffer buffer({{7, 0, 7}, {9, 0, 9}});
        place_schematic(buffer, content, random, {7, 0, 7}, plan, {.rotation = static_cast<Rotation>(quarters)});
        EXPECT_EQ(layer(buffer, 0), turned[quarters]);
        // The buffer is one layer high, so the place of '1' in the text is its index in `param2`
        // too. The value runs 1, 2, 3, 0.
        EXPECT_EQ(buffer.param2[turned[quarters].find('1')], (1 + quarters) % 4);
    }
}

TEST_F(PlacingTest, OptionsSayWhatIsReplaced) {
    const Schematic plan = plan_of({5, 1, 1}, "1111.");
    const auto placed = [&](const PlaceOptions& options) {
        // Each call gets a fresh row with one sort of ground for each case: air, unmade land,
        // liquid and two solid nodes. The last lies under the cell that is never placed, so it
        // stays 9 even with `force`.
        VoxelBuffer buffer({{0, 0, 0}, {4, 0, 0}});
        int x = 0;
        for (const char* name : {"air", "ignore", "w", "9", "9"}) buffer.set({x++, 0, 0}, content.id(name));
        place_schematic(buffer, content, random, {0, 0, 0}, plan, options);
        return layer(buffer, 0);
    };
    EXPECT_EQ(placed({}), "11119");
    EXPECT_EQ(placed({.force = false}), "11w99");
    EXPECT_EQ(placed({.force = false, .into_liquid = true}), "11199");
    EXPECT_EQ(placed({.replacements = {{"1", "2"}}}), "22229");
}

TEST_F(PlacingTest, ChancesLeaveOutNodesAndLetLayersDown) {
    Schematic plan = plan_of({1, 3, 1}, "123");
    // Layer 1 is always left out, so node 3 comes down from y 2 to y 1, and y 2 stays unwritten.
    plan.layer_probability[1] = 0;
    VoxelBuffer buffer({{0, 0, 0}, {0, 2, 0}});
    place_schematic(buffer, content, random, {0, 0, 0}, plan, {});
    EXPECT_EQ(layer(buffer, 0) + layer(buffer, 1) + layer(buffer, 2), "13?");

    Schematic half = plan_of({10, 10, 10}, std::string(1000, '1'));
    for (auto& cell : half.cells) cell.probability = 127;
    VoxelBuffer large({{0, 0, 0}, {9, 9, 9}});
    place_schematic(large, content, random, {0, 0, 0}, half, {});
    // 127 of 255 gives about 498 of 1000 nodes, with a standard deviation near 16, so 70 leaves
    // more than four of them.
    EXPECT_NEAR(std::count(large.ids.begin(), large.ids.end(), content.id("1")), 500, 70);
}

TEST_F(PlacingTest, WhatIsStoredCountsAsWhatItIs) {
    map.add_block(made_block({0, 0, 0}));
    // Only block (1, 0, 0) is in storage, and it isn't in the map yet. If placing didn't load it
    // first, x 16 would pass for unmade land and the 9 there would be overwritten.
    map.load_stored = [&](BlockPos pos) {
        if (pos != BlockPos{1, 0, 0}) return std::unique_ptr<Block>();
        auto house = made_block(pos);
        house->nodes.edit()[0] = Node(content.id("9"), 3);
        return house;
    };
    const Schematic row = plan_of({20, 1, 1}, std::string(20, '1'));
    place_schematic(map, content, random, {14, 0, 0}, row, {.force = false});
    // x 14 and 15 lie in the made block, x 16 is the stored 9, and x 17 to 31 are free. x 32 and
    // 33 belong to unmade land, which still reads as "ignore" although the nodes are held there.
    EXPECT_EQ(layer({map, {{14, 0, 0}, {33, 0, 0}}}, 0), "119" + std::string(15, '1') + "??");
    EXPECT_EQ(map.block({2, 0, 0})->nodes[0].id, content.id("1"));  // kept there until this land is made

    // The row now runs along z from 0 to 19, and z 15 is its last node within the made block.
    place_schematic(map, content, random, {0, 0, 0}, row, {.rotation = Rotation::quarter});
    EXPECT_EQ(map.name({0, 0, 15}), "1");

    // The box spans two blocks, and the copy goes through bytes and back, so the `param2` of the
    // stored node has to survive both.
    const Schematic copy = Schematic::of(map, content, {{15, 0, 0}, {17, 1, 0}});
    place_schematic(map, content, random, {4, 4, 4}, Schematic::parse(copy.to_bytes(), "copy"), {});
    EXPECT_EQ(layer({map, {{4, 4, 4}, {6, 4, 4}}}, 4), "191");
    EXPECT_EQ(map.get({5, 4, 4}).param2, 3);
}

}  // namespace hearthvale
