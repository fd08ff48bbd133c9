/*
 * Runs the appliances in a simulated game and compares the nodes, inventories, metadata and sounds
 * that come of it. A test usually puts an appliance at HERE, hands it items as the player alice,
 * lets game time pass with wait(), and looks at the node again. Waits within a test add up, and
 * many are just over or just under a limit, so changing one moves the checks that follow it. Texts
 * such as "toaster 3" give the node's name and its param2, which shows that a change of state
 * keeps the facing.
 */
#include "mods/homewares/homewares_test.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

struct AppliancesTest : HomewaresGame {
    AppliancesTest() {
        // The tests set this flame themselves, so an empty definition is enough. Both
        // registrations come before start(), so that the nodes are known when the game begins.
        engine.content.register_node("fire:basic_flame", {});
        register_grills(homewares);
        start();
    }
    // Returns the sounds that have started and ended since the previous call, such as "+music -music".
    std::string sounds() {
        std::string text;
        // Taking the events empties the feed, so a bare call to sounds() serves to drop what came
        // before the part under test.
        for (const Event& event : engine.feed.take()) {
            if (const auto* played = std::get_if<SoundEvent>(&event)) text += "+" + played->sound.name + " ";
            if (const auto* stopped = std::get_if<StopEvent>(&event)) text += "-" + stopped->name + " ";
        }
        return text;
    }
    // Puts an item into the appliance as a player does, and returns how many were accepted.
    int fill(const std::string& list, const ItemStack& item) {
        // The item goes into the wielded slot and the move takes it from slot 1, so the two have
        // to be the same slot.
        alice->set_wielded(item);
        return engine.player_actions.move(*alice, {}, 1, node_list(list), 1, item.count);
    }
    // Asks for a full stack of 99, whatever the slot holds, and puts it into slot 9 of the
    // player's inventory, away from the slot that fill() uses.
    int take(const std::string& list) { return engine.player_actions.move(*alice, node_list(list), 1, {}, 9, 99); }
    static InventoryPlace node_list(const std::string& list) {
        return {.owner = InventoryPlace::Owner::node, .pos = HERE, .list = list};
    }
    int amount(const std::string& list) { return inventory().get(list, 1).count; }
    const std::string& text(const std::string& key) { return engine.map.meta(HERE).text(key); }
};

TEST_F(AppliancesTest, TheOvenCooksAnItemInThreeSeconds) {
    put("oven");
    EXPECT_EQ(fill("input", "default:dirt"), 0);
    EXPECT_EQ(fill("input", "default:ice 5"), 5);
    // A round lasts 3.05 seconds. In the third, 6.1 + 2.05 = 8.15 seconds have passed, so two
    // items are done and the third is two of its three seconds along, which the form shows as 66
    // percent, rounded down.
    for (const int cooked : {0, 1, 2}) {
        EXPECT_EQ(amount("output"), cooked);
        wait(2.05);
        EXPECT_NE(text("formspec").find("lowpart:66"), std::string::npos);
        EXPECT_EQ(amount("output"), cooked);
        wait(1);
    }
    // After 9.15 seconds three of the five pieces are done, so the oven still holds items and
    // can't be dug. The other two need less than the 8 seconds that follow.
    EXPECT_EQ(dig(), ItemStack("refused"));
    wait(8);
    EXPECT_EQ(inventory().get("output", 1), ItemStack("default:water_source 5"));
    EXPECT_FALSE(engine.map.timer_left(HERE));
    EXPECT_EQ(text("cooking_time"), "0");

    // When there is no room for the result, the oven cooks nothing.
    inventory().set("output", 1, "default:ice");
    fill("input", "default:ice 2");
    wait(7);
    // Two pieces would have been done after 6 seconds, but ice lies in the output slot and water
    // can't be stacked on it, so the input stays whole.
    EXPECT_EQ(amount("input"), 2);
    inventory().set("output", 1, {});
    wait(8);
    EXPECT_EQ(amount("output"), 2);

    // The oven complains about missing food only at the moment when an item would have been done.
    for (const auto& [seconds, complains] : {std::pair{1.05, false}, {2.05, true}}) {
        fill("input", "default:ice");
        wait(seconds);
        take("input");
        // Drops earlier messages, so that the next call returns only those of the last 1.5
        // seconds.
        told();
        wait(1.5);
        EXPECT_EQ(!told().empty(), complains);
    }
    inventory().set("input", 1, "default:ice 3");
    // The two pieces of water are left from the check for room above, as the interrupted rounds
    // cooked nothing. A blast yields the contents as well as the oven itself.
    const std::vector<ItemStack> left{"default:ice 3", "default:water_source 2", "homewares:oven"};
    EXPECT_EQ(engine.map.def(HERE).on_blast(HERE, 1), left);
    EXPECT_EQ(name(HERE), "air");
}

