/*
 * Plays with the furniture in a small world: players place, right-click, punch and dig, and the
 * tests compare the name and `param2` of the nodes that result. Much of it happens at `HERE`,
 * where `put` overwrites what the step before has left. The fixture registers two more nodes and
 * then starts the game, anew for each test. Tests that replace the rule of protection do so near
 * their end, because nothing restores it.
 */
#include "mods/homewares/homewares_test.h"
#include "engine/objects/dropped_item.h"

namespace hearthvale {
namespace {

// Two nodes are added for the hammer: a door whose `on_rotate` refuses to turn, and hay whose
// `param2` is a level and not a direction. Both have to be registered before `start`.
struct HomewaresTest : HomewaresGame {
    HomewaresTest() {
        ItemDef door;
        door.paramtype2 = ParamType2::facedir;
        door.on_rotate = [](Pos, Node, Actor, RotateMode, int) { return false; };
        engine.content.register_node("test:door", door);
        ItemDef hay;
        hay.paramtype2 = ParamType2::leveled;
        engine.content.register_node("test:hay", hay);
        start();
    }
};

TEST_F(HomewaresTest, PlayersSitOnSeatsAndGetUp) {
    Player& bob = *join("bob");
    for (const std::string seat :
         {"chair_cobble", "chair2_red", "stool_blue", "sofa_red", "sofa_c_red", "toilet_open", "toilet_close"}) {
        SCOPED_TRACE(seat);
        put(seat, 1);
        click(HERE, {0, 0, -1});
        EXPECT_FALSE(player_api.attached("alice"));
        click();
        EXPECT_TRUE(player_api.attached("alice"));
        EXPECT_EQ(alice->position(), Vec(HERE));
        // With `param2` 1 the back of the seat is at +x, so the sitter looks along -x.
        EXPECT_NEAR(yaw_to_dir(alice->rotation.y).x, -1, 0.01) << "away from the back";
        engine.player_actions.place(bob, point_at(engine.objects, bob, HERE, HERE.above()));
        EXPECT_FALSE(player_api.attached("bob"));
        // A toilet can be dug under its user while the other seats refuse, so the expected result
        // depends on the name.
        EXPECT_EQ(engine.building.dig(HERE, bob), seat.starts_with("toilet"));
        wait(0.1);  // in the next step, the game notices that the toilet is gone
        if (!seat.starts_with("toilet")) click();
        EXPECT_FALSE(player_api.attached("alice"));

        // The values 0 to 3 are the turns of an upright node; 4 is the first one that tips it
        // over.
        put(seat, 4);
        click();
        EXPECT_FALSE(player_api.attached("alice")) << "it lies on its side";
    }
}

// Each seat stands in the middle of a block of three by three, where a player who was put down
// inside a seat would be stuck. The middle is about 1.5 nodes from the edge of the block, so more
// than that within a second means that he got out.
TEST_F(HomewaresTest, WhoGetsUpBetweenSeatsWalksAway) {
    const Vec stood = alice->position();
    const auto sit_and_get_up = [&] {
        alice->set_position(stood);
        alice->velocity = {};
        click();
        EXPECT_EQ(alice->position(), Vec(HERE));
        click();
        return alice->position();
    };
    for (const char* seat : {"chair_wood", "chair2_red", "stool_blue", "sofa_red"}) {
        SCOPED_TRACE(seat);
        for (int x = -1; x <= 1; ++x)
            for (int z = -1; z <= 1; ++z) put(seat, 0, HERE + Pos{x, 0, z});
        const Vec up = sit_and_get_up();
        alice->controls = {.up = true, .jump = true};  // over the backs of the other seats
        wait(1);
        alice->controls = {};
        EXPECT_GT(distance(alice->position(), up), 1.5);

        set(HERE.above(), "default:stone");
        // With stone over the seat he can't get up on top of it, so he returns to where he stood
        // before.
        EXPECT_EQ(sit_and_get_up(), stood) << "covered";
        engine.map.remove(HERE.above());
    }
}

TEST_F(HomewaresTest, TablesMakeOneSurface) {
    const auto row = [&](int count) {
        std::string tables;
        for (int x = 0; x < count; ++x) tables += there({x, 9, 0}) + ", ";
        return tables;
    };
    const auto add = [&](int x, const std::string& table) {
        // A yaw of 1.6 is about a quarter turn, so that a direction taken from his look would
        // show. A lone table is still expected at 0.
        alice->rotation.y = 1.6;
        place("homewares:" + table, face({x, 8, 0}));
    };
    add(0, "table_wood");
    EXPECT_EQ(row(1), "table_wood 0, ");
    add(1, "table_pine_wood");
    EXPECT_EQ(row(2), "table_c_wood 0, table_c_pine_wood 2, ");
    add(2, "table_wood");
    EXPECT_EQ(row(3), "table_c_wood 0, table_center_pine_wood 0, table_c_wood 2, ");
    add(3, "table2_wood");
    EXPECT_EQ(dig({1, 9, 0}), "homewares:table_pine_wood");
    EXPECT_EQ(name({0, 9, 0}), "homewares:table_wood");
    // The table at x = 2 now has a neighbour only at +x, so the expected result is that of `0100`
    // below.
    punch({}, {2, 9, 0});
    EXPECT_EQ(there({2, 9, 0}), "table_c_wood 0") << "beside one with four legs";

    // All combinations of neighbours around a table, by its sides +z, +x, -z and -x.
    const std::pair<const char*, const char*> shapes[] = {
        {"0000", "table_wood 0"},   {"1000", "table_c_wood 3"},      {"0100", "table_c_wood 0"},
        {"0010", "table_c_wood 1"}, {"0001", "table_c_wood 2"},      {"1100", "table_wood 0"},
        {"0011", "table_wood 0"},   {"1010", "table_center_wood 0"}, {"0101", "table_center_wood 0"},
        {"1110", "table_c_wood 0"}, {"0111", "table_c_wood 1"},      {"1011", "table_c_wood 2"},
        {"1101", "table_c_wood 3"}, {"1111", "table_center_wood 0"},
    };
    // The order must match the digits in `shapes`: `0100` puts a table at +x and air on the other
    // sides.
    constexpr Pos SIDES[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}};
    const Pos middle{6, 9, 6};
    for (const auto& [around, shape] : shapes) {
        for (int side = 0; side < 4; ++side)
            set(middle + SIDES[side], around[side] == '1' ? "homewares:table2_wood" : "air");
        // Starts with a turn of 3, so that a plain table which is expected at 0 has to be turned
        // by the check.
        put("table_wood", 3, middle);
        homewares.check_table(middle, true, false);
        EXPECT_EQ(there(middle), shape) << around;
    }
}

TEST_F(HomewaresTest, DyeGivesAPieceItsColour) {
    const std::pair<const char*, std::pair<const char*, const char*>> cases[] = {
        {"chair2_black", {"dye:red", "chair2_red"}},
        {"fs_black", {"dye:grey", "fs_grey"}},
        {"stool_black", {"dye:grey", "stool_black"}},
        {"stool_black", {"dye:magenta", "stool_magenta"}},
        {"sofa_l_blue", {"dye:yellow", "sofa_l_yellow"}},
        {"sink_red", {"dye:dark_green", "sink_dark_green"}},
        {"upcabinet_red", {"dye:dark_grey", "upcabinet_red"}},
        {"counter_wood", {"dye:red", "counter_wood"}},
        {"lamp_red", {"dye:blue", "lamp_blue"}},
        {"lamp_off_red", {"dye:blue", "lamp_off_blue"}},
        {"curtains_2_tall_closed_red", {"dye:blue", "curtains_2_tall_closed_blue"}},
        {"chair2_black", {"wool:red", "chair2_black"}},
    };
    for (const auto& [before, change] : cases) {
        put(before, 3);
        punch(ItemStack(change.first, 5));
        EXPECT_EQ(there(), std::string(change.second) + " 3");
        EXPECT_EQ(alice->wielded().count, 5);
    }
    // Everything is protected from here on. The last case left a black chair, which the first case
    // turned red with the same dye.
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    punch("dye:red");
    EXPECT_EQ(there(), "chair2_black 3");
}

TEST_F(HomewaresTest, AClickSwitches) {
    const std::pair<const char*, const char*> pairs[] = {
        {"light", "light_on"},
        {"ceiling_lamp", "ceiling_lamp_on"},
        {"fan_off", "fan_on"},
        {"lamp_off_red", "lamp_red"},
        {"curtains_red", "curtains_closed_red"},
        {"curtains_2_tall_red", "curtains_2_tall_closed_red"},
        {"outdoor_lamp", "outdoor_lamp_on"},
        {"vcr_off", "vcr_on"},
    };
    for (const auto& [off, on] : pairs) {
        put(off, 2);
        click();
        EXPECT_EQ(there(), std::string(on) + " 2");
        click();
        EXPECT_EQ(there(), std::string(off) + " 2");
        click();
        EXPECT_EQ(dig(), ItemStack(std::string("homewares:") + off));
    }
    put("doorbell", 1);
    click();
    wait(0.5);
    // A second click while it rings must not switch it back, as it would the pairs above. The bell
    // returns by itself.
    click();
    EXPECT_EQ(there(), "doorbell_ring 1");
    wait(0.7);
    EXPECT_EQ(there(), "doorbell 1");

    put("c_wood", 1);
    // The wood has to match: pine on the other wood changes nothing. A match makes an end table
    // that keeps its `param2`, and the stack stays at three.
    EXPECT_EQ(place("homewares:c_pine_wood", face(HERE)).count, 1);
    EXPECT_EQ(there(), "c_wood 1");
    EXPECT_EQ(place("homewares:c_wood 3", face(HERE)).count, 3);
    EXPECT_EQ(there(), "end_table_wood 1");
}

TEST_F(HomewaresTest, WhatIsStoredStays) {
    put("counter_red");
    inventory().set("storage", 16, "default:dirt 7");
    // A piece with something in it refuses to be dug. So the item has to be in its slot and the
    // node has to stay.
    const auto is_kept = [&](Pos pos = HERE) {
        return inventory(pos).get("storage", 16) == ItemStack("default:dirt 7") && dig(pos) == ItemStack("refused");
    };
    punch("dye:blue");
    EXPECT_TRUE(is_kept());
    alice->controls.sneak = true;  // otherwise the click would open the form
    place("homewares:hammer", face(HERE));
    alice->controls.sneak = false;
    EXPECT_TRUE(is_kept());
    EXPECT_EQ(there(), "counter_blue 1");
    inventory().set("storage", 16, {});
    EXPECT_EQ(dig(), ItemStack("homewares:counter_blue"));

    // No form shows the list `main`. Items that stored worlds have in it drop when the furniture is dug.
    for (const char* piece : {"counter_red", "fireplace", "fireplace_on"}) {
        put(piece);
        inventory().set_list("main", Inventory::List(16));
        alice->set_wielded("default:dirt 7");
        // A player's move into the list must transfer 0 items. The next line writes the stack
        // directly, as a stored world may have it.
        EXPECT_EQ(engine.player_actions.move(*alice, {}, 1, {InventoryPlace::Owner::node, HERE, "", "main"}, 1, 7), 0);
        inventory().set("main", 1, "default:dirt 7");
        EXPECT_NE(dig(), ItemStack("refused")) << piece;
        const std::vector<Object*> lying = engine.objects.within(HERE, 0.5);
        ASSERT_EQ(lying.size(), 1U) << piece;
        EXPECT_EQ(dynamic_cast<DroppedItem&>(*lying[0]).item(), ItemStack("default:dirt 7"));
        lying[0]->remove();
    }

    // Mirrors open and close with those above and below them, up to the first one that is in another state.
    const auto column = [&] {
        std::string doors;
        for (int y = 9; y <= 15; ++y) doors += name({3, y, 3}) == "homewares:mirror" ? 'o' : 's';
        return doors;
    };
    // The turns differ by height, with 11 % 4 = 3 at `HERE`, so that a mirror which took over its
    // neighbour's turn would show.
    for (int y = 9; y <= 15; ++y) put("mirror_closed", y % 4, {3, y, 3});
    // From y = 10, three mirrors above follow and the one below, so 9 to 13 are open while 14 and
    // 15 stay shut.
    punch({}, {3, 10, 3});
    EXPECT_EQ(column(),
              "ooooo"
              "ss");
    inventory().set("storage", 16, "default:dirt 7");
    // The open ones reach up to 13, two above this one, and the closed mirror at 14 ends the
    // chain.
    punch({}, {3, 11, 3});
    EXPECT_EQ(column(), "sssssss");
    // A closed mirror has no form, but its inventory remains and still prevents digging.
    EXPECT_TRUE(engine.map.meta(HERE).text("formspec").empty());
    EXPECT_TRUE(is_kept());
    punch({}, {3, 9, 3});
    EXPECT_EQ(column(), "oooosss");
    EXPECT_TRUE(is_kept());
    EXPECT_FALSE(engine.map.meta(HERE).text("formspec").empty());
    EXPECT_EQ(param2({3, 11, 3}), 3);

    put("trash_can");
    inventory().set("trashlist", 1, "default:dirt 7");
    click();
    engine.forms.submit(*alice, {{"empty", ""}});
    EXPECT_TRUE(heard("trash"));
    EXPECT_TRUE(inventory().empty("trashlist"));
    EXPECT_EQ(inventory().size("trashlist"), 6);
    inventory().set("trashlist", 1, "default:dirt 7");
    EXPECT_EQ(dig(), ItemStack("homewares:trash_can"));
}

TEST_F(HomewaresTest, TheHammerReshapesAndTurns) {
    const std::string hammer = "homewares:hammer";
    put("sofa_red", 2);
    for (const char* shape : {"sofa_r_red 2", "sofa_m_red 2", "sofa_l_red 2", "sofa_c_red 2", "sofa_red 2"}) {
        EXPECT_EQ(use(hammer, face(HERE)).wear, 329);
        EXPECT_EQ(there(), shape);
    }
    // The turns run from 0 to 3 and then start again, and a tipped node with 5 comes back upright
    // at 0. The door and the hay stay as they are, though the tool wears all the same.
    const struct {
        const char* node;
        int from, to;
    } cases[] = {{"homewares:vcr_on", 0, 1},
                 {"homewares:vcr_on", 3, 0},
                 {"homewares:vcr_on", 5, 0},
                 {"test:door", 1, 1},
                 {"test:hay", 25, 25}};
    for (const auto& c : cases)
        for (const char* tool : {"homewares:hammer", "homewares:shears"}) {
            set(HERE, c.node, c.from);
            EXPECT_EQ(place(tool, face(HERE)).wear, 329);
            EXPECT_EQ(engine.map.get(HERE), Node(id(c.node), c.to)) << tool;
        }
    EXPECT_EQ(use(hammer, {}).wear, 0);
    // 65471 is 199 times 329. One more blow makes 65800, beyond the 65535 that a tool can bear, so
    // it is gone.
    EXPECT_TRUE(use(hammer + " wear=65471", face(HERE)).empty());  // worn by 199 blows
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    EXPECT_EQ(use(hammer, face(HERE)).wear, 0);
}

TEST_F(HomewaresTest, FloorLampsStandWhereTheyHaveRoom) {
    const Pos above = HERE.above(), floor = HERE.below();
    const std::string lamp = "homewares:lamp_1";
    const auto stands = [&] { return there() + ", " + there(above); };
    set(above, "default:stone");
    EXPECT_EQ(place(lamp, face(floor)), ItemStack(lamp));
    EXPECT_EQ(name(HERE), "air");
    engine.map.remove(above);
    EXPECT_TRUE(place(lamp, face(floor)).empty());
    EXPECT_EQ(stands(), "lamp_1 0, lamp_2_off 0");
    click(above);
    EXPECT_EQ(stands(), "lamp_1 0, lamp_2_on 0");
    EXPECT_TRUE(dig().empty());
    EXPECT_EQ(stands(), "air 0, air 0");
    place(lamp, face(floor));
    EXPECT_TRUE(dig(above).empty());
    EXPECT_EQ(stands(), "air 0, air 0");
    // Only the upper node is protected, which has to be enough to refuse the whole lamp.
    engine.rules.is_protected.replace([&](auto) { return [&](Pos pos, const std::string&) { return pos == above; }; });
    EXPECT_EQ(place(lamp, face(floor)), ItemStack(lamp));
    EXPECT_EQ(stands(), "air 0, air 0");
}

TEST_F(HomewaresTest, HedgesAreFullBelowOthers) {
    const auto stack = [&] { return there({3, 9, 3}) + ", " + there({3, 10, 3}) + ", " + there({3, 11, 3}); };
    place("homewares:apple_hedge", face({3, 8, 3}));
    place("homewares:pine_hedge", face({3, 9, 3}));
    place("homewares:aspen_hedge", face({3, 10, 3}));
    EXPECT_EQ(stack(), "apple_hedge_full 0, pine_hedge_full 0, aspen_hedge 0");
    EXPECT_EQ(dig({3, 10, 3}), ItemStack("homewares:pine_hedge"));
    EXPECT_EQ(stack(), "apple_hedge 0, air 0, aspen_hedge 0");
    // This hedge has one above it from the start and must be full at once, and the one below
    // becomes full again.
    place("homewares:pine_hedge", face({3, 9, 3}));
    EXPECT_EQ(stack(), "apple_hedge_full 0, pine_hedge_full 0, aspen_hedge 0");
}

TEST_F(HomewaresTest, StonesOfAPathDiffer) {
    std::set<std::string> shapes;
    ItemStack stack("homewares:stone_path_1 40");
    // Forty tries make it unlikely that a shape stays unseen. Were four shapes equally likely, the
    // chance would be about 4 * 0.75^40, or 1 in 25000.
    for (int i = 0; i < 40; ++i) {
        engine.map.remove(HERE);
        stack = place(stack, face(HERE.below()));
        shapes.insert(name(HERE));
        EXPECT_EQ(stack.count, 39 - i);
    }
    EXPECT_EQ(shapes.size(), 4u);
    EXPECT_EQ(dig(), ItemStack("homewares:stone_path_1"));
    put("vcr_off");
    // A click on a node that switches goes to that node, even with stones in hand: it turns on,
    // and all five stones remain.
    EXPECT_EQ(place("homewares:stone_path_1 5", face(HERE)).count, 5);
    EXPECT_EQ(there(), "vcr_on 0");
}

// Each recipe yields its own result. So none of them hides another one with the same ingredients.
TEST_F(HomewaresTest, NoRecipeHidesAnother) {
    int count = 0;
    for (const std::string& item : engine.content.names())
        for (const Recipe& recipe : engine.recipes.yielding(item)) {
            std::vector<ItemStack> grid(9);
            for (std::size_t y = 0; y < recipe.recipe.size(); ++y)
                for (std::size_t x = 0; x < recipe.recipe[y].size(); ++x) {
                    const std::string& cell = recipe.recipe[y][x];
                    // A group is no item that could lie in the grid, so a plank stands for
                    // `group:wood`.
                    if (!cell.empty()) grid[3 * y + x] = ItemStack(cell == "group:wood" ? "default:wood" : cell, 1);
                }
            EXPECT_EQ(engine.recipes.craft(grid, 3), ItemStack(recipe.output)) << recipe.to_shown();
            ++count;
        }
    // Guards against a loop that passes because it found few recipes or none.
    EXPECT_GT(count, 700);
}

}  // namespace
}  // namespace hearthvale
