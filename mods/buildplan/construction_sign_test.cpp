/*
 * Tests the construction sign from the player's side: they place it, press its buttons by handing
 * form fields to its handler, and then read the nodes around it, its metadata and its form. The
 * fixture stores a small hut plan that put_up() and choose() lead to, and `creative` decides
 * whether proceeding builds at once or sets up supports. Snapshots from land() taken before and
 * after a step show whether the land was left alone or came back. A sign with a chosen building
 * can't be dug until the work is finished or the player goes back, so rounds that reuse the place
 * end in that order.
 */
#include "mods/buildplan/construction_sign.h"

#include <filesystem>

#include "engine/base/facing.h"
#include "engine/terrain/terrain.h"
#include "mods/buildplan/plans_test.h"
#include "mods/buildplan/sign_test.h"

namespace hearthvale {
class SignTest : public PlansTest {
protected:
    static constexpr Pos SIGN{0, 9, 0};
    static constexpr Box AROUND{{-12, 5, -12}, {12, 16, 12}};

    // The hut has a floor of 15 cobble, a wall of 9 wood on one side and a single chest in a
    // corner. Being longer than wide and uneven, it shows a wrong rotation, and the tests count on
    // these numbers.
    SignTest() : PlansTest(WITH_SIGN) {
        BuildingRecord hut = create_fake_vm({3, 4, 5});
        Box{{0, 0, 0}, {2, 0, 4}}.for_each([&](Pos pos) { fake_vm_set_node_at(hut, pos, "default:cobble"); });
        Box{{0, 1, 4}, {2, 3, 4}}.for_each([&](Pos pos) { fake_vm_set_node_at(hut, pos, "default:wood"); });
        fake_vm_set_node_at(hut, {0, 1, 0}, "default:chest", 1);
        buildplan.save_restore.write_plan("schems/hut_1_0", hut.plan);
        buildplan.build_chest.add_building("schems/hut_1_0", {.entry = {.scm = "hut_1_0", .vxp_path = "schems/"}});
        buildplan.build_chest.add_entry({"main", "hut", "schems/hut_1_0"});
        // The rule reads the field at each call, so a test switches between building at once and
        // building by hand just by setting `creative`.
        engine.rules.is_creative.replace([this](auto) { return [this](const std::string&) { return creative; }; });
    }
    // The sign takes its direction from the yaw of the player who places it, which runs against
    // the count of facings: facing 1 needs -90 degrees. A failed ASSERT only leaves this helper,
    // not the test that called it.
    void put_up(int facing) {
        alice->rotation = {0, -facing * std::numbers::pi / 2, 0};
        place("buildplan:build", face(SIGN.below()));
        ASSERT_EQ(name(SIGN), "buildplan:build");
        ASSERT_EQ(param2(SIGN), facing);
    }
    // Calls the handler directly, so no form has to be open. Alice presses the button unless
    // another sender is given.
    void send(const Fields& fields, Player* sender = nullptr) {
        engine.content.item("buildplan:build").on_receive_fields(SIGN, "", fields, sender ? *sender : *alice);
    }
    // Walks down the menu one level per message, since the entry was added as the path main, hut,
    // plan. The last step stores the name of the plan at the sign.
    void choose() {
        send({{"selection", "main"}});
        send({{"selection", "hut"}});
        ASSERT_EQ(sign().text("building_name"), "schems/hut_1_0");
    }
    // Looked up anew on each call, because tests dig the sign up, place it again or unload it in
    // between.
    NodeMeta& sign() { return engine.map.meta(SIGN); }
    bool creative = false;

