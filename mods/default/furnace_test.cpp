/*
 * Checks how a furnace uses up fuel, cooks, hands out leftovers and guards its slots. `put` moves
 * items in through a player's action, so the furnace's own rules decide about them, while a few
 * tests write to the inventory directly to set up a state. Time passes either through `cook`,
 * which calls the node's timer handler at once, or through `wait`, which lets the world run the
 * timer. The results are read back from the slots, the node name and the infotext, all of which
 * the handler has updated by the time it returns.
 */
#include "mods/game_test.h"

#include "engine/content/recipes.h"
#include "engine/play/rules.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

constexpr Pos FURNACE{3, 9, 3};

// Clay takes 10 s to become a brick, paper burns for 4 s and leaves a stick, coal burns for 40 s.
struct FurnaceTest : GameTest {
    // Must stand before `default_`, whose constructor takes a reference to it: members are built
    // in the order of their declaration.
    PlayerApi player_api{engine};
    Default default_{engine, player_api};

    FurnaceTest() {
        start();
        engine.recipes.add(
            {.type = "cooking", .output = "default:clay_brick", .recipe = {{"default:clay_lump"}}, .cooktime = 10});
        engine.recipes.add({.type = "fuel", .recipe = {{"default:coal_lump"}}, .burntime = 40});
        engine.recipes.add({.type = "fuel",
                            .recipe = {{"default:paper"}},
                            .burntime = 4,
                            .replacements = {{"default:paper", "default:stick"}}});
        set(FURNACE, "default:furnace", 1);
    }
    NodeMeta& meta() { return engine.map.meta(FURNACE); }
    int count(const std::string& list) {
        int sum = 0;
        for (const ItemStack& stack : meta().inventory().list(list)) sum += stack.count;
        return sum;
    }
    // Asks for 99 items, more than the tests ever hold, so the whole stack goes over if the slot
    // takes it. Returns how many were moved, 0 after a refusal.
    int put(const ItemStack& stack, const std::string& list, int slot = 1) {
        alice->set_wielded(stack);
        return engine.player_actions.move(*alice, {}, 1, {InventoryPlace::Owner::node, FURNACE, "", list}, slot, 99);
    }
    // Looks the definition up anew at each call, because the node changes between the cold and the
    // burning type.
    void cook(double seconds) { engine.map.def(FURNACE).on_timer(FURNACE, seconds); }
};

TEST_F(FurnaceTest, CooksStepByStepAsInOneLongStep) {
    // 12.5 s makes single calls run across the end of an item (10 s) and of a coal (40 s). All
    // three steps divide 100 exactly, so each round cooks for the same total.
    for (const double step : {1.0, 12.5, 100.0}) {
        set(FURNACE, "default:furnace", 1);
        put("default:clay_lump 20", "src");
        put("default:coal_lump 9", "fuel");
        for (double left = 100; left > 0; left -= step) cook(std::min(step, left));
        // 100 s at 10 s per brick. Coals are lit at 0, 40 and 80 s, which leaves 6 of 9.
        EXPECT_EQ(count("dst"), 10) << step;
        EXPECT_EQ(count("src"), 10) << step;
        EXPECT_EQ(count("fuel"), 6) << step;  // the third coal burns
        EXPECT_EQ(name(FURNACE), "default:furnace_active") << step;
        EXPECT_EQ(param2(FURNACE), 1);
    }
}

TEST_F(FurnaceTest, GoesOutWhenFuelOrWorkIsUsedUp) {
    put("default:clay_lump", "src");
    put("default:paper 2", "fuel");
    wait(9, 1);  // 8 seconds of fire aren't enough
    wait(2, 1);
    EXPECT_EQ(name(FURNACE), "default:furnace");
    // The progress of 8 s is lost when the fire goes out, hence 0% and not 80%.
    EXPECT_EQ(meta().text("infotext"), "Furnace inactive\n(Item: 0%; Fuel: Empty)");
    EXPECT_EQ(count("src"), 1);
    // Each paper leaves its stick when it is lit, not when it has burnt down.
    EXPECT_EQ(meta().inventory().get("dst", 1), ItemStack("default:stick 2"));
    EXPECT_FALSE(engine.map.timer_left(FURNACE));

    // The lump that didn't get done is still in its slot, so the new fuel lights the furnace
    // again.
    put("default:coal_lump 2", "fuel");
    wait(42, 1);  // one brick, then the coal burns to its end
    EXPECT_EQ(name(FURNACE), "default:furnace");
    EXPECT_EQ(count("fuel"), 1);
    // With nothing left to cook, the second coal isn't lit. A cold furnace with fuel in its slot
    // shows 0%, one without shows "Empty".
    EXPECT_EQ(meta().text("infotext"), "Furnace inactive\n(Item: Empty; Fuel: 0%)");
}

