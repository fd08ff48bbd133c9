// Tests for reading plans from files.
#include "mods/buildplan/plans_test.h"

#include "mods/buildplan/voxcopy_file.h"

namespace hearthvale {

// The same plan in each version of the text format, from 5 down to 1: a plank and a chest. In versions 5, 4 and 2, the
// chest contains stone.
constexpr const char* TEXT_PLANS[] = {
    R"(5,more:return {
        {x = 0, y = 0, z = 0, name = "default:wood", param2 = 3},
        {x = 2, y = 1, z = 0, name = "default:chest",
         meta = {fields = {infotext = "a }, { b"}, inventory = {main = {"default:stone 5", ""}}}}})",
    R"(return {{x = 0, y = 0, z = 0, name = "default:wood", param1 = 0, param2 = 3, meta = {fields = {}, inventory = {}}},
        {x = 2, y = 1, z = 0, name = "default:chest", param1 = 0, param2 = 0,
         meta = {fields = {infotext = "a }, { b"}, inventory = {main = {"default:stone 5", ""}}}}})",
    "0 0 0 default:wood 0 3\n2 1 0 default:chest 0 0\n",
    R"(return {{{2}, {3}}, {["x"] = 0, ["y"] = 0, ["z"] = 0, ["name"] = "default:wood", ["param2"] = 3, ["meta"] = {4}},
        {["x"] = 2, ["y"] = 1, ["z"] = 0, ["name"] = "default:chest", ["param2"] = 0, ["meta"] = {5}},
        {["fields"] = {6}, ["inventory"] = {6}}, {["fields"] = {7}, ["inventory"] = {8}}, {},
        {["infotext"] = "a }, { b"}, {["main"] = {9}}, {"default:stone 5", ""}})",
    R"(return {{{2}, {3}}, {{4}, {5}}, {{6}, {7}}, {x = 0, y = 0, z = 0}, {name = "default:wood", param1 = 0, param2 = 3},
        {x = 2, y = 1, z = 0}, {name = "default:chest", param1 = 0, param2 = 0}})",
};

// Each version has to give the same size and cells, whatever its syntax. The size follows from the
// largest coordinates: x up to 2, y up to 1 and z up to 0 make 3 by 2 by 1.
TEST_F(PlansTest, TextPlansOfAllVersionsAreTheSameBuilding) {
    for (int version = 5; version >= 1; --version) {
        SCOPED_TRACE(version);
        const std::string name = "hut" + std::to_string(version);
        // The array starts with version 5, so version 5 is at index 0 and version 1 at index 4.
        engine.files.write("schems/" + name + ".vc", TEXT_PLANS[5 - version]);
        const auto record = read(name);
        ASSERT_TRUE(record);
        EXPECT_EQ(record->plan.size, (Pos{3, 2, 1}));
        EXPECT_EQ(cell(*record, {0, 0, 0}), "default:wood 3");
        EXPECT_EQ(cell(*record, {2, 1, 0}), "default:chest 0");
        // No text mentions this position. Gaps inside the box must become air.
        EXPECT_EQ(cell(*record, {1, 0, 0}), "air 0");
        // The texts of versions 3 and 1 carry no metadata at all. Version 4 also gives the plank
        // an empty `meta`, which must not produce an entry, so the count stays at 1.
        const bool keeps_meta = version == 5 || version == 4 || version == 2;
        ASSERT_EQ(record->metadata.size(), keeps_meta ? 1u : 0u);
        if (!keeps_meta) continue;
        EXPECT_EQ(record->metadata[0].pos, (Pos{2, 1, 0}));
        // The text contains the very characters that separate two nodes, so a reader that splits
        // at brackets without regard to quotes would fail here.
        EXPECT_EQ(record->metadata[0].texts.at("infotext"), "a }, { b");
        EXPECT_EQ(record->metadata[0].inventory.at("main"), (std::vector<std::string>{"default:stone 5", ""}));
    }
}

