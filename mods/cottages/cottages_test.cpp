/*
 * Plays the cottages mod as its users would, with clicks, punches, placing and digging in a
 * running game, and compares nodes, inventories, positions and chat messages with the expected
 * ones. All tests but the last share a fixture that sets up the mods on one engine, and most of
 * them work on the node at one fixed position. Within a test the steps build on each other, so the
 * state that one leaves behind is the start of the next. The last test makes an engine for each
 * road setting, because the setting has to be there before the mod registers its nodes.
 */
#include "mods/cottages/cottages.h"

#include "engine/objects/dropped_item.h"
#include "mods/default/default.h"
#include "mods/game_test.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {
namespace {

// The node right above the ground: place_own() clicks the node below it, at y 8, to build here.
constexpr Pos HERE{3, 9, 3};

// The order of the members matters. They are constructed from top to bottom, and each takes
// references to earlier ones; `engine` comes from the base class and so exists before them all.
struct CottagesTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Stairs stairs{engine};
    Cottages cottages{engine, default_, stairs};

    // Runs after all members have been constructed, so the mods have registered their content
    // before the game starts.
    CottagesTest() { start(); }

    void click(Pos pos) { engine.player_actions.place(*alice, face(pos)); }
    // Overwrites whatever the player holds. To go on with a worn tool, pass the player's wielded
    // item itself, else its wear is lost.
    void punch(Player& player, const ItemStack& item, Pos pos = HERE) {
        player.set_wielded(item);
        engine.player_actions.punch(player, face(pos));
    }
    Inventory& inventory(Pos pos = HERE) { return engine.map.meta(pos).inventory(); }
    // Lets Alice place a node, so that it belongs to her.
    void place_own(const std::string& name) {
        // Clears the position first, so that the click on the ground can build there even if a
        // test has used it before.
        engine.map.remove(HERE);
        place(name, face(HERE.below()));
        // In a helper, a failed ASSERT just leaves the helper. The test itself goes on.
        ASSERT_EQ(engine.map.name(HERE), name);
    }
    // Asks how many items of a stack may be moved, without moving any. An empty list name stands
    // for the player's side: with both names the handler for moves within the node is asked, with
    // only `to` the one for putting, else the one for taking. The node at HERE must have the
    // handler that is asked.
    int move(const char* from, const char* to, const ItemStack& item, Player& player) {
        const StackMove move{from, 1, to, 1, item, player};
        const ItemDef& def = engine.map.def(HERE);
        return (*from && *to ? def.allow_metadata_inventory_move
                : *to        ? def.allow_metadata_inventory_put
                             : def.allow_metadata_inventory_take)(HERE, move);
    }
};

// ---- Furniture

