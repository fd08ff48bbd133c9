/*
 * Plays out who looks into a chest and what happens to it meanwhile, then checks the node's name,
 * its stacks or the player's form. The helpers act as a player would, by clicking, sending forms
 * and moving stacks. Waiting 0.3 seconds outlasts the 0.2 seconds of a lid, so pending lid steps
 * are done after it; shorter waits, or none, test what happens in between.
 */
#include "mods/game_test.h"

#include "engine/play/rules.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

constexpr Pos CHEST{3, 9, 3};

struct ChestTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Player* bob = nullptr;

    ChestTest() {
        start();
        bob = join("bob");
        set(CHEST, "default:chest");
    }
    void open(Player* player, Pos pos = CHEST) { engine.player_actions.place(*player, face(pos)); }
    void close(Player* player) { engine.forms.submit(*player, {{"quit", "true"}}); }
    Inventory& main(Pos pos = CHEST) { return engine.map.meta(pos).inventory(); }
    // Asks for up to 99 items of the first slot and returns how many came, so 0 means that the
    // chest refused.
    int take(Player* player) {
        return engine.player_actions.move(*player, {InventoryPlace::Owner::node, CHEST, "", "main"}, 1, {}, 8, 99);
    }
};

TEST_F(ChestTest, LidStaysOpenUntilTheLastPlayerLooksAway) {
    open(alice);
    open(bob);
    wait(0.3);
    EXPECT_EQ(name(CHEST), "default:chest_open");
    close(alice);
    wait(0.3);
    EXPECT_EQ(name(CHEST), "default:chest_open");
    close(bob);
    // bob's closing has already planned the lid's fall. When it is due, alice is on record again
    // and the lid stays up.
    open(alice);  // before the lid is down
    wait(0.3);
    EXPECT_EQ(name(CHEST), "default:chest_open");

    set({5, 9, 3}, "default:chest", 2);
    open(alice, {5, 9, 3});  // stops looking into the first chest
    wait(0.3);
    EXPECT_EQ(name(CHEST), "default:chest");
    engine.players.leave(*alice);
    wait(0.3);
    EXPECT_EQ(name({5, 9, 3}), "default:chest");
    EXPECT_EQ(param2({5, 9, 3}), 2);
}

TEST_F(ChestTest, LidClosesWithItsForm) {
    const Pos other{5, 9, 3};
    set(other, "default:chest");
    const auto look_into = [&](Pos pos) {
        open(alice, pos);
        wait(0.3);
        EXPECT_EQ(name(pos), "default:chest_open");
    };
    look_into(CHEST);
    engine.forms.show("alice", "test:letter", "");
    wait(0.3);
    EXPECT_EQ(name(CHEST), "default:chest");

    // The end of the first form doesn't close the chest that alice has opened meanwhile.
    for (const Pos next : {other, CHEST}) {
        // The first form is still up when alice clicks again, so the next `close` ends that one
        // while the second opening waits for its lid. The second must then show its own form and
        // need a `close` of its own.
        look_into(CHEST);
        open(alice, next);
        close(alice);
        wait(0.3);
        EXPECT_EQ(name(next), "default:chest_open");
        close(alice);
        wait(0.3);
        EXPECT_EQ(name(next), "default:chest");
    }

    // After 0.3 seconds the form is up when alice dies; after 0.1 it is still pending, and her
    // death has to cancel it.
    for (const double looks : {0.3, 0.1}) {
        open(alice);
        wait(looks);
        alice->set_hp(0);
        wait(0.5);
        EXPECT_EQ(name(CHEST), "default:chest");
        EXPECT_EQ(engine.forms.open("alice"), nullptr) << "nothing covers what the dead see";
        alice->set_hp(20);
    }
}

TEST_F(ChestTest, LidClosesWhenItsLandIsBack) {
    const auto everybody_goes = [&](double x) {
        for (Player* player : {alice, bob}) player->set_position({x, 8.5, 0});
        wait(40, 1);
    };
    open(alice);
    wait(0.3);
    everybody_goes(200);
    EXPECT_FALSE(engine.map.loaded(CHEST));
    // The record goes while the land is unloaded, so it is the load action that closes the lid on
    // the return.
    close(alice);
    wait(0.3);
    everybody_goes(0);
    EXPECT_EQ(name(CHEST), "default:chest");
}

TEST_F(ChestTest, WhatReplacedTheChestMeanwhileStays) {
    open(alice);
    wait(0.3);
    close(alice);
    set(CHEST, "default:stone");
    wait(0.3);
    EXPECT_EQ(name(CHEST), "default:stone");
}

TEST_F(ChestTest, OnlyWhatIsThinOnTopLetsTheLidOpen) {
    const std::pair<const char*, bool> cases[] = {{"air", true},
                                                  {"default:sign_wall_wood", true},
                                                  {"default:torch", false},
                                                  {"default:stone", false},
                                                  {"nobody:knows", false}};
    for (const auto& [above, opens] : cases) {
        set(CHEST.above(), above);
        EXPECT_EQ(default_.chest.chest_lid_obstructed(CHEST), !opens) << above;
    }
}

