// Tests for placing buildings in the world.
#include "engine/base/facing.h"
#include "mods/buildplan/flat_land.h"
#include "mods/buildplan/plans_test.h"

namespace hearthvale {
namespace {

// The lowest corner of the furnished room. Positions in the plan are offsets from it, so x = 1 in
// `furnish` becomes x = 21 in a copy that begins at x = 20.
constexpr Pos HOUSE{0, 9, 0};
// Both corners belong to the box, which makes it 6 nodes wide, 3 high and 4 deep. The unequal
// sides let a turned copy be told from an unturned one.
constexpr Box ROOMS{HOUSE, {5, 11, 3}};

}  // namespace

// The furniture is arranged so that each piece points at another one: stair to chest, bed foot to
// head, torch and sign to one block. Tests can thus check a turned or mirrored copy through these
// relations, without a table of expected positions or `param2`.
class HouseTest : public PlansTest {
protected:
    // Puts up a bed, a door, a torch and a sign on the same wall, and a stair that rises towards a chest.
    void furnish() {
        // Covers the whole bottom layer, 6 times 4 or 24 nodes. Several tests count on this
        // number.
        fill({HOUSE, {5, 9, 3}}, "default:wood");
        set({0, 10, 0}, "stairs:stair_wood", 1);
        set({1, 10, 0}, "default:chest");
        set({4, 10, 0}, "default:chest");
        set({0, 10, 1}, "beds:bed_bottom", 0);
        set({0, 10, 2}, "beds:bed_top", 0);
        set({3, 10, 1}, "default:wood");
        set({2, 10, 1}, "default:torch_wall", 2);
        set({3, 10, 2}, "default:sign_wall_wood", 5);
        set({5, 10, 3}, "doors:door_wood_b", 2);
        set({5, 11, 3}, "doors:hidden");
        // Metadata is set after the nodes stand. The door's state, the sign's text and the
        // diamonds below are what a copy has to carry besides names and `param2`.
        engine.map.meta({5, 10, 3}).set("state", 2);
        engine.map.meta({3, 10, 2}).set("text", "Home");
        // Only this chest gets diamonds, not the one at x = 4, so a stair that leads to the wrong
        // chest is noticed. Slot 3 also shows that items keep their place in the list.
        engine.map.meta({1, 10, 0}).inventory().set("main", 3, "default:diamond 7");
    }
    // Returns the position of the only node of that name in a box.
    Pos find(Box box, const std::string& node) {
        // More than one match fails as well, so the box must hold no remains of an earlier
        // building. The failure doesn't end the test, which is why an empty result still needs a
        // position to return.
        const auto found = engine.map.find_in(box, {node});
        EXPECT_EQ(found.size(), 1u) << node;
        return found.empty() ? Pos{} : found[0];
    }
    // Returns the error text of the placing call; an empty string means that it succeeded. Both
    // corners are passed on, so the box has to fit the plan after turning.
    std::string build(Box box, const BuildPlan::Placement& how = {}, const ReplacementList& replacements = {}) {
        return buildplan.place_building_from_file_or_cache(box.min, box.max, "schems/house", replacements, how);
    }
};

TEST_F(HouseTest, EverythingStandsAsItDidInEveryTurnAndMirror) {
    furnish();
    ASSERT_TRUE(buildplan.create_schematic_with_meta(ROOMS, "house"));
    // Four turns times four axes give 16 cases. Axis -1 stands for no mirroring here, since
    // `mirror` is set only for an axis of 0 or more.
    for (const int rotate : {0, 90, 180, 270})
        for (const int axis : {-1, 0, 1, 3}) {
            SCOPED_TRACE("turned by " + std::to_string(rotate) + ", axis " + std::to_string(axis));
            const BuildPlan::Placement how{.rotate = rotate, .mirror = axis >= 0, .axis = axis};
            // A quarter turn swaps width and depth: at 90 and 270 degrees the 6 by 4 plan needs x
            // from 20 to 23 and z from 20 to 25.
            const bool across = rotate % 180 != 0;
            const Box box{{20, 9, 20}, {across ? 23 : 25, 11, across ? 25 : 23}};
            // The footprint changes between turns, so nodes of the previous copy could remain
            // outside the new one or be mistaken for it. `find` needs exactly one of each.
            box.for_each([&](Pos pos) { engine.map.remove(pos); });
            ASSERT_EQ(build(box, how), "");

            // In the original, `param2` 1 points from the stair at x = 0 to the chest at x = 1.
            // Following the turned `param2` must again lead to a chest, and to the one with the
            // diamonds.
            const Pos stair = find(box, "stairs:stair_wood"), chest = stair + facing_to_dir(param2(stair));
            EXPECT_EQ(name(chest), "default:chest");
            EXPECT_EQ(engine.map.meta(chest).inventory().get("main", 3), ItemStack("default:diamond 7"));
            const Pos bed = find(box, "beds:bed_bottom");
            EXPECT_EQ(name(bed + facing_to_dir(param2(bed))), "beds:bed_top");
            // The torch has `param2` 2 and the sign 5, yet both point at the wood in {3, 10, 1}.
            // They use wall directions, which turn by other rules than the facing of stairs and
            // beds, hence `wall_to_dir`.
            const Pos torch = find(box, "default:torch_wall"), sign = find(box, "default:sign_wall_wood");
            EXPECT_EQ(torch + wall_to_dir(param2(torch)), sign + wall_to_dir(param2(sign))) << "they share a wall";
            EXPECT_EQ(engine.map.meta(sign).text("text"), "Home");

            // The door must keep its name even when mirrored. Toggling it then shows that the
            // placed door works, not just that it looks right.
            const Pos door = find(box, "doors:door_wood_b");
            EXPECT_EQ(name(door.above()), "doors:hidden");
            EXPECT_TRUE(doors.door_toggle(door));
            EXPECT_EQ(name(door), "doors:door_wood_d");
        }
}

TEST_F(HouseTest, OtherMaterialsAndWhatIsLeftAlone) {
    furnish();
    set({2, 11, 0}, "default:glass", 3);
    // The plan is saved with the glass, but before the furnace and the stone stair are put at the
    // building site. Those two stand in for what a player had there earlier.
    ASSERT_TRUE(buildplan.create_schematic_with_meta(ROOMS, "house"));
    const Box box{{20, 9, 20}, {25, 11, 23}};
    set({21, 10, 20}, "default:furnace");
    // The chest of the plan goes where this furnace stands. Its inventory and its running timer
    // must not pass over to the chest.
    engine.map.start_timer({21, 10, 20}, 5);
    // A cell whose material is replaced by "ignore" leaves the world as it is. The glass at {2,
    // 11, 0} therefore spares the stone stair at {22, 11, 20}, including its `param2`.
    ReplacementList list{{"default:glass", "ignore"}};
    // Adds the whole family of the material to the list, not just the block: the wooden stair has
    // to become a pine stair too.
    buildplan.replacements.replace_material(list, buildplan.replacements.wood, {}, "default:pine_wood");
    set({22, 11, 20}, "stairs:stair_stone", 3);
    ASSERT_EQ(build(box, {}, list), "");
    EXPECT_EQ(name({20, 9, 20}), "default:pine_wood");
    EXPECT_EQ(name({20, 10, 20}), "stairs:stair_pine_wood");
    EXPECT_EQ(name({22, 11, 20}), "stairs:stair_stone");
    EXPECT_EQ(param2({22, 11, 20}), 3);
    EXPECT_EQ(engine.map.meta({21, 10, 20}).inventory().size("fuel"), 0) << "the furnace is gone with all it had";
    EXPECT_FALSE(engine.map.timer_left({21, 10, 20}));

    // A building that can't be placed changes nothing.
    EXPECT_NE(build({{20, 9, 20}, {24, 11, 23}}, {}, {{"default:wood", "default:brick"}}), "");
    // No plan with this name was saved, so the call has to report an error.
    EXPECT_NE(buildplan.place_building_from_file_or_cache(box.min, {}, "schems/castle", {}, {}), "");
    // The rejected call, with a box 5 nodes wide for a plan of 6, asked for brick. Pine in the
    // first cell shows that the size is checked before anything is written.
    EXPECT_EQ(name({20, 9, 20}), "default:pine_wood");

    // A plan without metadata doesn't keep the metadata of an older plan with the same name.
    ASSERT_TRUE(buildplan.create_schematic_with_meta({{0, 9, 0}, {0, 9, 0}}, "house"));
    // The new plan is a single floor node without metadata. If the old file stayed, its chest and
    // sign data would be read together with the new, smaller plan.
    EXPECT_FALSE(buildplan.save_restore.file_exists("schems/house.meta"));
    // Names that lead out of the folder for plans are refused.
    EXPECT_FALSE(buildplan.create_schematic_with_meta(ROOMS, "../house"));
}

// The copy of a house contains no data about the owner or the inhabitants of the original.
TEST_F(HouseTest, CopiesBelongToNobodyElse) {
    struct Case {
        const char* node;
        std::map<std::string, std::string> texts, copied;
    };
    // Each row gives a node, the texts it holds before copying and those that must arrive. Mixed
    // rows show that the choice is made by key: cobble loses "hwnd" and "sound_handle" but keeps
    // "song".
    const Case cases[] = {
        {"default:chest_locked", {{"owner", "bob"}, {"infotext", "Locked Chest (owned by bob)"}}, {}},
        {"beds:bed_top", {{"village_id", "1:2"}, {"bed_nr", "1"}, {"infotext", "Bed of Ada"}}, {}},
        {"beds:bed_bottom", {{"infotext", "Bed of Ada"}, {"folkmind:owner", "7"}, {"folkmind:used", "true"}}, {}},
        {"default:chest",
         {{"infotext", "Old chest"}, {"formspec", "size[8,9]"}, {"folkmind:owner", "7"}, {"folkmind:used", "false"}},
         {{"infotext", "Old chest"}}},
        {"default:stone", {{"building_type", "mill"}, {"work_data", "Ada"}}, {{"building_type", "mill"}}},
        {"default:sign_wall_wood", {{"text", "Home"}, {"infotext", "Home"}}, {{"text", "Home"}, {"infotext", "Home"}}},
        {"default:cobble", {{"hwnd", "5"}, {"sound_handle", "7"}, {"song", "1"}}, {{"song", "1"}}},
        {"buildplan:support_setup", {{"node_wanted", "default:wood"}}, {}},
    };
    Pos pos = HOUSE;
    for (const auto& [node, texts, copied] : cases) {
        // One node for each case, side by side along x. The loop over the copy relies on this
        // order.
        engine.map.swap(pos, id(node));
        for (const auto& [key, text] : texts) engine.map.meta(pos).set(key, text);
        ++pos.x;
    }
    // After the loop `pos` lies one past the last node, so one step back gives the end of the row:
    // eight cases fill x from 0 to 7.
    const Box row{HOUSE, pos - Pos{1, 0, 0}};
    const Pos moved{0, 0, 20};
    // A node without metadata counts as one without texts, so both compare equal to an empty
    // expectation. The "formspec" is left out, as it isn't part of what is compared here.
    const auto texts = [&](Pos at) {
        const NodeMeta* meta = engine.map.find_meta(at);
        Texts texts = meta == nullptr ? Texts() : meta->texts();
        texts.erase("formspec");
        return texts;
    };
    ASSERT_TRUE(buildplan.create_schematic_with_meta(row, "house"));
    ASSERT_EQ(build({row.min + moved, row.max + moved}), "");
    pos = HOUSE + moved;
    for (const auto& [node, old, copied] : cases) {
        // This node has a text although its row lists none. Joining the two values checks both at
        // once: the result is "Locked Chest" only if the owner is empty and the infotext no longer
        // names bob.
        if (std::string(node) == "default:chest_locked")
            EXPECT_EQ(texts(pos).text("owner") + texts(pos).text("infotext"), "Locked Chest");
        else
            EXPECT_EQ(texts(pos), Texts(copied.begin(), copied.end())) << node;
        ++pos.x;
    }

    // A plan of land keeps the owners.
    ASSERT_TRUE(buildplan.create_schematic_with_meta(row, "land", BuildPlan::Content::land));
    // Entry 0 belongs to the locked chest, the first node of the row.
    EXPECT_EQ(buildplan.read_meta("schems/land")[0].texts.at("owner"), "bob");
}

TEST_F(HouseTest, OnlyThePlansOwnNodesGetWhatTheyHeld) {
    furnish();
    ASSERT_TRUE(buildplan.create_schematic_with_meta(ROOMS, "house"));
    const Box box{{20, 9, 20}, {25, 11, 23}};
    constexpr Pos CHEST{21, 10, 20};
    // A replacement given for this one call turns the chest into cobble. The stored inventory then
    // has no fitting owner, and not even empty metadata may be created.
    ASSERT_EQ(build(box, {}, {{"default:chest", "default:cobble"}}), "");
    EXPECT_EQ(name(CHEST), "default:cobble");
    EXPECT_EQ(engine.map.find_meta(CHEST), nullptr);

    // Unlike the list for a single call, the global table says what a node of the plan is now
    // called or made of, so the new node takes over the contents, in the same slots.
    buildplan.replacements.global_replacement_table["default:chest"] = "default:bookshelf";
    box.for_each([&](Pos pos) { engine.map.remove(pos); });
    ASSERT_EQ(build(box), "");
    EXPECT_EQ(name(CHEST), "default:bookshelf");
    EXPECT_EQ(engine.map.meta(CHEST).inventory().get("main", 3), ItemStack("default:diamond 7"));
}

// Compares which of the eight parts of its node a stair fills.
TEST_F(HouseTest, StairsLookAsInAMirror) {
    using Parts = std::set<std::tuple<bool, bool, bool>>;
    // Compares shapes instead of `param2`, since the test should hold for whatever orientation is
    // chosen, as long as the stair looks right.
    const auto parts = [&](Node stair) {
        Parts filled;
        for (const Cuboid& box : engine.content.node(stair.id).node_box.fixed) {
            // The boxes of the node are turned first, then sampled at the centres of the eight
            // half-size cubes, 0.25 from the middle on each axis. A centre strictly inside a box
            // marks that part as filled.
            const Cuboid part = turned(box, stair.param2);
            for (const double x : {-0.25, 0.25})
                for (const double y : {-0.25, 0.25})
                    for (const double z : {-0.25, 0.25})
                        if (x > part.min.x && x < part.max.x && y > part.min.y && y < part.max.y && z > part.min.z &&
                            z < part.max.z)
                            filled.emplace(x > 0, y > 0, z > 0);
        }
        return filled;
    };
    // Runs 3 shapes, 8 orientations, 2 axes and 4 turns, 192 cases in all. Values from 20 to 23
    // are stairs that hang upside down.
    for (const char* shape : {"stairs:stair_wood", "stairs:stair_outer_wood", "stairs:stair_inner_wood"})
        for (const int param2 : {0, 1, 2, 3, 20, 21, 22, 23})
            for (const int axis : {0, 1})
                for (int turns = 0; turns < 4; ++turns) {
                    // A plan of one node is handed over directly, so no file is involved, and the
                    // position in the plan can't hide an error in the orientation.
                    BuildingRecord stair = create_fake_vm({1, 1, 1});
                    fake_vm_set_node_at(stair, {0, 0, 0}, shape, param2);
                    const BuildPlan::Placement how{.rotate = 90 * turns, .mirror = true, .axis = axis};
                    ASSERT_EQ(buildplan.place_building_from_file_or_cache(HOUSE, {}, "stair", {}, how, &stair), "");
                    Parts expected;
                    // Works out the expectation without the code under test. Mirroring comes first
                    // and turning second; in the other order, a quarter turn would give another
                    // result.
                    for (auto [x, y, z] : parts(Node(id(shape), param2))) {
                        (axis == 1 ? x : z) ^= true;
                        // One quarter turn maps (x, z) to (z, -x). For the part at +x, -z this
                        // gives x = false and z = false, so it moves to -x, -z. `exchange` hands
                        // out the old x after x has been overwritten.
                        for (int turn = 0; turn < turns; ++turn) z = !std::exchange(x, z);  // from +z to +x
                        expected.emplace(x, y, z);
                    }
                    EXPECT_EQ(parts(engine.map.get(HOUSE)), expected)
                        << shape << " " << param2 << ", axis " << axis << ", turned " << turns << " times";
                }
}

TEST_F(HouseTest, CropsOfAPlanGrowOn) {
    // This plan has node names but no timers, so placing it has to start the growth itself.
    BuildingRecord field = create_fake_vm({2, 1, 1});
    fake_vm_set_node_at(field, {0, 0, 0}, "farming:wheat_3");
    fake_vm_set_node_at(field, {1, 0, 0}, "farming:wheat_8");
    ASSERT_EQ(buildplan.place_building_from_file_or_cache(HOUSE, {}, "field", {}, {}, &field), "");
    EXPECT_TRUE(engine.map.timer_left(HOUSE));
    EXPECT_FALSE(engine.map.timer_left(HOUSE + Pos{1, 0, 0})) << "it is ripe";
}

// Ice counts as ground too, although caves don't cut through it.
TEST_F(HouseTest, GroundOfTheLandStays) {
    // Grass in two layers shows that the ground found in a column is used at each height, not just
    // where it was found.
    BuildingRecord garden = create_fake_vm({1, 2, 1});
    for (const int y : {0, 1}) fake_vm_set_node_at(garden, {0, y, 0}, "default:dirt_with_grass");
    for (const char* ground : {"default:sand", "default:ice", "default:snowblock"}) {
        // The upper layer still holds the ground of the previous round. Without clearing it, the
        // new ground would lie below the old one.
        engine.map.remove(HOUSE.above());
        set(HOUSE, ground);
        ASSERT_EQ(buildplan.place_building_from_file_or_cache(HOUSE, {}, "garden", {}, {.keep_ground = true}, &garden),
                  "");
        EXPECT_EQ(name(HOUSE), ground);
        EXPECT_EQ(name(HOUSE.above()), ground);
    }
}

// Puts the house on a plot and places it through a buffer, as map generation does. The helper
// `place` runs the whole sequence from reading the map to the calls that follow writing.
class VillageTest : public HouseTest {
protected:
    // An area of 32 by 32 nodes, large enough to be split into two overlapping chunks with the
    // house in the overlap.
    static constexpr Box LAND{{16, 4, 16}, {47, 20, 47}};