TEST_F(CottagesTest, PlayersSitLieAndGetUp) {
    set({3, 9, 3}, "cottages:bed_foot");
    set({3, 9, 4}, "cottages:bed_head");
    set({6, 9, 3}, "cottages:bed_foot");
    set({6, 9, 4}, "cottages:bed_head", 1);  // its facing differs, so it isn't the other half
    set({9, 9, 3}, "cottages:straw_mat");
    set({9, 9, 2}, "cottages:sleeping_mat_head");
    set({12, 9, 3}, "cottages:bench", 1);
    // Each step starts from the pose that the last one left. A whole bed seats the player between
    // its halves, at z 3.5 for halves at 3 and 4; the unmatched half at {6, 9, 3} seats her at its
    // own z and allows no nap. In the last but one step Alice sits on the bench and clicks a bed:
    // she lies down, but stays at the bench.
    const struct {
        Pos click;
        const char* pose;
        Vec at;
        const char* told;
    } steps[] = {
        {{3, 9, 4}, "sit", {3, 9.4, 3.5}, "Aaah! What a comftable bed. A second long tap will let you sleep."},
        {{3, 9, 3}, "lay", {3, 9.4, 3.5}, "You lie down and take a nap. A long tap will wake you up."},
        {{3, 9, 3}, "stand", {3, 9.3, 3}, "That was enough sleep for now. You stand up again."},
        {{6, 9, 3},
         "sit",
         {6, 9.4, 3},
         "Comftable, but not good enough for a nap. Right-click again if you want to get back up."},
        {{6, 9, 4}, "stand", {6, 9.3, 4}, "That was enough sitting around for now. You stand up again."},
        {{9, 9, 3}, "sit", {9, 9, 2.5}, "Aaah! What a comftable mat. A second long tap will let you sleep."},
        {{12, 9, 3}, "stand", {12, 8.95, 3}, ""},
        {{12, 9, 3}, "sit", {12.3, 9, 3}, ""},
        {{3, 9, 3}, "lay", {12.3, 9, 3}, "You lie down and take a nap. A long tap will wake you up."},
        {{12, 9, 3}, "sit", {12.3, 9, 3}, ""},
    };
    for (const auto& step : steps) {
        // Reading the messages also empties them, so this drops what is left from before and the
        // check below sees this step alone.
        told();
        click(step.click);
        EXPECT_EQ(player_api.get_animation(*alice).animation, step.pose);
        EXPECT_EQ(alice->position(), step.at);
        EXPECT_EQ(told(), step.told);
    }
    // The last step has left Alice sitting on this bench. Without its node she must be released.
    engine.map.remove({12, 9, 3});
    wait(0.1);
    EXPECT_FALSE(player_api.attached("alice"));

    // When a node covers the bed, the player on it can get up but not lie down, and nobody can sit down on it.
    const Vec stood{0, 8.5, 0};
    // One click makes her sit, two make her lie down; getting up must work from both.
    for (const int clicks : {1, 2}) {
        alice->set_position(stood);
        for (int i = 0; i < clicks; ++i) click({3, 9, 3});
        set({3, 10, 3}, "default:stone");
        told();
        click({3, 9, 3});
        EXPECT_EQ(told().find("That was enough"), 0);
        // She is back where she was before she sat down, not on top of the bed as in the steps
        // above, since that place is covered now.
        EXPECT_EQ(alice->position(), stood);
        click({3, 9, 3});
        EXPECT_EQ(told(), "This place is too narrow for sleeping. At least for you!");
        EXPECT_EQ(alice->position(), stood);
        // Uncovers the bed again, else the second round couldn't begin with sitting down.
        engine.map.remove({3, 10, 3});
    }

    // The player can't sit down where somebody else sits.
    const ObjectId cat = engine.objects.drop({0, 9, 9}, "default:stone")->id();
    set({12, 9, 3}, "cottages:bench");
    // Any object can hold a seat, so a dropped item does for the other sitter. For the mat, one
    // half is taken and the other one clicked: a seat counts for both halves.
    for (const auto& [taken, clicked] :
         {std::pair{Pos{6, 9, 3}, Pos{6, 9, 3}}, {{9, 9, 3}, {9, 9, 2}}, {{12, 9, 3}, {12, 9, 3}}}) {
        player_api.seats.take(cat, {taken});
        told();
        click(clicked);
        EXPECT_FALSE(player_api.attached("alice"));
        EXPECT_EQ(told(), "");
    }

    // The answer has three values. The bench forbids turning with false; the bed gives an empty
    // answer, which doesn't compare equal to false.
    const auto turn = [&](Pos pos) { return engine.map.def(pos).on_rotate(pos, {}, *alice, ROTATE_FACE, 1); };
    EXPECT_EQ(turn({12, 9, 3}), false);
    EXPECT_EQ(turn({3, 9, 3}), std::nullopt);
}

TEST_F(CottagesTest, RopesAreDugFromBelow) {
    for (int y = 10; y <= 12; ++y) set({3, y, 3}, "cottages:rope");
    // The order is part of the test: 12 is refused a second time after 10 is gone, because 11
    // still hangs below it.
    const std::pair<int, bool> digs[] = {{12, false}, {11, false}, {10, true}, {12, false}, {11, true}, {12, true}};
    for (const auto& [y, dug] : digs) EXPECT_EQ(engine.building.dig({3, y, 3}, *alice), dug) << y;
}

// ---- Doors, shutters, gates, hatches and barrels

