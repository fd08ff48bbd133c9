/*
 * Tests `PlayerActions::move` between alice's own inventory, a chest and a detached inventory,
 * with guards that limit, refuse or give without end. The fixture's `move` empties `story` before
 * it acts, so `story` then holds the guards and events of that one move in their order. The
 * returned counts and the texts of the stacks show what really went over. The last two cases take
 * crafted items from the preview.
 */
#include "engine/play/play_test.h"

namespace hearthvale {

// Near alice stands a chest with the lists "main" and "side". The calls of its guards and events are written to
// `story`. It gives and takes at most `most` items at a time.
class InventoryMovesTest : public PlayTest {
protected:
    void SetUp() override {
        PlayTest::SetUp();
        ItemDef chest;
        // The calls read `most` when a guard is asked, so a test can change it between two moves.
        const auto guard = [this](const char* name) {
            return [this, name](Pos, const StackMove& move) {
                // For example, `put-0-main2-7? ` asks about putting 7 items into slot 2 of main;
                // the source is an empty list and slot 0.
                story += fmt::format("{}-{}{}-{}{}-{}? ", name, move.from, move.from_slot, move.to, move.to_slot,
                                     move.stack.count);
                return most;
            };
        };
        const auto event = [this](const char* name) {
            return [this, name](Pos, const StackMove& move) {
                story += fmt::format("{}-{}{}-{}{}-{}-{} ", name, move.from, move.from_slot, move.to, move.to_slot,
                                     move.stack.to_text(), move.player.name());
            };
        };
        // There is no move guard, so moves within the chest aren't bound by `most`.
        chest.allow_metadata_inventory_put = guard("put");
        chest.allow_metadata_inventory_take = guard("take");
        chest.on_metadata_inventory_put = event("put");
        chest.on_metadata_inventory_take = event("take");
        chest.on_metadata_inventory_move = event("move");
        node("test:chest", chest);
        set(here, "test:chest");
        inside().set_size("main", 2);
        inside().set_size("side", 1);
        alice->inventory()->set("main", 1, "a:a 10");
    }
    Inventory& inside() { return map.meta(here).inventory(); }
    int move(const InventoryPlace& from, int from_slot, const InventoryPlace& to, int to_slot, int count = 99) {
        story.clear();
        return actions.move(*alice, from, from_slot, to, to_slot, count);
    }