    VillageTest() {
        // Adds a garden to the house: two nodes of grass in the floor, one a layer higher, and a sapling. Below the
        // floor lies a layer of cobble.
        furnish();
        fill({{0, 8, 0}, {5, 8, 3}}, "default:cobble");
        for (const int x : {1, 2}) set({x, 9, 3}, "default:dirt_with_grass");
        set({3, 10, 3}, "default:dirt_with_grass");
        set({4, 10, 3}, "default:sapling");
        // Saved one layer deeper than `ROOMS`, from y = 8, to include the cobble. This makes the
        // plan 4 nodes high.
        buildplan.create_schematic_with_meta({{0, 8, 0}, {5, 11, 3}}, "house");
        // The offset of -1 matches the extra layer: on a plot at y = 9 the cobble goes to y = 8
        // and the floor lies level with the land.
        buildplan.buildings[7] =
            *buildplan.analyze_file({.scm = "house", .vxp_path = "schems/", .typ = "forge", .yoff = -1});
        plots.push_back({});
        plots[0].pos = {30, 9, 29};
        plots[0].btype = 7;
        // One quarter turn, so the sizes below are those of the turned house: 4 along x and 6
        // along z. It covers x from 30 to 33 and z from 29 to 34.
        plots[0].brotate = 1;
        plots[0].bsizex = 4;
        plots[0].bsizez = 6;
    }
    void level_land() {
        // The land has to be loaded before nodes are set in it.
        engine.terrain.emerge(LAND);
        LAND.for_each([&](Pos pos) {
            engine.map.remove(pos);
            // Dirt up to y = 8, dry grass at y = 9 and air above. Dry grass differs from the grass
            // in the plan, so the tests can see which of the two was used.
            if (pos.y <= 9) set(pos, pos.y == 9 ? "default:dirt_with_dry_grass" : "default:dirt");
        });
    }
    ExtraCalls place(Box bounds) {
        VoxelBuffer buffer(engine.map, bounds);
        ExtraCalls calls = buildplan.place_buildings(buffer, bounds, {.id = "0:0"}, plots);
        // The steps below get no buffer and work on the map, so the nodes must be written before
        // them.
        engine.map.write(buffer);
        buildplan.spare_used(calls);
        buildplan.call_on_construct(calls);
        buildplan.call_door_setup(calls);
        return calls;
    }
    // Takes a snapshot of names and `param2` by position, so that two runs can be compared after
    // the land has been reset.
    std::map<std::string, std::string> nodes() const {
        std::map<std::string, std::string> all;
        LAND.for_each([&](Pos pos) { all[position_text(pos)] = name(pos) + " " + std::to_string(param2(pos)); });
        return all;
    }