TEST_F(AppliancesTest, TheFireplaceBurnsFuel) {
    // With a burning time of 1 and a quarter used up in a run, one stick lasts four runs.
    engine.recipes.add({.type = "fuel", .recipe = {{"default:stick"}}, .burntime = 1});
    put("fireplace", 2);
    inventory().set("fuel", 1, "default:stick 2");
    const auto state = [&] {
        act("Burn what lies in fireplaces", HERE);
        return there() + ": " + text("infotext");
    };
    const std::string lit = "fireplace_on 2: Fireplace active: ";
    // The first run only takes a stick, so the fireplace is still cold. The fifth burns the last
    // quarter and takes the second stick without writing a new text, hence 75% twice. The ninth
    // finds no fuel and puts the fire out.
    for (const std::string& next :
         {std::string("fireplace 2: Fireplace"), lit + "25%", lit + "50%", lit + "75%", lit + "75%", lit + "25%",
          lit + "50%", lit + "75%", std::string("fireplace 2: Put more wood in the fireplace!")})
        EXPECT_EQ(state(), next);
    // Dirt is no fuel: it stays in the slot, where it keeps the fireplace from being dug, and the
    // text doesn't change.
    inventory().set("fuel", 1, "default:dirt");
    EXPECT_EQ(state(), "fireplace 2: Put more wood in the fireplace!");
    EXPECT_EQ(dig(), ItemStack("refused"));
}

TEST_F(AppliancesTest, AFridgeHasAFreezer) {
    const Pos above = HERE.above(), floor = HERE.below();
    const std::string fridge = "homewares:fridge_red";
    const auto stands = [&] { return there() + ", " + there(above); };
    set(above, "default:stone");
    // A fridge needs two free nodes. If the upper one is taken, even by the top of another fridge,
    // nothing is placed and the item comes back.
    EXPECT_EQ(place(fridge, face(floor)), ItemStack(fridge));
    EXPECT_EQ(stands(), "air 0, default:stone 0");
    set(above, "homewares:fridge_top_red");
    EXPECT_EQ(place(fridge, face(floor)), ItemStack(fridge));
    EXPECT_EQ(stands(), "air 0, fridge_top_red 0");
    engine.map.remove(above);

    alice->rotation.y = 0;
    EXPECT_TRUE(place(fridge, face(floor)).empty());
    EXPECT_EQ(stands(), "fridge_red 0, fridge_top_red 0");
    inventory(above).set("dst", 8, "default:ice");
    // The ice lies in the upper half, yet it keeps the lower half from being dug.
    EXPECT_EQ(dig(), ItemStack("refused"));
    engine.map.remove(HERE);  // without digging, which would be refused
    EXPECT_EQ(stands(), "air 0, fridge_top_red 0");
    const std::vector<ItemStack> left{"default:ice", "homewares:fridge_top_red"};
    EXPECT_EQ(engine.map.def(above).on_blast(above, 1), left);
    place(fridge, face(floor));
    alice->controls.sneak = true;  // so that clicks don't open their forms
    // One blow on either half turns both by one step, so the two blows lead from 0 to 2.
    for (const Pos part : {HERE, above}) place("homewares:hammer", face(part));
    EXPECT_EQ(stands(), "fridge_red 2, fridge_top_red 2");
    inventory(above).set("src", 1, "default:ice");
    place("homewares:hammer", face(HERE));
    EXPECT_EQ(stands(), "fridge_red 2, fridge_top_red 2") << "it isn't empty";
    inventory(above).set("src", 1, {});
    set(above.above(), "default:sand");
    EXPECT_EQ(dig(), ItemStack(fridge));
    EXPECT_EQ(stands(), "air 0, air 0");
    EXPECT_EQ(name(above.above()), "air") << "what lay on it falls";
}

