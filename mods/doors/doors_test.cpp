/*
 * Checks how doors swing, pair up, take up two nodes, use up the placed item, lock, and get
 * replaced when they come from older worlds; some cases cover trapdoors and gates as well. The
 * tests work around one fixed position. They either place through alice, which runs the whole
 * placing code, or use fill() or set(), which write node types straight into the map. Between
 * cases the position is emptied or overwritten, so that one case doesn't start from the door of
 * another.
 */
#include "mods/game_test.h"

#include "engine/base/facing.h"
#include "engine/play/rules.h"
#include "engine/world/block_actions.h"
#include "mods/default/default.h"
#include "mods/doors/doors.h"

namespace hearthvale {
namespace {

constexpr Pos DOOR{3, 9, 3};

// An actor that counts as a player but goes by a name that owns nothing here. Locked doors must
// refuse it, and unlocked ones must let it in.
struct Villager : Acting {
    bool is_player() const override { return true; }
    std::string name() const override { return "1234:Ada"; }
};

struct DoorsTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Doors doors{engine, default_};

    DoorsTest() { start(); }

    // Places a door as buildings do, without metadata.
    void fill(const std::string& type, int param2) {
        // Removing the node first drops a state left in the metadata; otherwise door_state() would
        // believe that rather than the new type. swap() then sets the type without storing a
        // state.
        engine.map.remove(DOOR);
        engine.map.swap(DOOR, Node(id(type), param2));
        engine.map.set(DOOR.above(), id("doors:hidden"));
    }
    void click(Player* player = nullptr, Pos half = DOOR) {
        engine.player_actions.place(player ? *player : *alice, face(half));
    }
};

TEST_F(DoorsTest, SwingsToAndFro) {
    const std::tuple<const char*, const char*, int> cases[] = {{"doors:door_wood_a", "doors:door_wood_c", 1},
                                                               {"doors:door_wood_b", "doors:door_wood_d", 3}};
    for (const auto& [closed, open, turn] : cases)
        for (int facing = 0; facing < 4; ++facing) {
            fill(closed, facing);
            EXPECT_FALSE(doors.get(DOOR)->state());
            // Odd facings click on the upper half, which has to open the door as well.
            click(alice, facing % 2 == 0 ? DOOR : DOOR.above());
            EXPECT_EQ(name(DOOR), open);
            EXPECT_EQ(param2(DOOR), (facing + turn) % 4);
            EXPECT_TRUE(doors.get(DOOR)->state());
            EXPECT_FALSE(doors.get(DOOR)->open());
            EXPECT_TRUE(doors.get(DOOR)->close());
            EXPECT_EQ(name(DOOR), closed);
            EXPECT_EQ(param2(DOOR), facing);

            // Begins with an open door that has no stored state, so this toggle depends on the
            // suffix of the type alone.
            fill(open, (facing + turn) % 4);
            EXPECT_TRUE(doors.get(DOOR)->close());
            EXPECT_EQ(engine.map.get(DOOR), Node(id(closed), facing));
        }
    // A param2 above 3 is not a facing that the door can turn from, so toggling fails and changes
    // nothing.
    fill("doors:door_wood_a", 7);
    EXPECT_FALSE(doors.door_toggle(DOOR));
    EXPECT_EQ(param2(DOOR), 7);
}

TEST_F(DoorsTest, TwoSideBySideMakeAPair) {
    for (int facing = 0; facing < 4; ++facing) {
        // One quarter turn to the right of the facing. Seen from there, DOOR is the left
        // neighbour, which makes the second door choose state 2.
        const Pos right = DOOR + facing_to_dir(facing + 1);
        alice->rotation.y = dir_to_yaw(facing_to_dir(facing));
        EXPECT_EQ(place("doors:door_wood 2", face(DOOR.below())).count, 1);
        place("doors:door_wood", face(right.below()));
        EXPECT_EQ(engine.map.get(DOOR), Node(id("doors:door_wood_a"), facing));
        EXPECT_EQ(engine.map.get(DOOR.above()), Node(id("doors:hidden"), facing));
        EXPECT_EQ(engine.map.get(right), Node(id("doors:door_wood_b"), facing));
        EXPECT_EQ(engine.map.get(right.above()), Node(id("doors:hidden"), (facing + 3) % 4));
        EXPECT_EQ(engine.map.meta(right).text("state"), "2");
        for (const Pos door : {DOOR, right}) EXPECT_TRUE(engine.building.dig(door, *alice));
    }
}

TEST_F(DoorsTest, NeedsRoomAndLeaveForBothHalves) {
    set(DOOR.above(), "default:stone");
    EXPECT_EQ(place("doors:door_wood", face(DOOR.below())).count, 1);
    engine.map.remove(DOOR.above());
    // Protects the upper position alone. The lower one is free, so the refusal has to come from
    // the check of the upper half.
    engine.rules.is_protected.replace(
        [](auto) { return [](Pos pos, const std::string&) { return pos == DOOR.above(); }; });
    EXPECT_EQ(place("doors:door_wood", face(DOOR.below())).count, 1);
    EXPECT_EQ(name(DOOR), "air");
}

TEST_F(DoorsTest, PlacingTakesTheItemUnlessCreative) {
    for (const bool creative : {false, true}) {
        engine.settings.set("creative_mode", creative ? "true" : "false");
        for (const char* type : {"doors:door_wood", "doors:trapdoor_steel"}) {
            EXPECT_EQ(place(type, face(DOOR.below())).count, creative ? 1 : 0) << type;
            EXPECT_TRUE(doors.get(DOOR)) << type;
            engine.map.remove(DOOR);
        }
    }
}

TEST_F(DoorsTest, GoesWithItsHiddenHalfAndNothingElse) {
    fill("doors:door_wood_a", 0);
    EXPECT_TRUE(engine.building.dig(DOOR, *alice));
    EXPECT_EQ(name(DOOR.above()), "air");
    EXPECT_EQ(alice->wielded(), ItemStack("doors:door_wood"));

    fill("doors:door_wood_a", 0);
    set(DOOR.above(2), "default:sand");
    engine.map.remove(DOOR);  // as fire does
    EXPECT_EQ(name(DOOR.above(2)), "air") << "what lay on it falls";

    // With stone in place of the upper half, an explosion must still take the lower one and leave
    // the stone alone.
    fill("doors:door_wood_a", 0);
    set(DOOR.above(), "default:stone");
    EXPECT_EQ(engine.map.def(DOOR).on_blast(DOOR, 1), std::vector<ItemStack>{"doors:door_wood"});
    EXPECT_EQ(name(DOOR), "air");
    EXPECT_EQ(name(DOOR.above()), "default:stone");
}

TEST_F(DoorsTest, OpensToWhoMayUseIt) {
    Villager villager;
    const auto opens_to = [&](Actor actor) {
        const bool opened = doors.get(DOOR)->open(actor);
        // Closes without an actor, which a lock doesn't refuse, so the next question starts with a
        // closed door.
        doors.get(DOOR)->close();
        return opened;
    };
    Player* bob = join("bob");
    for (const char* type : {"doors:door_steel", "doors:trapdoor_steel"}) {
        place(type, face(DOOR.below()));
        EXPECT_EQ(engine.map.meta(DOOR).text("infotext"),
                  engine.content.item(name(DOOR)).description + "\nOwned by alice");
        EXPECT_TRUE(opens_to(*alice)) << type;
        EXPECT_FALSE(opens_to(*bob)) << type;
        EXPECT_FALSE(opens_to(villager)) << type;
        EXPECT_FALSE(engine.building.dig(DOOR, *bob)) << type;
        EXPECT_TRUE(engine.map.def(DOOR).on_blast(DOOR, 1).empty()) << type;
        ASSERT_TRUE(doors.get(DOOR)) << type << " withstands explosions";

        alice->set_wielded("default:skeleton_key");
        engine.player_actions.use(*alice, face(DOOR));
        // Using the skeleton key on her own door has put a key into alice's hand, which now moves
        // to bob. This key, not his name, opens the door for him.
        bob->set_wielded(alice->wielded());
        alice->set_wielded({});
        EXPECT_TRUE(opens_to(*bob)) << type;
        bob->controls.sneak = true;  // a sneaking player uses the key instead of clicking on the door
        click(bob);
        EXPECT_TRUE(doors.get(DOOR)->state()) << type;
        bob->controls.sneak = false;
        bob->set_wielded({});

        // Leaves the owner in the old field only. The toggle by alice is refused, and yet it must
        // have moved bob's name to `owner`.
        engine.map.meta(DOOR).set("owner", "");
        engine.map.meta(DOOR).set("doors_owner", "bob");  // as doors of older worlds have it
        EXPECT_FALSE(doors.get(DOOR)->toggle(*alice)) << type;
        EXPECT_EQ(engine.map.meta(DOOR).text("owner"), "bob");
        engine.map.remove(DOOR);
    }
    fill("doors:door_wood_b", 0);
    EXPECT_TRUE(opens_to(villager));
}

TEST_F(DoorsTest, OldDoorsOfTwoHalvesAreReplaced) {
    const auto& actions = engine.actions.at_load();
    const auto replace =
        std::find_if(actions.begin(), actions.end(), [](auto& a) { return a.name == "doors:replace_doors_door_wood"; });
    // A row holds the old type, `right`, the new type, its state and the facing of the upper half.
    // The lower half has facing 1 throughout, so the second old type gives (1 + 3) % 4 = 0 above.
    const std::tuple<const char*, int, const char*, int, int> cases[] = {
        {"doors:door_wood_b_1", 0, "doors:door_wood_a", 0, 1},
        {"doors:door_wood_b_1", 1, "doors:door_wood_a", 3, 1},
        {"doors:door_wood_b_2", 0, "doors:door_wood_b", 1, 0},
        {"doors:door_wood_b_2", 1, "doors:door_wood_b", 2, 0},
    };
    for (const auto& [old, right, now, state, hidden] : cases) {
        set(DOOR, old, 1);
        engine.map.meta(DOOR).set("right", right);
        replace->action(DOOR, engine.map.get(DOOR));
        EXPECT_EQ(engine.map.get(DOOR), Node(id(now), 1));
        EXPECT_EQ(engine.map.meta(DOOR).text("state"), std::to_string(state));
        EXPECT_EQ(engine.map.get(DOOR.above()), Node(id("doors:hidden"), hidden));
    }
}

TEST_F(DoorsTest, GatesOpenToEverybody) {
    set(DOOR, "doors:gate_wood_closed", 1);
    click();
    // Unlike a door, a gate keeps its param2 when it opens.
    EXPECT_EQ(engine.map.get(DOOR), Node(id("doors:gate_wood_open"), 1));
    click();
    EXPECT_EQ(engine.map.get(DOOR), Node(id("doors:gate_wood_closed"), 1));
}

}  // namespace
}  // namespace hearthvale