    // Must stand before `chest` and `side`, which are initialized from it.
    const Pos here{2, 1, 2};
    const InventoryPlace chest{.owner = InventoryPlace::Owner::node, .pos = here};
    const InventoryPlace side{.owner = InventoryPlace::Owner::node, .pos = here, .list = "side"};
    const InventoryPlace hers;
    std::string story;
    int most = 99;
};

TEST_F(InventoryMovesTest, GuardsLimitAndEventsTell) {
    most = 4;
    // She asks for 7 and the guard hears of 7, but the event tells the 4 it allowed, which leaves
    // her 6 of 10.
    EXPECT_EQ(move(hers, 1, chest, 2, 7), 4);
    EXPECT_EQ(story, "put-0-main2-7? put-0-main2-a:a 4-alice ");
    EXPECT_EQ(alice->wielded().to_text(), "a:a 6");
    EXPECT_EQ(move(chest, 2, side, 1, 3), 3);  // within one node: neither put nor taken
    EXPECT_EQ(story, "move-main2-side1-a:a 3-alice ");
    EXPECT_EQ(move(side, 1, hers, 2), 3);
    EXPECT_EQ(story, "take-side1-0-3? take-side1-0-a:a 3-alice ");
    most = 0;
    EXPECT_EQ(move(chest, 2, hers, 1), 0);
    EXPECT_EQ(inside().get("main", 2).to_text(), "a:a");
}

TEST_F(InventoryMovesTest, WhatCannotGoStays) {
    inside().set("main", 1, "a:a 95");
    EXPECT_EQ(move(hers, 1, chest, 1), 4);  // the stack's limit
    // From here on nothing moves: a full slot, a slot onto itself, slot 3 of a list of 2, an empty
    // source, a node that is no chest, and an unknown detached inventory.
    EXPECT_EQ(move(hers, 1, chest, 1), 0);
    EXPECT_EQ(move(hers, 1, hers, 1), 0);
    EXPECT_EQ(move(hers, 1, chest, 3), 0);
    EXPECT_EQ(move(hers, 2, chest, 2), 0);
    EXPECT_EQ(move(hers, 1, {.owner = InventoryPlace::Owner::node, .pos = {3, 1, 3}}, 1), 0);
    EXPECT_EQ(move(hers, 1, {.owner = InventoryPlace::Owner::detached, .name = "none"}, 1), 0);
    EXPECT_EQ(alice->wielded().to_text(), "a:a 6");
}

TEST_F(InventoryMovesTest, DifferentStacksChangePlacesWhereBothSidesAllow) {
    inside().set("main", 1, "a:b 5");
    EXPECT_EQ(move(hers, 1, chest, 1, 3), 0);  // only whole stacks
    most = 5;
    EXPECT_EQ(move(hers, 1, chest, 1), 0);
    EXPECT_EQ(move(chest, 1, hers, 1), 0);  // the chest refuses what it would get in exchange
    EXPECT_EQ(inside().get("main", 1).to_text(), "a:b 5");
    most = 10;
    EXPECT_EQ(move(hers, 1, chest, 1), 10);
    EXPECT_EQ(inside().get("main", 1).to_text(), "a:a 10");
    EXPECT_EQ(alice->wielded().to_text(), "a:b 5");
}

TEST_F(InventoryMovesTest, DetachedInventoriesMayBeEndlessAndPrivate) {
    DetachedInventory& catalogue = forms.detached("catalogue");
    catalogue.owner = "alice";
    catalogue.inventory.set_size("main", 1);
    catalogue.inventory.set("main", 1, "a:gold 7");
    const auto always = [](int count) { return [=](const StackMove&) { return count; }; };
    catalogue.allow_take = always(DetachedInventory::ENDLESS);
    catalogue.allow_put = always(0);
    const InventoryPlace place{.owner = InventoryPlace::Owner::detached, .name = "catalogue"};
    // The source stays full, so taking 7 twice gives 14 and leaves 7.
    EXPECT_EQ(move(place, 1, hers, 2), 7);
    EXPECT_EQ(move(place, 1, hers, 2), 7);
    EXPECT_EQ(alice->items().get("main", 2).to_text(), "a:gold 14");
    EXPECT_EQ(move(place, 1, hers, 1), 0);  // her stack would have to go into the catalogue
    EXPECT_EQ(catalogue.inventory.get("main", 1).to_text(), "a:gold 7");
    EXPECT_EQ(actions.move(*join("bob"), place, 1, hers, 1, 1), 0);
}

TEST_F(InventoryMovesTest, TheGridCraftsWhatIsTakenFromItsPreview) {
    recipes.add({.type = "shapeless",
                 .output = "a:slice 2",
                 .recipe = {{"a:bread", "a:knife"}},
                 .replacements = {{"a:knife", "a:knife"}}});
    const InventoryPlace grid{.list = "craft"}, preview{.list = "craftpreview"};
    alice->inventory()->set("main", 1, "a:bread 2");
    alice->inventory()->set("main", 2, "a:knife 2");
    move(hers, 1, grid, 5);
    move(hers, 2, grid, 3);
    EXPECT_EQ(alice->items().get("craftpreview", 1).to_text(), "a:slice 2");
    // The list counts from 0, so `at(4)` is slot 5, with both breads as they were before the
    // craft.
    actions.on_craft.add([](Player&, ItemStack& crafted, const Inventory::List& before) {
        crafted.set_text("from", before.at(4).to_text());
    });
    EXPECT_EQ(move(hers, 3, preview, 1), 0);
    EXPECT_EQ(move(preview, 1, hers, 1), 2);
    EXPECT_EQ(alice->wielded().to_text(), R"(a:slice 2 {from="a:bread 2"})");
    // One knife was used and came back as its own replacement. Of the 2 breads one is left, enough
    // for the preview to offer another craft.
    EXPECT_EQ(alice->items().get("craft", 3).to_text(), "a:knife 2");
    EXPECT_EQ(alice->items().get("craft", 5).to_text(), "a:bread");
    EXPECT_EQ(alice->items().get("craftpreview", 1).to_text(), "a:slice 2");
}

TEST_F(InventoryMovesTest, WhatAnIngredientLeavesBehindIsNeverLost) {
    recipes.add({.output = "a:butter", .recipe = {{"a:milk"}}, .replacements = {{"a:milk", "a:bucket"}}});
    // Set directly and not by a move, so no preview has been computed before the first take. The
    // craft works all the same, as it reads the grid.
    alice->inventory()->set("craft", 1, "a:milk 2");
    // The first craft leaves one milk in the slot, so the bucket goes to her main list, behind the
    // a:a and the butter. The second uses up the milk, and its bucket stays in the grid.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(move({.list = "craftpreview"}, 1, hers, 2), 1);
    EXPECT_EQ(alice->items().get("main", 3).to_text(), "a:bucket");
    EXPECT_EQ(alice->items().get("craft", 1).to_text(), "a:bucket");
}

}  // namespace hearthvale