TEST_F(AppliancesTest, TheFreezerMakesIceOfWater) {
    put("fridge_top_blue");
    for (const char* water : {"bucket:bucket_water", "bucket:bucket_river_water"}) {
        inventory().set_list("dst", Inventory::List(8));
        // Players can't put anything into the output list, not even what the input list accepts.
        EXPECT_EQ(fill("dst", water), 0);
        EXPECT_EQ(fill("src", water), 1);
        EXPECT_TRUE(inventory().empty("dst"));
        wait(1.1);
        EXPECT_TRUE(inventory().empty("src"));
        EXPECT_TRUE(inventory().contains("dst", "default:ice"));
        EXPECT_TRUE(inventory().contains("dst", "bucket:bucket_empty"));
    }
    // Water gives ice and an empty bucket, which need two slots here. With only one free, neither
    // is made and the water stays in the input.
    inventory().set_list("dst", Inventory::List(8, ItemStack("default:dirt 99")));
    inventory().set("dst", 1, {});  // room for only one of the two results
    fill("src", "bucket:bucket_water");
    wait(1.1);
    EXPECT_EQ(amount("src"), 1);
    EXPECT_EQ(amount("dst"), 0);
}

TEST_F(AppliancesTest, BreadIsToasted) {
    put("toaster", 3);
    const std::string slice = "homewares:breadslice";
    // The toaster takes two slices or none: a single one stays in the hand, and of five, three are
    // left.
    EXPECT_EQ(use(slice, face(HERE)).count, 1);
    EXPECT_EQ(use(slice + " 5", face(HERE)).count, 3);
    EXPECT_EQ(there(), "toaster_with_breadslice 3");
    EXPECT_EQ(dig(), ItemStack("refused"));
    punch({});
    EXPECT_TRUE(heard("toaster"));
    wait(5.5);
    // A punch while it is toasting changes nothing. The toast is ready between 5.5 and 6.2 seconds
    // after the first punch.
    punch({});
    EXPECT_EQ(there(), "toaster_toasting_breadslice 3");
    wait(0.7);
    EXPECT_EQ(there(), "toaster_with_toast 3");

    Inventory& hers = *alice->inventory();
    hers.set_list("main", Inventory::List(32, ItemStack("default:dirt 99")));
    hers.set("main", 9, "homewares:toast 98");
    // Two pieces of toast don't fit on 98, as a stack ends at 99, but they do fit on 97. The
    // punching hand holds a full stack of dirt, so it offers no room either.
    punch("default:dirt 99");
    EXPECT_EQ(hers.get("main", 9).count, 98) << "both or none";
    hers.set("main", 9, "homewares:toast 97");
    punch("default:dirt 99");
    EXPECT_EQ(hers.get("main", 9).count, 99);
    EXPECT_EQ(there(), "toaster 3");

    engine.map.remove(HERE);
    place("homewares:toaster_toasting_breadslice", face(HERE.below()));  // as a blast throws it out
    wait(6.1);
    EXPECT_EQ(name(HERE), "homewares:toaster_with_toast");
}