    std::vector<Plot> plots;
};

// The two boxes overlap by three layers, as a chunk writes the edges of its neighbours too.
TEST_F(VillageTest, TwoChunksMakeTheSameHouseAsOne) {
    level_land();
    const ExtraCalls whole = place(LAND);
    const auto expected = nodes();
    ASSERT_EQ(whole.beds.size(), 1u);
    const Pos bed = whole.beds[0].pos;
    EXPECT_EQ(name(bed), "beds:bed_top");
    // The land starts with 32 times 32 nodes of dry grass. The house covers 24, and its 3 nodes of
    // garden grass take the ground of the land, which leaves 1003.
    EXPECT_EQ(engine.map.find_in(LAND, {"default:dirt_with_dry_grass"}).size(), 32u * 32u - 24u + 3u);

    // The same starting point as for the whole house; otherwise nodes of the first run would hide
    // what the halves fail to write.
    level_land();
    std::set<Pos> beds;
    // The first box ends at x = 33 and the second begins at x = 31. A bed in the overlap may be
    // reported twice, which the set merges.
    for (const Box half : {Box{LAND.min, {33, 20, 47}}, Box{{31, 4, 16}, LAND.max}})
        for (const PlacedNode& found : place(half).beds) beds.insert(found.pos);
    for (const auto& [place, node] : nodes()) EXPECT_EQ(node, expected.at(place)) << place;
    EXPECT_EQ(beds, std::set<Pos>{bed});
    EXPECT_EQ(whole.trees.size(), 1u);
}

// When a house is written again, a chest in use stays as it is, and the next one gets the same goods as the first time.
TEST_F(VillageTest, ChestsAreFilledOnce) {
    level_land();
    const auto fill = [&](const ExtraCalls& calls) {
        // Starts from the same seed on every fill, so differences between the two runs can only
        // come from the chests themselves.
        Random random(5);
        for (const ExtraCalls::Chest& chest : calls.chests) buildplan.fill_chest_random(chest, random);
    };
    ExtraCalls calls = place(LAND);
    ASSERT_EQ(calls.chests.size(), 2u);
    fill(calls);
    // Looks up the position in `calls` when it is called. After the second `place` it therefore
    // uses the new list, which must name both chests in the same order.
    const auto goods = [&](int i) {
        return engine.map.meta(calls.chests[static_cast<std::size_t>(i)].pos).inventory().list("main");
    };
    const auto first = goods(0), second = goods(1);
    EXPECT_NE(first, Inventory::List(32)) << "there is something in it";

    // One chest is gone, the other still stands but has been emptied. An empty chest must not be
    // taken for a new one and filled again.
    engine.map.remove(calls.chests[1].pos);
    engine.map.meta(calls.chests[0].pos).inventory().set_list("main", Inventory::List(32));
    calls = place(LAND);
    fill(calls);
    EXPECT_EQ(goods(0), Inventory::List(32));
    // The goods of the second chest must not depend on whether the first one was filled or
    // skipped.
    EXPECT_EQ(goods(1), second);
}

TEST_F(VillageTest, BookshelvesTellOfTheirBooks) {
    constexpr Pos SHELF{3, 10, 3};
    // Shared by all rounds, so the shelves differ, while the fixed seed keeps the outcome
    // repeatable.
    Random random(5);
    int with_books = 0;
    for (int i = 0; i < 20; ++i) {
        set(SHELF, "default:bookshelf");
        buildplan.fill_chest_random({.pos = SHELF, .typ = id("default:bookshelf")}, random);
        const NodeMeta& meta = engine.map.meta(SHELF);
        const bool empty = meta.inventory().empty("books");
        with_books += !empty;
        // The text must say "Empty Bookshelf" exactly when there are no books, so both sides are
        // compared as truth values.
        EXPECT_EQ(meta.text("infotext") == "Empty Bookshelf", empty);
    }
    // Makes sure that the check above didn't pass merely because the shelves stayed empty.
    EXPECT_GT(with_books, 10);
}

TEST_F(VillageTest, RoadsLeavePlotMarkersStanding) {
    level_land();
    buildplan.cid.c_plotmarker = id("default:mese");
    set({20, 10, 20}, "default:mese");
    set({21, 10, 20}, "default:brick");
    VoxelBuffer buffer(engine.map, LAND);
    buildplan.place_road(buffer, LAND, {{20, 9, 20}, 3, 2}, id("default:gravel"));
    EXPECT_EQ(buffer.get({20, 9, 20}), Node(id("default:gravel"), 1));
    // The road clears what stands on it, as the brick beside it shows, but not the node registered
    // as a plot marker.
    EXPECT_EQ(buffer.get({20, 10, 20}).id, id("default:mese"));
    EXPECT_EQ(buffer.get({21, 10, 20}).id, AIR);
    // These bounds end one layer above the road. The road is then skipped as a whole, so the
    // gravel of the first road remains.
    buildplan.place_road(buffer, {LAND.min, {47, 10, 47}}, {{20, 9, 21}, 2, 1}, id("default:cobble"));
    EXPECT_EQ(buffer.get({20, 9, 21}).id, id("default:gravel"))
        << "a chunk that ends too low leaves it to the next one";
}

TEST(Plots, PlacesInFrontOfAHouse) {
    Plot plot;
    plot.pos = {10, 5, 20};
    plot.bsizex = 7;
    plot.bsizez = 4;
    struct Case {
        int o, bed;
        Pos pos;
        int yaw;
    };
    // The plot covers x from 10 to 16 and z from 20 to 23. Every expected place lies one node
    // outside it and one above its height, on the side given by `o`. The bed number shifts it
    // along that side: bed 3 with `o` = 3 stands at x = 10 + 3.
    for (const auto& [o, bed, pos, yaw] : {Case{0, 0, {9, 6, 23}, 90}, Case{1, 2, {14, 6, 24}, 0},
                                           Case{2, 1, {17, 6, 21}, 270}, Case{3, 3, {13, 6, 19}, 180}}) {
        plot.o = o;
        EXPECT_EQ(get_pos_in_front_of_house(plot, bed).pos, pos);
        EXPECT_EQ(get_pos_in_front_of_house(plot, bed).yaw, yaw);
    }
}

// A player who follows the scaffolding builds the same house by clicking, even in a place that is covered by ground.
TEST_F(HouseTest, ScaffoldingBecomesTheHouse) {
    furnish();
    set({2, 9, 3}, "farming:soil_wet");
    set({2, 10, 3}, "farming:wheat_3");
    set({4, 11, 3}, "default:dirt");
    set({0, 10, 3}, "default:chest_locked");
    set({1, 10, 3}, "doors:door_steel_d", 1);
    set({1, 11, 3}, "doors:hidden");
    ASSERT_TRUE(buildplan.create_schematic_with_meta(ROOMS, "house"));
    const Box box{{20, 9, 20}, {25, 11, 23}};
    set({20, 9, 20}, "default:dirt");
    set({21, 10, 21}, "default:dirt");
    // Six nodes of earth through and above the house. The plan wants earth at y = 11, so only y =
    // 9 and 10 are wrong there, while 12 to 14 lie above the building.
    fill({{24, 9, 23}, {24, 14, 23}}, "default:dirt");
    set({22, 9, 22}, "default:wood");
    set({22, 9, 23}, "default:dirt");  // accepted as the soil of a field; planting the seed makes it wet
    set({22, 10, 22}, "doors:door_wood_a");
    set({22, 11, 22}, "doors:hidden");
    set({23, 10, 22}, "default:river_water_source");
    set({23, 10, 20}, "default:apple");  // picking it leaves an invisible mark, which makes room for the building
    constexpr Pos PROJECT{15, 9, 15};
    engine.map.meta(PROJECT).set("owner", "bob");
    // The node at this position keeps the owner, the list of needed items and the number of nodes
    // to dig.
    const BuildPlan::Placement how{.scaffolding_only = true, .plotmarker_pos = PROJECT};
    ASSERT_EQ(build(box, how), "");
    const NodeMeta& project = engine.map.meta(PROJECT);
    const auto needed = [&](const char* item) { return project.inventory().contains("needed", item); };
    // The plan has 24 floor nodes less one for the soil, plus the block that carries the torch,
    // which makes 24. One already stands at {22, 9, 22}. Wood hidden under earth counts as missing
    // too.
    EXPECT_TRUE(needed("default:wood 23"));
    EXPECT_TRUE(needed("farming:seed_wheat"));
    EXPECT_FALSE(needed("beds:bed_bottom 2")) << "one item makes both halves";
    EXPECT_EQ(project.inventory().size("needed"), 48);

    // Markers may stand above the house, here at y = 15, so the search reaches five layers higher.
    const Box with_markers{box.min, box.max.above(5)};
    const auto left = [&] {
        return engine.map.find_in(with_markers, {"buildplan:support_setup", "buildplan:dig_here"});
    };
    const std::size_t all = left().size();
    EXPECT_EQ(name({24, 15, 23}), "buildplan:dig_here") << "on what covers the house";
    // The project still belongs to bob, while alice does the clicking.
    place({}, face(left()[0]));
    EXPECT_EQ(left().size(), all) << "strangers change nothing";
    engine.map.meta(PROJECT).set("owner", "alice");
    ASSERT_EQ(build(box, how), "");
    EXPECT_EQ(left().size(), all) << "a second call leaves no marker of the first";

    // She gets just what the list asks for. If the list were too short, some markers would remain
    // at the end.
    for (const ItemStack& stack : project.inventory().list("needed")) alice->inventory()->add("main", stack);
    // The limit ends the test if the work never gets finished. Going through different markers
    // keeps a click that can't succeed yet from blocking the others.
    for (int clicks = 0; clicks < 300 && !left().empty(); ++clicks) {
        // Searched again for each click, since one click can remove a marker or set up others.
        const auto places = left();
        engine.player_actions.place(*alice, face(places[static_cast<std::size_t>(clicks) % places.size()]));
    }
    EXPECT_TRUE(left().empty());
    box.for_each([&](Pos pos) {
        const Pos there = pos - box.min + ROOMS.min;
        EXPECT_EQ(name(pos), name(there)) << position_text(there);
        // The `param2` of the hidden upper half of a door isn't compared; its name is enough.
        if (name(pos) != "doors:hidden") {
            EXPECT_EQ(param2(pos), param2(there)) << position_text(there);
        }
    });
    const auto built = [&](Pos pos) { return pos - ROOMS.min + box.min; };
    EXPECT_TRUE(engine.map.timer_left(built({2, 10, 3}))) << "wheat grows on";
    for (const Pos pos : {Pos{0, 10, 3}, Pos{1, 10, 3}})
        EXPECT_EQ(engine.map.meta(built(pos)).text("owner"), "alice") << name(built(pos));
    EXPECT_TRUE(doors.door_toggle(built({1, 10, 3})));
    EXPECT_EQ(name(built({1, 10, 3})), "doors:door_steel_b");
    // Swings the door back to the planned one, so that the last survey below finds no difference.
    EXPECT_TRUE(doors.door_toggle(built({1, 10, 3})));
    EXPECT_EQ(name({24, 12, 23}), "default:dirt") << "what only covers it stays";
    ASSERT_EQ(build(box, how), "");
    EXPECT_TRUE(project.inventory().empty("needed"));
    EXPECT_EQ(project.integer("nodes_to_dig"), 0);
}

// When the other half of a bed has no room or would stand in a protected place, nothing is placed and no item is used.
TEST_F(HouseTest, BedsNeedRoomForBothHalves) {
    constexpr Pos FOOT{1, 9, 1}, HEAD{1, 9, 2};
    bool forbidden = false;
    // Ignores the rule that was there before and protects only the head of the bed. The flag is
    // captured by reference, so the test can switch protection on and off later.
    engine.rules.is_protected.replace(
        [&](auto) { return [&](Pos pos, const std::string&) { return forbidden && pos == HEAD; }; });
    // Sets the foot up anew each time and returns what is left of the single bed: a stack that
    // isn't empty means that no item was used.
    const auto click = [&] {
        set(FOOT, "buildplan:support_setup");
        buildplan.scaffolding.setup_scaffolding(FOOT, id("beds:bed_bottom"), "alice");
        return place("beds:bed 1", face(FOOT));
    };
    set(HEAD, "default:chest");
    EXPECT_FALSE(click().empty());
    EXPECT_EQ(name(HEAD), "default:chest");
    engine.map.remove(HEAD);
    forbidden = true;
    EXPECT_FALSE(click().empty());
    // The scaffolding must survive a refused click, so the player can try again.
    EXPECT_EQ(name(FOOT), "buildplan:support_setup");
    forbidden = false;
    EXPECT_TRUE(click().empty()) << "an older name of the item is as good";
    EXPECT_EQ(name(HEAD), "beds:bed_top");
}

// Scaffolding of a large building is set up over several steps. The result is the same as if it were set up at once.
TEST_F(HouseTest, LargeScaffoldingTakesSeveralSteps) {
    constexpr Pos PROJECT{-1, 9, 0};
    // The site measures 40 by 30 by 30, or 36,000 nodes, which is more than one step sets up.
    const Box site{{0, 9, 0}, {39, 38, 29}};
    BuildingRecord hall = create_fake_vm(site.size());
    Box{{0, 0, 0}, site.size() - Pos{1, 1, 1}}.for_each(
        [&](Pos pos) { hall.plan.at(pos).name = hall.name_index("default:wood"); });
    set({39, 9, 29}, "default:dirt");
    const auto set_up = [&] {
        ASSERT_EQ(buildplan.place_building_from_file_or_cache(
                      site.min, site.max, "hall", {}, {.scaffolding_only = true, .plotmarker_pos = PROJECT}, &hall),
                  "");
    };
    const auto supports = [&] { return engine.map.find_in(site, {"buildplan:support_setup"}).size(); };
    set_up();
    const std::size_t first = supports();
    // Right after the call only part of the supports may stand.
    EXPECT_LT(first, 25'000u);
    set_up();
    // A second call while the first is still under way must replace it, not continue it or run
    // beside it.
    EXPECT_EQ(supports(), first) << "it begins anew";
    wait(1);
    EXPECT_EQ(supports(), site.volume() - 2) << "all but the earth and the marker above it";
    // Wood for all 36,000 nodes is asked for, including the cell with earth and the one with the
    // marker. The count is kept in a single slot, far above a normal stack.
    EXPECT_EQ(engine.map.meta(PROJECT).inventory().get("needed", 1).count, static_cast<int>(site.volume()));
    EXPECT_EQ(engine.map.meta(PROJECT).integer("nodes_to_dig"), 1);

    buildplan.scaffolding.remove(site, PROJECT);
    set_up();
    // Removal comes while steps are still outstanding. Waiting afterwards shows that these were
    // cancelled and don't bring supports back.
    buildplan.scaffolding.remove(site, PROJECT);
    wait(1);
    EXPECT_EQ(supports(), 0u);

    set_up();
    engine.stop();
    EXPECT_EQ(supports(), site.volume() - 2) << "it is finished before the game stops";
}

TEST_F(HouseTest, ScaffoldingAsksForTheGroundOfTheLand) {
    BuildingRecord bank = create_fake_vm({1, 2, 1});
    for (const int y : {0, 1}) fake_vm_set_node_at(bank, {0, y, 0}, "default:dirt_with_grass");
    // The second round meets the scaffolding of the first, which must not be taken for the ground
    // of the land.
    for (const bool keep_ground : {false, true}) {
        set({20, 9, 20}, "default:sand");
        ASSERT_EQ(buildplan.place_building_from_file_or_cache(
                      {20, 9, 20}, {}, "bank", {}, {.keep_ground = keep_ground, .scaffolding_only = true}, &bank),
                  "");
        EXPECT_EQ(engine.map.meta({20, 10, 20}).text("node_wanted"),
                  keep_ground ? "default:sand" : "default:dirt_with_grass");
    }
}

TEST_F(HouseTest, TorchesAndDoorsHangAsPlanned) {
    furnish();
    ASSERT_TRUE(buildplan.create_schematic_with_meta(ROOMS, "house"));
    set({22, 10, 21}, "default:torch", 1);
    // A floor torch already stands where the plan has a wall torch. It must be replaced, `param2`
    // included, and not accepted as good enough.
    ASSERT_EQ(build({{20, 9, 20}, {25, 11, 23}}), "");
    EXPECT_EQ(name({22, 10, 21}), "default:torch_wall");
    EXPECT_EQ(param2({22, 10, 21}), 2);

    // The plan has air above the door and no metadata for it. The door must still swing both ways,
    // so what it needs has to be supplied when it is placed.
    BuildingRecord porch = create_fake_vm({1, 2, 1});
    fake_vm_set_node_at(porch, {0, 0, 0}, "doors:door_wood_b", 2);
    ASSERT_EQ(buildplan.place_building_from_file_or_cache({30, 9, 30}, {}, "porch", {}, {}, &porch), "");
    for (const char* swung : {"doors:door_wood_d", "doors:door_wood_b"}) {
        EXPECT_TRUE(doors.door_toggle({30, 9, 30}));
        EXPECT_EQ(name({30, 9, 30}), swung);
    }
}

// A player who pours water from a bucket keeps the bucket. If there is no room for it in the inventory, it drops at the
// player's feet.
TEST_F(HouseTest, BucketsComeBack) {
    set({1, 9, 1}, "buildplan:support_setup");
    buildplan.scaffolding.setup_scaffolding({1, 9, 1}, id("default:water_source"), "alice");
    // Names the item that the player has to use, not the node that will stand there.
    EXPECT_EQ(engine.map.meta({1, 9, 1}).text("infotext"), "Needed: Water Bucket");
    EXPECT_EQ(place("bucket:bucket_water", face({1, 9, 1})), ItemStack("bucket:bucket_empty"));
    EXPECT_EQ(engine.log.lines().back().text, "alice places node default:water_source at (1,9,1)");
    EXPECT_EQ(name({1, 9, 1}), "default:water_source");

    Inventory& items = *alice->inventory();
    items.set_list("main", Inventory::List(32, ItemStack("default:stone 99")));
    // Two buckets, so that one remains after pouring and the slot isn't freed. With full stacks in
    // all other slots, the empty bucket can't fit.
    items.set("main", 9, ItemStack("bucket:bucket_water", 2));
    set({1, 9, 1}, "buildplan:support_setup");
    buildplan.scaffolding.setup_scaffolding({1, 9, 1}, id("default:water_source"), "alice");
    engine.player_actions.place(*alice, face({1, 9, 1}));
    EXPECT_EQ(items.get("main", 9), ItemStack("bucket:bucket_water"));
    EXPECT_EQ(engine.objects.within(alice->position(), 2).size(), 2u) << "she and the bucket";
}

TEST_F(HouseTest, FlatLandIsFoundOnce) {
    NewChunk chunk{.box = {{0, -32, 0}, {79, 47, 79}}, .heightmap = std::vector<int>(80 * 80, 8)};
    // Heights are stored row by row, 80 to a row, so this raises the column at x = 40, z = 40 by
    // one node.
    chunk.heightmap[40 * 80 + 40] = 9;
    FlatLand land(engine, buildplan, chunk);
    const FlatLand::Search search{.sizex = 6, .sizez = 4, .min_height = 0, .max_height = 20, .front = 1};
    const auto found = land.find_flat_land_get_candidates_fast(5, 5, search);
    // A 5 by 5 area fits at 80 - 5 + 1 = 76 offsets along each side. Of these places, 5 times 5
    // would contain the bump.
    EXPECT_EQ(found.places_x.size(), 76u * 76u - 25u) << "all but those around the bump";
    EXPECT_EQ(found.places_x.size(), found.places_z.size());
    EXPECT_TRUE(land.find_flat_land_get_candidates_fast(78, 5, search).places_x.empty());

    furnish();
    buildplan.create_schematic_with_meta(ROOMS, "house");
    engine.terrain.emerge(chunk.box);
    const auto place = land.place_schematic_on_flat_land(search, *read("house"));
    ASSERT_TRUE(place);
    // Exactly one bed head shows that the house really stands at the place that was returned.
    EXPECT_EQ(engine.map.find_in({place->build_start, place->build_end.above(4)}, {"beds:bed_top"}).size(), 1u);
    // The index is that of the last column, 6399, and the size is the whole map, so no free land
    // remains for the search below.
    land.mark_flat_land_as_used(79 * 80 + 79, 80, 80);
    EXPECT_FALSE(land.find_flat_land_for_building_with_border(search));
}

}  // namespace hearthvale