TEST_F(CottagesTest, ShuttersFollowEachOther) {
    const std::string open = "cottages:window_shutter_open", closed = "cottages:window_shutter_closed";
    // Gives neighbours different facings, to show that opening keeps them: the shutter at y 10 has
    // 10 % 4 = 2 before and after.
    for (int y = 9; y <= 17; ++y) set({3, y, 3}, closed, y % 4);
    set({3, 15, 3}, open);
    click({3, 11, 3});
    // The click at 11 opens 9 to 14. The one at 15 was open already, and 16 and 17 beyond it stay
    // closed.
    for (int y = 9; y <= 17; ++y) EXPECT_EQ(name({3, y, 3}), y <= 15 ? open : closed) << y;
    EXPECT_EQ(param2({3, 10, 3}), 2);

    const char *opening = "Open window shutters in the morning", *closing = "Close window shutters in the evening";
    // Times just before and after both changes. Each action is run on the state that it could
    // change, so it must act on one side of the limit and do nothing on the other.
    const std::pair<double, bool> times[] = {{0.19, false}, {0.2, true}, {0.805, true}, {0.81, false}};
    for (const auto& [time, is_open] : times) {
        engine.clock.set_time_of_day(time);
        set(HERE, closed);
        EXPECT_EQ(act(opening, HERE), is_open ? open : closed) << time;
        set(HERE, open);
        EXPECT_EQ(act(closing, HERE), is_open ? open : closed) << time;
    }
}

TEST_F(CottagesTest, DoorsSwingBackToWhereTheyWere) {
    const Pos above = HERE.above();
    const struct {
        const char* name;
        int from, to;
    } cases[] = {{"half_door", 0, 3}, {"half_door_inverted", 6, 7}, {"hatch_wood", 11, 12}, {"hatch_steel", 0, 10}};
    // Only param2 tells open from closed; the node's name stays the same. The second click must
    // bring back the exact first value.
    for (const auto& c : cases) {
        const std::string node = std::string("cottages:") + c.name;
        set(HERE, node, c.from);
        click(HERE);
        EXPECT_EQ(engine.map.get(HERE), Node(id(node), c.to)) << node;
        click(HERE);
        EXPECT_EQ(engine.map.get(HERE), Node(id(node), c.from)) << node;
    }
    set(HERE, "cottages:half_door");
    set(above, "cottages:half_door");
    // Both halves stand at 0, so the lower one takes the upper one along to 3. Later the upper one
    // goes back to 0 by itself, and the lower one must then follow without moving it again.
    click(HERE);
    EXPECT_EQ(param2(above), 3);
    click(above);  // the upper half alone
    click(HERE);   // the lower half alone
    EXPECT_EQ(param2(above), 0);
    EXPECT_EQ(param2(HERE), 0);
}

TEST_F(CottagesTest, PlayersJumpOverHalfDoors) {
    // The row is seven nodes wide, so that she can't simply walk around it.
    fill({{-3, 9, 3}, {3, 9, 3}}, "cottages:half_door");
    alice->controls.up = true;
    wait(3);
    EXPECT_LT(alice->position().z, 3.5);
    // The key for walking is still down, so this is the same walk with jumping added.
    alice->controls.jump = true;
    wait(3);
    EXPECT_GT(alice->position().z, 4);
}

TEST_F(CottagesTest, BarrelsRollUntilTheyStand) {
    set(HERE, "cottages:barrel");
    inventory().set("input", 1, "default:dirt");
    punch(*alice, "");
    EXPECT_EQ(name(HERE), "cottages:barrel");
    EXPECT_FALSE(engine.building.dig(HERE, *alice));
    inventory().set("input", 1, {});
    // The first punch tips the barrel over at facing 0, and four more roll it to 4. The two clicks
    // take the lid off and put it on again, so the next punch meets the closed barrel at the same
    // facing.
    for (int facing = 0; facing <= 4; ++facing) {
        punch(*alice, "");
        EXPECT_EQ(engine.map.get(HERE), Node(id("cottages:barrel_lying"), facing));
        click(HERE);
        EXPECT_EQ(engine.map.get(HERE), Node(id("cottages:barrel_lying_open"), facing));
        click(HERE);
    }
    punch(*alice, "");
    EXPECT_EQ(name(HERE), "cottages:barrel");
    // Standing up sets a new node, whose construction must give it its slots again.
    EXPECT_EQ(inventory().size("input"), 1);
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    // The barrel is empty and would tip over, so only the protection can hold it.
    punch(*alice, "");
    EXPECT_EQ(name(HERE), "cottages:barrel");
}

// ---- Work