// Covers empty and foreign text, an unknown version, a missing body, an unclosed table, a node
// without all its fields, a call in place of a table, a line that is too short and a coordinate
// far out of range. Each must give no result instead of a partial plan.
TEST_F(PlansTest, DamagedTextPlansAreRefused) {
    for (const char* text :
         {"", "nothing of the kind", "6:return {}", "5-", "5:return {{x = 0, y = 0", "5:return {{x = 0}}",
          "5:os.exit()", "1 2 3 default:wood", "5:return {{x = 1e9, y = 0, z = 0, name = \"air\"}}"})
        EXPECT_FALSE(load_schematic(text)) << text;
    // The second argument is added to each position: 1 + 10 gives x = 11, while y and z stay as
    // they are.
    EXPECT_EQ(load_schematic("1 0 2 default:wood 0 3", Pos{10, 0, 0})->at(0).pos, (Pos{11, 0, 2}));

    // A plan that claims to be as large as the world is refused before any memory is taken for it.
    engine.files.write("schems/huge.vc", "0 0 0 air 0 0\n60000 60000 60000 air 0 0");
    // Two lines of text suffice to span a box of about 2 * 10^14 cells, so the limit has to be
    // checked on the extent and not on the number of nodes read.
    EXPECT_FALSE(read("huge"));
    // The name is joined to "schems/", and the ".." would lead out of that folder.
    EXPECT_FALSE(read("../world"));
}

// The end of a plan's name states how deep it is buried and how it was turned.
TEST_F(PlansTest, NameSaysHowAPlanLies) {
    struct Case {
        const char* name;
        int rotated, burried, axis, yoff;
    };
    const auto house = create_fake_vm({1, 1, 1});
    // The last number is the rotation and the one before it the depth. A depth of 2 gives yoff 1 -
    // 2 = -1. "25" and "x" don't count as depths, so those plans get depth 0 and yoff 1, but their
    // rotation is still used. The axis is 1 for 90 and 270 degrees and 0 otherwise.
    for (const auto& [name, rotated, burried, axis, yoff] : {Case{"house_2_270", 270, 2, 1, -1},
                                                             {"house_1_0", 0, 1, 0, 0},
                                                             {"house_25_90", 90, 0, 1, 1},
                                                             {"house_x_180", 180, 0, 0, 1},
                                                             {"lamp", 0, 0, 0, 1}}) {
        ASSERT_TRUE(buildplan.save_restore.write_plan(std::string("schems/") + name, house.plan));
        const auto record = read(name);
        ASSERT_TRUE(record) << name;
        EXPECT_EQ(record->rotated, rotated) << name;
        EXPECT_EQ(record->burried, burried) << name;
        EXPECT_EQ(record->axis, axis) << name;
        EXPECT_EQ(record->yoff, yoff) << name;
        // The orientation is the rotation in quarter turns, so 270 degrees give 3.
        EXPECT_EQ(record->orients, std::vector<int>{rotated / 90}) << name;
    }
    // Values of the entry count more than those in the name.
    const auto record =
        buildplan.analyze_file({.scm = "house_2_270", .vxp_path = "schems/", .yoff = 0, .orients = {2}});
    // The name alone would give -1. The file is the one that the loop above wrote, so this part
    // depends on the loop.
    EXPECT_EQ(record->yoff, 0);
    // The name's 270 degrees would give axis 1, but the two quarter turns of the entry give 0.
    EXPECT_EQ(record->axis, 0);
    EXPECT_EQ(record->orients, std::vector<int>{2});
}