TEST_F(AppliancesTest, TelevisionsAndStereosPlay) {
    put("tv_off", 1);
    // Drops the sounds of placing the set, so that the loop hears only those of the clicks.
    sounds();
    const std::pair<const char*, const char*> channels[] = {{"tv_rainbow 1", "+hwr_rainbow "},
                                                            {"tv_blast 1", "-hwr_rainbow +hwr_blast "},
                                                            {"tv_static 1", "-hwr_blast +hwr_static "},
                                                            {"tv_cube 1", "-hwr_static +hwr_glass "},
                                                            {"tv_off 1", "-hwr_glass "},
                                                            {"tv_rainbow 1", "+hwr_rainbow "}};
    // The old channel's sound has to end before the next one starts. The sixth click shows that
    // the round begins again after "off".
    for (const auto& [state, sound] : channels) {
        click();
        EXPECT_EQ(there(), state);
        EXPECT_EQ(sounds(), sound);
    }
    EXPECT_EQ(dig(), ItemStack("homewares:tv_off"));
    EXPECT_EQ(sounds(), "-hwr_rainbow ");

    put("stereo");
    for (const char* sound : {"+radio_static ", "-radio_static ", "+radio_static "}) {
        click();
        EXPECT_EQ(sounds(), sound);
    }
    // Removing the node without digging must also stop the sound, or it would play on with no
    // stereo there.
    engine.map.remove(HERE);
    EXPECT_EQ(sounds(), "-radio_static ");
}

TEST_F(AppliancesTest, TheSmokeDetectorFindsFire) {
    const std::string begins = "+hwr_smoke_detector ", ends = "-hwr_smoke_detector ";
    // This is the farthest place the detector watches: 20 nodes away along each axis. A flame one
    // node further along x goes unnoticed for 12 seconds, though one at the corner is found within
    // 10.
    const Pos corner = HERE + Pos{20, 20, -20};
    place("homewares:smoke_detector", face(HERE.below()));
    ASSERT_TRUE(engine.map.loaded(corner));
    set(corner + Pos{1, 0, 0}, "fire:basic_flame");
    wait(12);
    EXPECT_EQ(there(), "smoke_detector 0");
    set(corner, "fire:basic_flame");
    sounds();
    wait(10);
    EXPECT_EQ(there(), "smoke_detector_on 0");
    EXPECT_EQ(sounds(), begins);
    // Two clicks end the sound only once. It comes back by itself between 2.8 and 3.3 seconds
    // later, as the fire is still burning.
    click();
    click();
    wait(2.8);
    EXPECT_EQ(sounds(), ends);
    wait(0.5);
    EXPECT_EQ(sounds(), begins);
    engine.map.remove(corner);
    wait(1.5);
    EXPECT_EQ(sounds(), ends);
    EXPECT_EQ(there(), "smoke_detector 0");

    set(corner, "fire:basic_flame");
    wait(11);
    sounds();
    engine.map.remove(HERE);
    EXPECT_EQ(sounds(), ends);
}

TEST_F(AppliancesTest, TheLidOfAGrillHidesItsFire) {
    const Pos lid = HERE.above();
    const auto stands = [&] { return there() + ", " + there(lid); };
    put("grill");
    click();
    EXPECT_EQ(there(), "grill_on 0");
    put("grill2");
    EXPECT_EQ(stands(), "grill2 0, grill2_top 0");
    // The base switches the fire and the lid only hides or shows it. Under a closed lid a lit
    // grill is the "nolight" node, and each move of the lid swaps it with "grill2_on". With the
    // lid open, the last click lights it as "grill2_on" at once.
    const std::pair<Pos, const char*> clicks[] = {
        {HERE, "grill2_on_nolight 0, grill2_top 0"}, {lid, "grill2_on 0, grill2_top_open 0"},
        {lid, "grill2_on_nolight 0, grill2_top 0"},  {lid, "grill2_on 0, grill2_top_open 0"},
        {HERE, "grill2 0, grill2_top_open 0"},       {HERE, "grill2_on 0, grill2_top_open 0"}};
    for (const auto& [clicked, state] : clicks) {
        click(clicked);
        EXPECT_EQ(stands(), state);
    }
    EXPECT_EQ(dig(), ItemStack("homewares:grill2"));
    EXPECT_EQ(stands(), "air 0, air 0");
}

}  // namespace
}  // namespace hearthvale