TEST_F(CottagesTest, WheatIsThreshed) {
    set(HERE, "cottages:threshing_floor");
    // Adds up all slots of a list, since the items may be spread over several stacks.
    const auto amount = [&](const char* list) {
        int count = 0;
        for (const ItemStack& stack : inventory().list(list)) count += stack.count;
        return count;
    };
    inventory().set("harvest", 1, "farming:wheat 60");
    inventory().set("harvest", 2, "farming:wheat 7");
    punch(*alice, "default:dirt");
    EXPECT_EQ(amount("harvest"), 67);
    punch(*alice, "default:stick");
    const int threshed = 67 - amount("harvest");
    // The amount per punch is random, so only its limits can be checked.
    EXPECT_TRUE(threshed >= 10 && threshed <= 40) << threshed;
    EXPECT_EQ(alice->huds().size(), 7u);
    wait(2.1);
    EXPECT_TRUE(alice->huds().empty());
    while (amount("harvest") > 0) punch(*alice, "default:stick");
    EXPECT_EQ(amount("straw"), 67);
    EXPECT_EQ(amount("seeds"), 67);

    // When there is no room for the straw, nothing is threshed and nothing is shown.
    wait(2.1);
    inventory().set_list("straw", Inventory::List(4, ItemStack("cottages:straw_mat 99")));
    inventory().set("harvest", 1, "farming:wheat 40");
    punch(*alice, "default:stick");
    EXPECT_EQ(amount("harvest"), 40);
    EXPECT_TRUE(alice->huds().empty());
}

TEST_F(CottagesTest, TheMillGrindsWhatItKnows) {
    cottages.handmill_product["default:clay_lump"] = "default:cobble 3";
    // With equal limits nothing is left to chance: a turn grinds 1 + 3 = 4 lumps into 4 * 3 = 12
    // cobble and leaves 2. The second turn grinds just these 2, which makes 18. The mill's facing
    // goes on by one each time and wraps from 3 to 0.
    cottages.handmill_min_per_turn = cottages.handmill_max_per_turn = 3;
    set(HERE, "cottages:handmill", 3);
    inventory().set("seeds", 1, "default:clay_lump 6");
    punch(*alice, "");
    EXPECT_EQ(inventory().get("flour", 1), ItemStack("default:cobble 12"));
    EXPECT_EQ(told(), "You have ground a Clay Lump (2 are left).");
    EXPECT_EQ(param2(HERE), 0);
    punch(*alice, "");
    EXPECT_EQ(inventory().get("flour", 1), ItemStack("default:cobble 18"));
    EXPECT_TRUE(inventory().empty("seeds"));
    EXPECT_EQ(param2(HERE), 1);
}

TEST_F(CottagesTest, WorkPlacesAreSharedByTheirOwner) {
    Player& bob = *join("bob");
    place_own("cottages:threshing_floor");
    // Calls the handler directly, as if the player had pressed the button in the form. Bob's press
    // must change nothing, while each press of Alice switches between shared and private.
    const auto press = [&](Player& player) {
        engine.map.def(HERE).on_receive_fields(HERE, "", {{"public", "x"}}, player);
    };
    const auto serves = [&](Player& player) { return move("", "harvest", "farming:wheat 5", player) == 5; };
    EXPECT_TRUE(serves(*alice));
    EXPECT_FALSE(serves(bob));
    press(bob);
    EXPECT_FALSE(serves(bob));
    press(*alice);
    EXPECT_TRUE(serves(bob));
    EXPECT_EQ(engine.map.meta(HERE).text("infotext"), "Public threshing floor (owned by alice)");
    EXPECT_FALSE(engine.building.dig(HERE, bob));
    press(*alice);
    EXPECT_FALSE(serves(bob));
    EXPECT_EQ(move("", "harvest", "default:dirt", *alice), 0);
    EXPECT_EQ(move("", "straw", "farming:wheat", *alice), 0);
    EXPECT_EQ(move("straw", "harvest", "cottages:straw_mat 3", *alice), 3);

    set(HERE, "cottages:threshing_floor");  // without an owner
    // Without an owner there is nothing to switch, and the press must not shut anybody out.
    press(bob);
    EXPECT_TRUE(serves(bob));
    EXPECT_TRUE(serves(*alice));
}