// The second reading finds the binary copy, which has the same cells.
TEST_F(PlansTest, TextPlansAreKeptAsBinaryOnes) {
    engine.files.write("schems/hut_1_90.vc", TEXT_PLANS[2]);
    const auto first = buildplan.analyze_file({.scm = "hut_1_90", .vxp_path = "schems/"}, true);
    EXPECT_EQ(first->rotated, 90);
    // With the text gone, the next reading can only succeed from the binary copy.
    engine.files.remove("schems/hut_1_90.vc");
    const auto second = read("hut_1_90");
    ASSERT_TRUE(second);
    EXPECT_EQ(second->plan.to_bytes(), first->plan.to_bytes());
    EXPECT_EQ(cell(*second, {0, 0, 0}), "default:wood 3");

    // `analyze_file` goes on with the text plan when the binary copy can't be written.
    EXPECT_FALSE(buildplan.save_restore.write_plan("nowhere/schems/hut", first->plan));
}

// Water stays around the hull and in open parts that it reaches, but doesn't enter the cabin.
TEST_F(PlansTest, ShipsKeepTheWaterAroundThem) {
    // The hull fills x 2 to 4 in the two lower layers, except for the cell {3, 1, 1}. That cabin
    // has walls and a floor but is open to the layer above, so water could only enter from the
    // top.
    BuildingRecord ship = create_fake_vm({7, 3, 3});
    for (int x = 2; x < 5; ++x)
        for (int y = 0; y < 2; ++y)
            for (int z = 0; z < 3; ++z)
                if (x != 3 || y != 1 || z != 1) fake_vm_set_node_at(ship, {x, y, z}, "default:wood");
    buildplan.save_restore.write_plan("schems/ship", ship.plan);
    // With yoff -1 the layers 0 and 1 lie at heights -1 and 0, where the water is. Layer 2 is
    // above it and keeps its air.
    const auto floating = buildplan.analyze_file({.scm = "ship", .vxp_path = "schems/", .yoff = -1, .is_ship = true});
    EXPECT_EQ(cell(*floating, {0, 1, 1}), "tw:ignore 0");
    EXPECT_EQ(cell(*floating, {1, 0, 1}), "tw:ignore 0") << "reached from the side";
    EXPECT_EQ(cell(*floating, {3, 1, 1}), "air 0") << "the cabin";
    EXPECT_EQ(cell(*floating, {0, 2, 0}), "air 0") << "above the water";

    // Under water there is no surface to stop at, so the cabin and the top layer are given to the
    // water too.
    const auto wreck = buildplan.analyze_file({.scm = "ship", .vxp_path = "schems/", .is_submerged = true});
    EXPECT_EQ(cell(*wreck, {3, 1, 1}), "tw:ignore 0");
    EXPECT_EQ(cell(*wreck, {0, 2, 0}), "tw:ignore 0");
}

TEST_F(PlansTest, OnlyPlanFilesAreOpenedAndOnlyWhereTheyBelong) {
    engine.files.write("schems/a.vxp", "x");
    engine.files.write("schems/a.txt", "x");
    const SaveRestore& files = buildplan.save_restore;
    EXPECT_TRUE(files.file_exists("schems/a.vxp"));
    // "schems/a.txt" does exist, so its ending alone must rule it out. The other paths lack the
    // dot, leave the folder, are absolute or name a folder.
    for (const char* path :
         {"schems/a.txt", "schems/avxp", "schems/../../a.vxp", "/etc/a.vxp", "x/../../../a.vxp", "schems"})
        EXPECT_FALSE(files.file_exists(path)) << path;
}

TEST_F(PlansTest, DamagedWorldFilesAreSetAside) {
    // A file that doesn't exist yet gives an empty table, just as a damaged one does below.
    EXPECT_EQ(buildplan.save_restore.restore_data("towns.data"), Value::table());
    buildplan.save_restore.save_data("towns.data", Value::list());
    engine.files.write("towns.data", "return {");
    engine.save();
    EXPECT_EQ(buildplan.save_restore.restore_data("towns.data"), Value::table());
    // The unreadable text must survive under the new name, so that its data can still be recovered
    // by hand.
    EXPECT_EQ(engine.files.read("towns.data.damaged"), "return {");
}

}  // namespace hearthvale