TEST_F(ChestTest, StacksThatTheFormHidesComeForward) {
    // The count equals the slot number, so a stack tells where it came from. Those in slots 1 and
    // 3 stay, and those from 20 and 32 fill the gaps at 2 and 4.
    for (const int slot : {1, 3, 20, 32}) main().set("main", slot, ItemStack("default:stone", slot));
    open(alice);
    wait(0.3);
    for (const auto& [slot, count] : {std::pair{1, 1}, {2, 20}, {3, 3}, {4, 32}, {20, 0}, {32, 0}})
        EXPECT_EQ(main().get("main", slot).count, count) << slot;
}

TEST_F(ChestTest, LockedChestServesItsOwnerAndWhoHoldsItsKey) {
    // The locked chest is placed by alice instead of set, so that the callback for placing makes
    // her the owner.
    engine.map.remove(CHEST);
    EXPECT_TRUE(place("default:chest_locked", face(CHEST.below())).empty());
    main().set("main", 1, ItemStack("default:diamond", 3));

    alice->set_wielded(ItemStack("default:skeleton_key", 2));
    engine.player_actions.use(*alice, face(CHEST));
    // The first use puts a key into slot 2 and leaves one skeleton key; the second turns that into
    // an equal key, as the chest keeps its first secret.
    engine.player_actions.use(*alice, face(CHEST));
    const ItemStack key = alice->wielded();
    EXPECT_EQ(key.name, "default:key");
    EXPECT_EQ(key.text("description"), "Key to alice's Locked Chest");
    EXPECT_EQ(key.text("secret").size(), 16U);
    EXPECT_TRUE(alice->items().contains("main", ItemStack("default:key", 2)));
    EXPECT_EQ(alice->items().get("main", 2), key);

    bob->set_wielded("default:skeleton_key");
    engine.player_actions.use(*bob, face(CHEST));
    EXPECT_EQ(bob->wielded().name, "default:skeleton_key");

    ItemStack other_key = key, old_key("default:key");
    other_key.set_text("secret", "0123456789abcdef");
    // An old key keeps its secret as JSON in a single field, and has to open the chest like a new
    // one.
    old_key.set_text("", "{\"secret\": \"" + key.text("secret") + "\"}");
    for (const auto& [held, taken] :
         {std::pair{ItemStack(), 0}, {other_key, 0}, {ItemStack("default:key"), 0}, {key, 3}, {old_key, 3}}) {
        main().set("main", 1, ItemStack("default:diamond", 3));
        bob->set_wielded(held);
        open(bob);
        EXPECT_EQ(default_.chest.open_chests.contains("bob"), taken > 0) << held.to_text();
        EXPECT_EQ(take(bob), taken) << held.to_text();
        bob->controls.sneak = true;  // uses the key without opening the lid
        engine.forms.close("bob", "default:chest_locked");
        open(bob);
        EXPECT_EQ(engine.forms.open("bob") && engine.forms.open("bob")->name == "default:chest_locked", taken > 0)
            << held.to_text();
        bob->controls.sneak = false;
        bob->set_wielded({});
        // No chest form was closed in this round, so the record is still there and would count in
        // the next one.
        default_.chest.open_chests.clear();
        alice->inventory()->set("main", 8, {});
        bob->inventory()->set("main", 8, {});
    }
}

TEST_F(ChestTest, LockWithoutSecretOpensToNoKey) {
    set(CHEST, "default:chest_locked");
    // Set without being placed, the chest has an owner but no secret, and the key has none either.
    // Two missing secrets must not count as a match.
    engine.map.meta(CHEST).set("owner", "alice");
    bob->set_wielded("default:key");
    bob->controls.sneak = true;
    open(bob);
    EXPECT_FALSE(engine.forms.open("bob"));
}

TEST_F(ChestTest, BlastHandsOutAllThatAClosedChestHolds) {
    // This slot lies beyond those that the form shows, to prove that the blast empties the whole
    // list.
    main().set("main", 30, "default:diamond 2");
    const auto drops = engine.map.def(CHEST).on_blast(CHEST, 1);
    EXPECT_EQ(drops, (std::vector<ItemStack>{"default:diamond 2", "default:chest"}));
    EXPECT_EQ(name(CHEST), "air");

    set(CHEST, "default:chest_locked");
    EXPECT_TRUE(engine.map.def(CHEST).on_blast(CHEST, 1).empty());
    EXPECT_EQ(name(CHEST), "default:chest_locked");
}

TEST_F(ChestTest, OldChestsKeepTheirContents) {
    // Builds a chest as older worlds left it. The leading empty slot proves that positions are
    // kept: the diamonds have to stay in slot 2.
    main().set_list("default:chest", {{}, "default:diamond 2"});
    main().remove_list("main");
    engine.map.meta(CHEST).set("formspec", "size[8,9]");
    const auto& actions = engine.actions.at_load();
    const auto upgrade =
        std::find_if(actions.begin(), actions.end(), [](auto& a) { return a.name == "default:upgrade_chest_v2"; });
    upgrade->action(CHEST, engine.map.get(CHEST));
    EXPECT_EQ(main().get("main", 2), ItemStack("default:diamond 2"));
    EXPECT_EQ(main().size("main"), 32);
    EXPECT_EQ(main().size("default:chest"), 0);
    EXPECT_EQ(engine.map.meta(CHEST).text("formspec"), "");
}

}  // namespace
}  // namespace hearthvale