    // Returns all nodes around the sign, with their timers, metadata and inventories.
    std::map<Pos, std::string> land() {
        std::map<Pos, std::string> all;
        AROUND.for_each([&](Pos pos) {
            // The sign's own metadata changes with its form and its project, so it would make
            // every comparison fail.
            if (pos == SIGN) return;
            std::string& text = all[pos] = name(pos) + " " + std::to_string(param2(pos));
            // Notes only that a timer runs, not the time left, which would differ between two
            // snapshots.
            if (engine.map.timer_left(pos)) text += " waits";
            if (const NodeMeta* meta = engine.map.find_meta(pos)) {
                for (const auto& [key, value] : meta->texts()) text += " " + key + "=" + value;
                for (const auto& [list, stacks] : meta->inventory().lists()) text += list + shown(stacks);
            }
        });
        return all;
    }
};

TEST_F(SignTest, LandComesBackAsItWasOnEachSide) {
    AROUND.for_each([&](Pos pos) {
        // Gives the land layers that differ from the default stone, so that a restored node in the
        // wrong layer is noticed.
        if (pos.y < 9) set(pos, pos.y == 8 ? "default:dirt_with_grass" : "default:dirt");
        // The remainder of a negative sum is negative or zero in C++, so comparing with 0 also
        // works west and south of the sign: x -2 and z -1 give -3, and grass is set.
        if (pos.y == 9 && pos != SIGN && (pos.x + pos.z) % 3 == 0) set(pos, "default:grass_3");
    });
    for (const Pos pos : {Pos{2, 9, 2}, Pos{2, 9, -2}, Pos{-2, 9, 2}, Pos{-2, 9, -2}}) {
        set(pos, "default:chest");
        // One of the four chests lies in the building's area for each facing. With facing 1 the
        // area spans x 1 to 3 and z -4 to 0 and takes in (2,9,-2), so text and goods have to
        // survive the restoring each time.
        engine.map.meta(pos).set("infotext", "Old chest");
        engine.map.meta(pos).inventory().set("main", 2, "default:diamond 3");
    }
    // Likewise one sapling for each side, as (-2,9,1) for facing 3.
    for (const Pos pos : {Pos{1, 9, 2}, {2, 9, -1}, {-1, 9, -2}, {-2, 9, 1}}) set(pos, "default:sapling");
    creative = true;
    // Taken once for all four rounds, so damage left by one round also shows in the next ones.
    const auto before = land();
    for (int facing = 0; facing < 4; ++facing) {
        SCOPED_TRACE(facing);
        put_up(facing);
        choose();
        send({{"proceed_with_scaffolding", "Proceed"}});
        // The building lies behind the sign and extends to the right. Its lowest layer is at the height of the ground.
        const Pos ahead = facing_to_dir(facing), right = facing_to_dir(facing + 1);
        EXPECT_EQ(name(SIGN), "buildplan:build");
        // The plan is 3 wide and 5 long, and its long side runs across the front of the sign,
        // hence 3 steps ahead and 5 to the right.
        for (int depth = 1; depth <= 3; ++depth)
            for (int side = 0; side < 5; ++side)
                EXPECT_EQ(name(SIGN.below() + ahead * depth + right * side), "default:cobble");
        EXPECT_EQ(name(SIGN + ahead * 2), "default:wood") << "the wall on the left";
        // 3 * 5 nodes of floor and no more, so nothing was built outside the expected area.
        EXPECT_EQ(engine.map.find_in(AROUND, {"default:cobble"}).size(), 15u);

        send({{"restore_backup", "x"}});
        EXPECT_EQ(land(), before);
        // The building has to be given up first, as a sign with a chosen building can't be dug.
        // Digging then frees the place for the next facing.
        send({{"back", "Back"}});
        EXPECT_TRUE(engine.building.dig(SIGN, *alice));
    }
}

TEST_F(SignTest, OthersRespectIt) {
    put_up(0);
    choose();
    Player* const bob = join("bob");
    // No area is protected yet, so it is the sign itself that refuses him.
    EXPECT_FALSE(engine.building.dig(SIGN, *bob));
    // The rule below captures this by reference, so changing it later moves the protected place
    // without a new rule.
    Pos forbidden = SIGN;
    engine.rules.is_protected.replace([&](auto) {
        // Bob is kept from one changeable place, and Alice from (1,9,3), a single node inside the
        // hut's area from (0,8,1) to (4,11,3).
        return [&](Pos pos, const std::string& player) {
            return player == "bob" ? pos == forbidden : pos == Pos{1, 9, 3};
        };
    });
    send({{"back", "Back"}}, bob);
    EXPECT_EQ(sign().text("building_name"), "schems/hut_1_0") << "he may not build there";

    // Alice may not change all nodes of the project's box, so nothing is built.
    const auto before = land();
    send({{"proceed_with_scaffolding", "Proceed"}});
    EXPECT_EQ(land(), before);
    // The check comes before the backup, so a refused project doesn't leave one behind.
    EXPECT_EQ(sign().text("backup"), "");

    // Bob may build there without a backup of the land, but not while goods are kept in a chest there.
    forbidden = {};
    // Nothing of the project reaches y 100, so Bob is free to build here from now on.
    forbidden.y = 100;
    creative = true;
    set({1, 9, 2}, "default:chest");
    engine.map.meta({1, 9, 2}).inventory().set("main", 1, "default:diamond");
    send({{"proceed_with_scaffolding", "Proceed"}}, bob);
    EXPECT_EQ(name({1, 9, 2}), "default:chest");
    engine.map.meta({1, 9, 2}).inventory().set("main", 1, {});
    // Throws away the messages of the refused attempt, so that the first event below belongs to
    // the next one.
    engine.feed.take();
    send({{"proceed_with_scaffolding", "Proceed"}}, bob);
    EXPECT_EQ(
        std::get<ChatEvent>(engine.feed.take().at(0)).text,
        "You build without a backup. Only the owner, namely alice, is allowed to create a backup of this landscape "
        "here.");
    // The plan has air at this place, so the emptied chest gave way and the hut was really built.
    EXPECT_EQ(name({1, 9, 2}), "air");
    EXPECT_EQ(sign().text("backup"), "");
}

TEST_F(SignTest, NothingTakesThePlaceOfWhatBelongsToOthers) {
    // Both places are air in the hut's plan but inside its area, so what stands there would have
    // to be cleared away.
    constexpr Pos WALL{2, 9, 3}, INSIDE{1, 9, 2};
    Player* const bob = join("bob");
    put_up(0);
    choose();
    // Presses a button that must change nothing and returns what the players were told. The feed
    // is emptied first, so the text comes from this press alone.
    const auto refused = [&](const char* button) {
        const auto before = land();
        engine.feed.take();
        send({{button, "x"}});
        std::string told;
        for (const Event& event : engine.feed.take())
            if (const auto* chat = std::get_if<ChatEvent>(&event)) told += chat->text;
        EXPECT_EQ(land(), before) << button;
        return told;
    };
    // The refusal has to hold both when the house is built at once and when only supports are set
    // up.
    for (const bool at_once : {true, false}) {
        creative = at_once;
        for (const char* thing : {"default:chest_locked", "buildplan:build"}) {
            bob->set_wielded(thing);
            // Bob places the thing himself instead of the test setting the node, since placing is
            // what makes him its owner.
            engine.player_actions.place(*bob, face(WALL.below()));
            EXPECT_EQ(refused("proceed_with_scaffolding"),
                      engine.content.item(thing).description + " at (2,9,3) belongs to bob.");
            engine.map.remove(WALL);
        }
    }
    set(WALL, "buildplan:support_setup");
    // A support of Bob's own project counts as his as well. `creative` is still false here from
    // the last round.
    buildplan.scaffolding.setup_scaffolding(WALL, id("default:wood"), "bob");
    EXPECT_NE(refused("proceed_with_scaffolding"), "") << "he builds there";
    engine.map.remove(WALL);

    // Goods that were put into the new house aren't part of the old land, so they have to be taken out before it is
    // restored.
    creative = true;
    // The wall's place is free again, so this builds the house and makes the backup that is
    // restored below.
    send({{"proceed_with_scaffolding", "x"}});
    set(INSIDE, "default:chest");
    engine.map.meta(INSIDE).inventory().set("main", 1, "default:diamond");
    EXPECT_EQ(refused("restore_backup"), "Something is kept in Chest at (1,9,2). Take it out first.");
    engine.map.remove(INSIDE);
    // With the chest gone nothing holds the restoring back.
    send({{"restore_backup", "x"}});
    EXPECT_EQ(name(WALL), "air");
}

// Ending a project gives up its backup, so other players need a privilege for it.
TEST_F(SignTest, OnlyTheOwnerEndsAProjectAndNoBackupReplacesAnother) {
    Player* const bob = join("bob");
    creative = true;
    put_up(0);
    choose();
    send({{"proceed_with_scaffolding", "x"}});
    const std::string first = sign().text("backup");
    const auto house = land();
    // Neither giving up the backup nor using it is open to Bob, and both must leave the nodes and
    // the name of the backup as they are.
    for (const char* button : {"yes_abort_project", "restore_backup"}) {
        send({{button, "x"}}, bob);
        EXPECT_EQ(sign().text("backup"), first) << button;
        EXPECT_EQ(land(), house) << button;
    }
    // The owner may end the project, after which the sign no longer knows the first backup.
    send({{"yes_abort_project", "Yes"}});
    EXPECT_EQ(sign().text("backup"), "");
    send({{"proceed_with_scaffolding", "x"}});
    // The second backup gets a name of its own. With the same name it would overwrite the first
    // one, which is read below.
    EXPECT_NE(sign().text("backup"), first);
    const auto old_land = read(first);
    // The lowest layer of the first backup is still the stone that lay there before the house.
    EXPECT_EQ(cell(*old_land, {0, 0, 0}), "default:stone 0");
    EXPECT_EQ(old_land->burried, 0);
}

TEST_F(SignTest, SignsOfFinishedBuildingsAreTaken) {
    // Searches afresh on each call, as every support that is filled drops out of the result.
    const auto left = [&] { return engine.map.find_in(AROUND, {"buildplan:support_setup"}); };
    for (const bool at_once : {false, true}) {
        creative = at_once;
        // Lays the 15 nodes of the floor beforehand, so only the 9 wood and the chest remain to be
        // placed by hand.
        Box{{0, 8, 1}, {4, 8, 3}}.for_each([&](Pos pos) { set(pos, "default:cobble"); });
        put_up(0);
        choose();
        EXPECT_FALSE(engine.building.dig(SIGN, *alice)) << "a building is chosen";
        send({{"proceed_with_scaffolding", "x"}});
        // Built at once, no support is left. Otherwise there are some for Alice to fill.
        EXPECT_EQ(left().empty(), at_once);
        for (const char* items : {"default:wood 9", "default:chest"}) alice->inventory()->add("main", items);
        // Ten supports need ten clicks. The limit also ends the loop when a click has no effect,
        // and then the digging below fails instead of the test hanging.
        for (int clicks = 0; clicks < 10 && !left().empty(); ++clicks) {
            EXPECT_FALSE(engine.building.dig(SIGN, *alice)) << "it isn't finished";
            engine.player_actions.place(*alice, face(left()[0]));
        }
        EXPECT_TRUE(engine.building.dig(SIGN, *alice));
        // Starts above the floor, so the cobble laid by the test isn't counted.
        const Box walls{{0, 9, 1}, {4, 11, 3}};
        EXPECT_EQ(engine.map.find_in(walls, {"default:wood", "default:chest"}).size(), 10u) << "the building stays";
        // Clears the walls for the second round, which starts from the same land.
        walls.for_each([&](Pos pos) { engine.map.remove(pos); });
    }
}

TEST_F(SignTest, NothingIsNeededAnyMoreOnceItStands) {
    put_up(0);
    choose();
    send({{"proceed_with_scaffolding", "x"}});
    // The list holds the materials that the player still has to bring.
    EXPECT_FALSE(sign().inventory().empty("needed"));
    const InventoryPlace needed{.owner = InventoryPlace::Owner::node, .pos = SIGN, .list = "needed"};
    EXPECT_EQ(engine.player_actions.move(*alice, needed, 1, {}, 9, 1), 0) << "the list only tells what to bring";
    // The stone at the height of the floor stands where cobble belongs.
    EXPECT_GT(sign().integer("nodes_to_dig"), 0);
    creative = true;
    // Proceeding again with the same project finishes it at once, and what the first press had
    // counted must not remain at the sign.
    send({{"proceed_with_scaffolding", "x"}});
    EXPECT_TRUE(sign().inventory().empty("needed"));
    EXPECT_EQ(sign().integer("nodes_to_dig"), 0);
}

// The work on a large project goes on when all players have left and the sign isn't in memory.
TEST_F(SignTest, LargeProjectsAreSetUpAndTakenAwayInParts) {
    // 30 * 30 * 40 makes 36,000 nodes, too many to be set up in one step.
    BuildingRecord hall = create_fake_vm({30, 30, 40});
    // A box includes both its corners, so the last one is the size less one in each direction.
    Box{{0, 0, 0}, hall.plan.size - Pos{1, 1, 1}}.for_each(
        [&](Pos pos) { hall.plan.at(pos).name = hall.name_index("default:wood"); });
    buildplan.save_restore.write_plan("schems/hall_0_0", hall.plan);
    buildplan.build_chest.add_building("schems/hall_0_0", {.entry = {.scm = "hall_0_0", .vxp_path = "schems/"}});
    buildplan.build_chest.add_entry({"main", "hall", "schems/hall_0_0"});
    set({39, 9, 30}, "default:dirt");
    put_up(0);
    for (const char* entry : {"main", "hall"}) send({{"selection", entry}});
    // Kept as a copy, since the sign gets unloaded later while the area stays the same.
    const Box box = project_box(sign());
    const auto supports = [&] { return engine.map.find_in(box, {"buildplan:support_setup"}).size(); };
    const auto shows = [&](const char* text) { return sign().text("formspec").find(text) != std::string::npos; };
    const auto is_incomplete = [&] { return !sign().text("scaffolding_incomplete").empty(); };
    // Lets the work go on without any player. Joining gives a new player object, so `alice` has to
    // be set again before send() uses it, and the area must be loaded before its nodes can be
    // counted.
    const auto leave_and_return = [&] {
        engine.players.leave(*alice);
        engine.follow_players();
        engine.unload(SIGN);
        wait(1);
        alice = join("alice");
        engine.terrain.emerge(box);
    };

    send({{"proceed_with_scaffolding", "x"}});
    // One press gets through only a part of the 36,000 nodes, and the mark at the sign tells that
    // the rest is due.
    EXPECT_LT(supports(), 20'000u);
    EXPECT_TRUE(is_incomplete());
    leave_and_return();
    // That is 35,998 supports, so the parts set up in her absence are complete.
    EXPECT_EQ(supports(), hall.plan.size.x * hall.plan.size.y * hall.plan.size.z - 2u) << "all but the earth";
    EXPECT_FALSE(is_incomplete());
    // The text of the form was renewed at the end of the work, though nobody pressed a button.
    EXPECT_TRUE(shows("label[0.3,9.2;1 blocks need to be digged/removed]"));
    for (const Pos support : {Pos{0, 9, 1}, {20, 9, 1}, {39, 9, 1}})
        EXPECT_EQ(engine.map.meta(support).text("owner"), "alice");

    send({{"yes_abort_project", "Yes"}});
    // Taking the supports away is divided into parts too, so many remain right after the press.
    EXPECT_GT(supports(), 10'000u);
    EXPECT_TRUE(is_incomplete());
    EXPECT_TRUE(shows("The scaffolding is being taken away."));
    // The form offers no such button while the work is under way.
    EXPECT_FALSE(shows("button[0"));
    leave_and_return();
    EXPECT_TRUE(engine.map.find_in(box, {"buildplan:support_setup", "buildplan:dig_here"}).empty());
    EXPECT_FALSE(is_incomplete());
    // The hall is still chosen, so the project can be started anew.
    EXPECT_TRUE(shows("proceed_with_scaffolding;Proceed"));
}

// When the game is killed while scaffolding is set up, only a part of it is there afterwards.
TEST_F(SignTest, IncompleteScaffoldingIsNoFinishedBuilding) {
    // With the floor laid, supports are the only sign of unfinished work.
    Box{{0, 8, 1}, {4, 8, 3}}.for_each([&](Pos pos) { set(pos, "default:cobble"); });
    put_up(0);
    choose();
    send({{"proceed_with_scaffolding", "x"}});
    const auto supports = engine.map.find_in(AROUND, {"buildplan:support_setup"});
    for (const Pos pos : supports) engine.map.remove(pos);
    // Removing the supports and setting the mark gives the state after such an end of the game.
    // Without the mark a place with no supports counts as finished.
    sign().set("scaffolding_incomplete", "1");
    EXPECT_FALSE(engine.building.dig(SIGN, *alice));
    // Checking the project does the interrupted work again, puts the supports at the same places
    // and clears the mark.
    send({{"proceed_with_scaffolding", "Check project status/update"}});
    EXPECT_EQ(engine.map.find_in(AROUND, {"buildplan:support_setup"}), supports);
    for (const Pos pos : supports) engine.map.remove(pos);
    // The land is the same as at the first attempt to dig. Only the mark is gone, so the sign can
    // now be taken.
    EXPECT_TRUE(engine.building.dig(SIGN, *alice));
}

TEST_F(SignTest, NothingIsEmptiedWithoutABackupOrForWhoBuildsByHand) {
    set({1, 9, 2}, "default:chest");
    engine.map.meta({1, 9, 2}).inventory().set("main", 1, "default:diamond");
    const auto before = land();
    put_up(0);
    choose();
    creative = true;
    // A folder with the name of the backup file, made up of the owner and the lowest corner
    // (0,8,1), keeps the file from being written.
    const auto in_the_way = folder.path / "schems/backup_alice_0:8:1_0_0.vxp";
    std::filesystem::create_directories(in_the_way);
    send({{"proceed_with_scaffolding", "Proceed"}});
    // Building at once would destroy the chest and its diamond, so it doesn't start without a
    // backup.
    EXPECT_EQ(land(), before);
    EXPECT_EQ(sign().text("backup"), "");

    creative = false;
    std::filesystem::remove(in_the_way);
    send({{"proceed_with_scaffolding", "Proceed"}});
    EXPECT_NE(sign().text("backup"), "");
    // When building by hand, the player clears the land himself, so the backup is made but the
    // goods stay where they are.
    EXPECT_EQ(land().at({1, 9, 2}), before.at({1, 9, 2}));
}

TEST_F(SignTest, OnlyWhatPlayersCanProvideTakesTheRestsPlace) {
    const MaterialTable& table = buildplan.material_table;
    BuildingRecord ruin = create_fake_vm({3, 1, 1});
    // This node isn't defined in the game, as when a plan comes from a world with other mods.
    fake_vm_set_node_at(ruin, {0, 0, 0}, "lost:stone");
    fake_vm_set_node_at(ruin, {1, 0, 0}, "default:wood");
    // Replaces the hut under its own name before it is chosen, so choose() works unchanged.
    buildplan.save_restore.write_plan("schems/hut_1_0", ruin.plan);
    put_up(0);
    choose();
    // Lists each material of the plan with what will be built for it. The sign between them is >
    // for a defined material and ? for an unknown one.
    const auto targets = [&] {
        std::string text;
        for (const auto& row :
             table.rows(*buildplan.build_chest.read_building("schems/hut_1_0"), table.replacements_get_current(SIGN)))
            text += row.material + (row.defined ? ">" : "?") + row.target + " ";
        return text;
    };
    EXPECT_EQ(targets(), "lost:stone?lost:stone default:wood>default:wood ");
    EXPECT_NE(sign().text("formspec").find("replace_rest_with_air"), std::string::npos);
    send({{"proceed_with_scaffolding", "Proceed"}});
    // An unknown material without a replacement holds the whole project back, so not even a backup
    // is made.
    EXPECT_EQ(sign().text("backup"), "") << "it isn't ready";

    const auto store = [&](const char* material, const char* with) {
        send({{"store_replacement", "Store"}, {"replace_row_material", material}, {"replace_row_with", with}});
    };
    // A helper node that players can't obtain, a name that doesn't exist and an item that can't be
    // placed as a node.
    for (const char* refused : {"doors:hidden", "default:no_such_node", "default:stick"})
        store("default:wood", refused);
    EXPECT_EQ(targets(), "lost:stone?lost:stone default:wood>default:wood ");
    store("default:wood", "default:brick");
    // Touches only what is still unknown, so the brick chosen for the wood stays.
    send({{"replace_rest_with_air", "x"}});
    EXPECT_EQ(targets(), "lost:stone>air default:wood>default:brick ");

    // Chooses another family of wood, then the original one again. The last number is no family.
    for (const auto& [number, wood] :
         {std::pair{"3", "default:pine_wood"}, {"1", "default:wood"}, {"9", "default:wood"}}) {
        // `set_wood` names the material of the plan, not what replaces it at present, so it stays
        // the same in each round.
        send({{"wood_selection", number}, {"set_wood", "default:wood"}});
        EXPECT_EQ(targets(), std::string("lost:stone>air default:wood>") + wood + " ");
    }
}

TEST_F(SignTest, BackLeavesWhatIsShown) {
    put_up(0);
    choose();
    send({{"preview", "top"}});
    // Only closes the preview. It takes another press to give up the building.
    send({{"back", "Back"}});
    EXPECT_NE(sign().text("building_name"), "");
    send({{"preview", "top"}});
    // Closing the form ends the preview as well, so the next press of Back already applies to the
    // building.
    send({{"quit", "true"}});
    send({{"back", "Back"}});
    EXPECT_EQ(sign().text("building_name"), "") << "the preview was closed with the form";
}

TEST_F(SignTest, ThirtyPlansTakeTwoPages) {
    // Adds 29 entries to the one of the fixture. A page shows 24, so 6 are left for the second.
    for (int i = 1; i < 30; ++i) buildplan.build_chest.add_entry({"main", "plan " + std::to_string(i)});
    put_up(0);
    send({{"selection", "main"}});
    const auto shows = [&](const char* text) { return sign().text("formspec").find(text) != std::string::npos; };
    EXPECT_TRUE(shows("Showing 1-24/30") && shows(";next;") && !shows(";prev;"));
    send({{"next", "next"}});
    EXPECT_TRUE(shows("Showing 25-30/30") && !shows(";next;") && shows(";prev;"));
    send({{"prev", "prev"}});
    EXPECT_TRUE(shows("Showing 1-24/30"));
}

TEST_F(SignTest, OneSignBehindAndOneBeforeABuildingSaveIt) {
    put_up(0);
    send({{"selection", "save a building"}});
    // Tells whether the start was accepted, which shows in the form by the lack of an error
    // message.
    const auto start = [&] {
        send({{"set_start_pos", "x"}});
        return sign().text("formspec").find("error_msg") == std::string::npos;
    };
    EXPECT_FALSE(start()) << "no end is marked";
    for (const auto& [end, facing, ok] : {std::tuple{Pos{5, 9, 8}, 0, false},
                                          {Pos{-5, 9, 8}, 2, false},
                                          {Pos{0, 9, 8}, 2, false},
                                          {Pos{5, 9, 1}, 2, false},
                                          {Pos{5, 11, 8}, 2, true}}) {
        set(end, "buildplan:build", facing);
        // The end is marked in the form of the other sign, so send(), which is tied to SIGN,
        // doesn't fit. In turn the ends look the same way as the start, lie to its left, lie
        // straight ahead, leave no room between, and fit.
        engine.content.item("buildplan:build").on_receive_fields(end, "", {{"set_end_pos", "x"}}, *alice);
        EXPECT_EQ(start(), ok) << position_text(end);
    }
    // A saved plan is chosen at the sign right away, so an empty name means that saving was
    // refused.
    const auto save = [&](const char* file, const char* height, const char* offset) {
        send({{"save_as", "x"}, {"save_as_filename", file}, {"save_as_height", height}, {"save_as_yoff", offset}});
        return !sign().text("building_name").empty();
    };
    EXPECT_FALSE(save("../hut", "3", "0"));
    EXPECT_FALSE(save("hut", "30000", "0"));
    EXPECT_FALSE(save("hut", "3", "-21"));
    // The lowest 32-bit number has no positive counterpart, so it can't simply be negated to get a
    // depth.
    EXPECT_FALSE(save("hut", "3", "-2147483648"));
    EXPECT_TRUE(save("hut", "4", "-2"));
    // The 2 in the name is the number of layers below the sign.
    EXPECT_EQ(sign().text("building_name"), "schems/hut_2_90");
    const auto record = read("hut_2_90");
    ASSERT_TRUE(record);
    // Columns x 0 to 5 and rows z 1 to 7 between the signs, and a height of 4 plus the 2 layers
    // below.
    EXPECT_EQ(record->plan.size, (Pos{6, 6, 7}));
    // The lowest layer is at 9 - 2 = 7. The box reaches one layer above the plan, so it ends at 13
    // and not at 12.
    EXPECT_EQ(project_box(sign()), (Box{{0, 7, 1}, {5, 13, 7}})) << "it would stand where it was";
    send({{"back", "Back"}});
    EXPECT_EQ(sign().text("building_name"), "");

    // The end sign may stand lower than the start sign.
    set({5, 6, 8}, "buildplan:build", 2);
    // The mark that was set last counts, so this end replaces the one at (5,11,8).
    engine.content.item("buildplan:build").on_receive_fields({5, 6, 8}, "", {{"set_end_pos", "x"}}, *alice);
    send({{"back", "Back"}});
    send({{"selection", "save a building"}});
    EXPECT_TRUE(start());
    EXPECT_TRUE(save("cellar", "4", "0"));
    // The plan starts at the lower sign, three layers below the start, hence the 3 in its name.
    EXPECT_EQ(read("cellar_3_90")->plan.size, (Pos{6, 4, 7}));
    EXPECT_EQ(project_box(sign()), (Box{{0, 6, 1}, {5, 10, 7}}));
}

// Checks the rotation and the area without a map. The area begins one step beyond the sign and
// includes the sign's own column. In these cases the angle is 270 plus 90 for each step of facing
// and of stored direction, modulo 360: facing 0 with stored 2 gives 450, so 90. At 90 and 270 the
// sides of 3 and 5 change places.
TEST(SignPlaces, BuildingsLieBeyondAndToTheRight) {
    BuildingRecord building = create_fake_vm({3, 4, 5});
    struct Case {
        int facing, stored, rotate;
        Box box;
    };
    for (const auto& [facing, stored, rotate, box] :
         {Case{0, 0, 270, {{0, 0, 1}, {4, 3, 3}}}, Case{1, 0, 0, {{1, 0, -4}, {3, 3, 0}}},
          Case{2, 0, 90, {{-4, 0, -3}, {0, 3, -1}}}, Case{3, 0, 180, {{-3, 0, 0}, {-1, 3, 4}}},
          Case{0, 1, 0, {{0, 0, 1}, {2, 3, 5}}}, Case{0, 2, 90, {{0, 0, 1}, {4, 3, 3}}}}) {
        building.orients = {stored};
        const SignPlace place = translate_param2_to_rotation(facing, {0, 0, 0}, building);
        EXPECT_EQ(place.rotate, rotate) << facing << ", stored " << stored;
        EXPECT_EQ(place.box, box) << facing << ", stored " << stored;
    }
}

}  // namespace hearthvale