TEST_F(CottagesTest, TheAnvilRepairsTools) {
    set(HERE, "cottages:anvil");
    const auto wear = [&] { return inventory().get("input", 1).wear; };
    inventory().set("input", 1, "default:pick_steel wear=65535");
    punch(*alice, "default:stick");
    EXPECT_EQ(wear(), 65535);
    alice->set_wielded("cottages:hammer");
    // Hands the hammer back to punch() as it is, so that its wear adds up.
    const auto hammer = [&] { punch(*alice, alice->wielded()); };
    for (int blow = 0; blow < 14; ++blow) hammer();
    EXPECT_EQ(wear(), 0);
    hammer();
    // Fourteen blows at 100 each. The fifteenth hit a tool that was already whole and cost
    // nothing.
    EXPECT_EQ(alice->wielded().wear, 1400);

    inventory().set("input", 1, "default:pick_steel wear=3000");
    // One more blow takes the hammer past the greatest wear, 65535, so it breaks; the blow still
    // counts for the pick.
    alice->set_wielded("cottages:hammer wear=65500");
    hammer();
    EXPECT_EQ(wear(), 0);
    EXPECT_TRUE(alice->wielded().empty());

    cottages.forbid_repair["default:pick_steel"] = "Too hard.";
    inventory().set("input", 1, "default:pick_steel wear=3000");
    punch(*alice, "cottages:hammer");
    EXPECT_EQ(wear(), 3000);
    EXPECT_EQ(told(), "Too hard.");
}