TEST_F(FurnaceTest, WhatCookingLeavesBehindIsKept) {
    engine.recipes.add({.type = "cooking",
                        .output = "default:clay",
                        .recipe = {{"default:book"}},
                        .cooktime = 5,
                        .replacements = {{"default:book", "default:stick"}}});
    // The first book still has one behind it, so its stick goes to the results, after the clay.
    // The last book frees the slot, and its stick stays there.
    put("default:book 2", "src");
    put("default:coal_lump", "fuel");
    cook(20);
    EXPECT_EQ(meta().inventory().get("src", 1), ItemStack("default:stick"));
    EXPECT_EQ(meta().inventory().get("dst", 1), ItemStack("default:clay 2"));
    EXPECT_EQ(meta().inventory().get("dst", 2), ItemStack("default:stick"));
}

TEST_F(FurnaceTest, FullOutputStopsTheWorkButNotTheFire) {
    meta().inventory().set_list("dst",
                                {"default:stone 99", "default:stone 99", "default:stone 99", "default:stone 99"});
    put("default:clay_lump 5", "src");
    put("default:coal_lump", "fuel");
    // Stops after 10 s, when the first brick finds no room. The other 990 s are dropped, so the
    // coal has burnt 10 of 40 s and shows 75%.
    cook(1000);
    EXPECT_EQ(count("src"), 5);
    EXPECT_EQ(name(FURNACE), "default:furnace_active");
    EXPECT_EQ(meta().text("infotext"), "Furnace active\n(Item: 100% (output full); Fuel: 75%)");
    meta().inventory().set("dst", 1, {});
    // The item was already done, so it needs no more time: the brick comes out first, and the
    // second then goes to the next lump.
    cook(1);
    EXPECT_EQ(count("src"), 4);
}

TEST_F(FurnaceTest, TakesOnlyWhatBelongsIntoASlot) {
    EXPECT_EQ(put("default:clay_lump 5", "fuel"), 0);
    EXPECT_EQ(put("default:clay_lump 5", "dst"), 0);
    EXPECT_EQ(put("default:coal_lump 5", "fuel"), 5);
    // Written while the coal was being accepted, since the source slot is empty. The timer hasn't
    // run yet and so hasn't replaced the text.
    EXPECT_EQ(meta().text("infotext"), "Furnace is empty");
    EXPECT_FALSE(engine.building.dig(FURNACE, *alice));
    // The new rule ignores the old one that it is handed and protects every position.
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    EXPECT_EQ(put("default:clay_lump 5", "src"), 0);
}

TEST_F(FurnaceTest, BlastHandsOutTheContentsLitOrNot) {
    for (const char* type : {"default:furnace", "default:furnace_active"}) {
        set(FURNACE, "default:furnace");
        // Swaps the node as the furnace itself does when it lights up, so that the slots made for
        // the cold node stay in use.
        engine.map.swap(FURNACE, id(type));
        meta().inventory().set("src", 1, "default:clay_lump 5");
        meta().inventory().set("dst", 2, "default:clay_brick 3");
        // The contents come first, then the node's own drop, which is the cold furnace for both
        // types.
        EXPECT_EQ(engine.map.def(FURNACE).on_blast(FURNACE, 1),
                  (std::vector<ItemStack>{"default:clay_lump 5", "default:clay_brick 3", "default:furnace"}));
        EXPECT_EQ(name(FURNACE), "air");
    }
}

}  // namespace
}  // namespace hearthvale
