/*
 * Tests store_things on a box in a running game, through the same inventory moves, forms and
 * digging that players use. The fixture registers one node for each kind of blast, starts the game
 * and places the box that explosions destroy, with alice as its owner. The store's callbacks count
 * in the fixture, so a test can tell whether a rule was asked and whether a change was reported.
 */
#include "mods/default/store.h"

#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

constexpr Pos BOX{3, 9, 3};

// A box that belongs to alice. Its list "safe" takes only diamonds.
struct StoreTest : GameTest {
    // Members are constructed in the order of their declaration, and default_ needs player_api, so
    // this has to come first.
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    // `changes` counts calls of on_change, and `questions` counts calls of `accepts`.
    int changes = 0, questions = 0;

    StoreTest() {
        Store store{
            .lists = {{"main", 2}, {"safe", 1}},
            .infotext = "Box",
            .form = "size[8,3]",
            .may_use = default_.its_owner,
            .accepts =
                [this](Pos, const StackMove& m) {
                    ++questions;
                    return m.to != "safe" || m.stack.name == "default:diamond";
                },
            .on_change = [this](Pos, const StackMove&) { ++changes; },
            .log = {"moves stuff in box", "moves @1 to box", "takes @1 from box"},
        };
        for (const auto blast : {Store::destroys, Store::hands_out, Store::spares}) {
            ItemDef def;
            def.groups = {{"oddly_breakable_by_hand", 3}};
            store.blast = blast;
            store.dug_with_contents = blast == Store::spares;
            // The store is passed by value, so changing it in the next round doesn't affect the
            // nodes that are already defined.
            default_.store_things(def, store);
            // The number is the value of the enum: "test:box0" is destroyed, "test:box1" hands out
            // its items and "test:box2" is spared.
            engine.content.register_node("test:box" + std::to_string(blast), def);
        }
        start();
        make(Store::destroys);
    }
    void make(Store::Blast blast) {
        set(BOX, "test:box" + std::to_string(blast));
        engine.map.meta(BOX).set("owner", "alice");
    }
    InventoryPlace in(const std::string& list) { return {InventoryPlace::Owner::node, BOX, "", list}; }
    // Asks for up to 99 items from slot 1 to slot 1. The result is what got through, such as 5 for
    // a stack of five stones or 0 for a refusal.
    int move(Player* player, const InventoryPlace& from, const InventoryPlace& to) {
        return engine.player_actions.move(*player, from, 1, to, 1, 99);
    }
};

TEST_F(StoreTest, ServesWhoMayUseItWithWhatBelongsThere) {
    EXPECT_EQ(engine.map.meta(BOX).text("infotext"), "Box");
    engine.player_actions.place(*alice, face(BOX));
    EXPECT_EQ(engine.forms.open("alice")->text, "size[8,3]");

    Player* bob = join("bob");
    bob->set_wielded("default:diamond");
    EXPECT_EQ(move(bob, {}, in("main")), 0);
    EXPECT_EQ(questions, 0) << "it is nothing to him";
    alice->set_wielded("default:stone 5");
    EXPECT_EQ(move(alice, {}, in("safe")), 0);
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(move(alice, {}, in("main")), 5);
    EXPECT_EQ(engine.log.lines().back().text, "alice moves default:stone to box at (3,9,3)");
    // Moves within the box are checked as well, so stone can't reach "safe" by way of "main".
    EXPECT_EQ(move(alice, in("main"), in("safe")), 0);
    EXPECT_EQ(move(bob, in("main"), {}), 0);
    EXPECT_FALSE(engine.building.dig(BOX, *alice)) << "it isn't empty";
    EXPECT_EQ(move(alice, in("main"), {}), 5);
    EXPECT_EQ(engine.log.lines().back().text, "alice takes default:stone from box at (3,9,3)");
    // Five stones went in and came out again, which makes two changes. Refused moves don't count.
    EXPECT_EQ(changes, 2);
    // The box is empty by now, so what stops bob is may_use, which stands in for the missing
    // may_dig.
    EXPECT_FALSE(engine.building.dig(BOX, *bob));
    EXPECT_TRUE(engine.building.dig(BOX, *alice));
}

TEST_F(StoreTest, GoesWithItsContentsWhereItMay) {
    EXPECT_FALSE(engine.map.def(BOX).on_blast);
    make(Store::hands_out);
    engine.map.meta(BOX).inventory().set("safe", 1, "default:diamond 2");
    // The box has no drop of its own, so its name follows the contents.
    EXPECT_EQ(engine.map.def(BOX).on_blast(BOX, 1), (std::vector<ItemStack>{"default:diamond 2", "test:box1"}));
    EXPECT_EQ(name(BOX), "air");
    make(Store::spares);
    engine.map.meta(BOX).inventory().set("safe", 1, "default:diamond 2");
    EXPECT_TRUE(engine.map.def(BOX).on_blast(BOX, 1).empty());
    EXPECT_EQ(name(BOX), "test:box2");
    // The diamonds are still inside, but this kind of box was registered with dug_with_contents.
    EXPECT_TRUE(engine.building.dig(BOX, *alice));
}

}  // namespace
}  // namespace hearthvale