TEST_F(CottagesTest, TheAnvilKeepsTheHammerOfItsOwner) {
    Player& bob = *join("bob");
    place_own("cottages:anvil");
    // `owner` and `other` are the numbers of items that Alice and Bob may move. Anybody may bring
    // and fetch a worn tool, but the hammer is for the owner alone.
    const struct {
        const char *from, *to, *item;
        int owner, other;
    } cases[] = {
        {"", "input", "default:pick_steel wear=5", 1, 1}, {"", "input", "default:pick_steel", 0, 0},
        {"", "hammer", "cottages:hammer", 1, 0},          {"", "hammer", "default:pick_steel wear=5", 0, 0},
        {"input", "", "default:pick_steel wear=5", 1, 1}, {"hammer", "", "cottages:hammer", 1, 0},
        {"input", "hammer", "default:pick_steel", 1, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(move(c.from, c.to, c.item, *alice), c.owner) << c.from << " to " << c.to;
        EXPECT_EQ(move(c.from, c.to, c.item, bob), c.other) << c.from << " to " << c.to;
    }
}

TEST_F(CottagesTest, TheWellFillsBuckets) {
    const std::string empty = "bucket:bucket_empty", full = "bucket:bucket_river_water";
    const auto hanging = [&] { return engine.objects.count_type("cottages:bucket_entity", HERE, 1); };
    place_own("cottages:water_gen");
    punch(*alice, empty);
    EXPECT_TRUE(alice->items().empty("main"));
    EXPECT_EQ(hanging(), 1);
    wait(5);
    punch(*alice, {});
    EXPECT_EQ(told(), "Please wait until your bucket has been filled.");
    EXPECT_FALSE(engine.building.dig(HERE, *alice));
    // Makes 10.1 seconds in all, just over the 10 that a bucket needs.
    wait(5.1);

    // Fills all 32 slots, the wielded one included, so the bucket has nowhere to go.
    alice->inventory()->set_list("main", Inventory::List(32, ItemStack("default:dirt 99")));
    punch(*alice, "default:dirt 99");
    EXPECT_EQ(told(), "Sorry. You have no room for the bucket. Please free some space in your inventory first!");
    alice->inventory()->set_list("main", Inventory::List(32));
    punch(*alice, {});
    EXPECT_EQ(alice->wielded(), ItemStack(full));
    EXPECT_EQ(hanging(), 0);
    punch(*alice, full);
    EXPECT_TRUE(alice->items().contains("main", empty));
    EXPECT_FALSE(alice->items().contains("main", full));

    Player& bob = *join("bob");
    // Makes sure that the well isn't shared, else Bob could use it.
    engine.map.meta(HERE).set("public", "");
    punch(bob, empty);
    EXPECT_EQ(told(), "This tree trunk well is owned by alice. You can't use it.");
    EXPECT_TRUE(engine.map.def(HERE).on_blast(HERE, 9).empty());
    EXPECT_EQ(name(HERE), "cottages:water_gen");

    punch(*alice, empty);
    for (Object* bucket : engine.objects.within(HERE, 0.5)) {
        const BlastAnswer answer = engine.objects.entity(bucket->id())->on_blast(9);
        EXPECT_FALSE(answer.damage || answer.knockback);
    }
    // Also guards the loop above, which would pass without checking anything if no bucket were
    // there.
    EXPECT_EQ(hanging(), 1);
    engine.map.remove(HERE);  // as when it burns
    EXPECT_EQ(hanging(), 0);
}

// ---- Hay

TEST_F(CottagesTest, GrassBecomesHayThatRots) {
    const Pos above = HERE.above();
    // Digs a block of grass with the tool and tells what lies above it afterwards. The digging
    // itself must succeed each time; what differs is whether hay appears and what is left of the
    // block.
    const auto dig_with = [&](const char* tool, const char* on_top) {
        set(HERE, "default:dirt_with_grass");
        set(above, on_top);
        alice->set_wielded(tool);
        EXPECT_TRUE(engine.building.dig(HERE, *alice));
        return name(above);
    };
    EXPECT_EQ(dig_with("default:pick_steel", "air"), "air");
    EXPECT_EQ(dig_with("cottages:pitchfork", "default:stone"), "default:stone");
    EXPECT_EQ(name(HERE), "air");

    EXPECT_EQ(dig_with("cottages:pitchfork", "air"), "cottages:hay_mat");
    EXPECT_EQ(name(HERE), "default:dirt");
    EXPECT_TRUE(param2(above) >= 2 && param2(above) <= 25);
    wait(59, 1);
    EXPECT_EQ(name(above), "cottages:hay_mat");
    // After 59 seconds the hay must still be there, and after 301 it must be gone.
    wait(242, 1);
    EXPECT_EQ(name(above), "air");

    // Protects only the place for the hay. The grass may still be dug, but no hay may appear
    // there.
    engine.rules.is_protected.replace([&](auto) { return [&](Pos pos, const std::string&) { return pos == above; }; });
    EXPECT_EQ(dig_with("cottages:pitchfork", "air"), "air");
}

TEST_F(CottagesTest, ThePitchforkStandsAsWornAsItIs) {
    const ItemStack worn("cottages:pitchfork wear=20000");
    set({3, 10, 3}, "default:stone");
    EXPECT_EQ(place(worn, face({3, 10, 3}, {1, 0, 0})), worn);  // it needs ground below
    EXPECT_TRUE(place(worn, face({3, 8, 3}, {0, 1, 0})).empty());
    EXPECT_EQ(name(HERE), "cottages:pitchfork_placed");
    EXPECT_TRUE(engine.building.dig(HERE, *alice));
    EXPECT_EQ(alice->wielded(), worn);

    // A pitchfork that falls on a torch drops as an item and keeps its wear.
    set(HERE, "default:torch", 1);
    set(HERE.above(), "default:stone");
    EXPECT_TRUE(place(worn, face(HERE.above())).empty());
    // Takes away the support, so that the pitchfork falls onto the torch.
    engine.building.dig(HERE.above());
    wait(2);
    EXPECT_TRUE(lies(worn));

    // The pitchfork is only placed in air. It doesn't replace grass.
    set(HERE, "default:grass_1");
    EXPECT_EQ(place(worn, face(HERE)), worn);
    EXPECT_EQ(name(HERE), "default:grass_1");
}

// ---- Roads

TEST(Roads, AreDrawnAsTheSettingSays) {
    // Capitals in the setting don't matter, and an unknown word gives the same 35 nodes as "mesh".
    const std::map<std::string, int> modes{{"flat", 4},          {"nodebox", 6}, {"mesh", 35},
                                           {"mesh_incl_45", 60}, {"Nodebox", 6}, {"muddy", 35}};
    for (const auto& [mode, count] : modes) {
        // Declared before the engine and so destroyed after it: the world's folder lasts as long
        // as the engine that uses it.
        const TemporaryFolder folder;
        Engine engine({.world = folder.path,
                       .generator = "bare",
                       .scripted = true,
                       .settings = {{"cottages_feldweg_mode", mode}}});
        PlayerApi player_api{engine};
        Default default_{engine, player_api};
        Stairs stairs{engine};
        const Cottages cottages{engine, default_, stairs};

        const auto& names = engine.content.names();
        const auto is_road = [](const std::string& name) { return name.starts_with("cottages:feldweg"); };
        EXPECT_EQ(std::count_if(names.begin(), names.end(), is_road), count) << mode;
    }
}

}  // namespace
}  // namespace hearthvale
