/*
 * Tests who holds a seat, what ends the hold and where a player is put afterwards. The fixture
 * registers two nodes marked as seats and a plain stone, starts the game and puts a red chair at
 * `CHAIR`. The tests then seat alice, or reserve nodes for dropped items, and read back the user
 * of a node. Calls within a test build on each other, since the list of users, her attachment and
 * her physics carry over from one to the next.
 */
#include "engine/objects/dropped_item.h"
#include "mods/game_test.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

constexpr Pos CHAIR{3, 9, 3};

struct SeatsTest : GameTest {
    PlayerApi player_api{engine};
    Seats& seats = player_api.seats;

    SeatsTest() {
        for (const char* name : {"test:red_chair", "test:blue_chair", "test:stone"}) {
            ItemDef def;
            def.walkable = false;
            // The mark is set before the node is registered, as `def` ends with this round of the
            // loop.
            if (std::string(name) != "test:stone") seats.is_seat.set(def, true);
            engine.content.register_node(name, def);
        }
        start();
        set(CHAIR, "test:red_chair");
    }
    // Both records have to agree, so a false result tells that at least one of them has let go of
    // her.
    bool sits() { return seats.sitters.contains("alice") && player_api.attached("alice"); }
};

TEST_F(SeatsTest, HoldAPlayerAsLongAsTheyStand) {
    // The place is 0.2 off the node's position, so the check below shows that she stays at the
    // given spot and isn't drawn to the node's.
    seats.sit_down(*alice, {CHAIR}, {3, 9, 3.2});
    // None of these is undone before the next, so they add up. The first two still leave a seat at
    // `CHAIR`, and the others touch her motion, not the node.
    const std::function<void()> kept[] = {[&] { engine.map.swap(CHAIR, Node(id("test:red_chair"), 2)); },
                                          [&] { set(CHAIR, "test:blue_chair"); },
                                          [&] { alice->velocity.y = 6; },  // as from an explosion
                                          [&] { alice->physics.gravity = 1; }};
    for (const auto& change : kept) {
        change();
        wait(0.2);
        EXPECT_TRUE(sits());
        EXPECT_EQ(alice->position(), Vec(3, 9, 3.2));
    }
    for (const char* other : {"test:stone", "air"}) {
        seats.sit_down(*alice, {CHAIR}, CHAIR);
        set(CHAIR, other);
        wait(0.1);
        EXPECT_FALSE(sits()) << other;
        // Losing the seat also has to give back her normal walking speed.
        EXPECT_EQ(alice->physics.speed, 1);
        set(CHAIR, "test:red_chair");
    }
}

TEST_F(SeatsTest, AreForWhoStandsStillAndIsFree) {
    EXPECT_TRUE(seats.is_free(*alice));
    alice->velocity = {0, 0, 1};
    EXPECT_FALSE(seats.is_free(*alice));
    alice->velocity = {};
    player_api.hold(*alice, {}, {});  // as a boat does
    EXPECT_FALSE(seats.is_free(*alice));

    seats.sit_down(*alice, {CHAIR}, CHAIR);
    // Sitting down has replaced the hold of the boat. A sitter counts as free, so she can change
    // from seat to seat.
    EXPECT_TRUE(seats.is_free(*alice));
    EXPECT_EQ(seats.user(CHAIR), alice->id());
    seats.put_in_pose(*alice, {CHAIR}, CHAIR, {});
    EXPECT_FALSE(seats.is_free(*alice)) << "the owner of the pose has to release her";
    // No step of the game runs before the check: the node is free as soon as she is elsewhere.
    alice->set_position({9, 9, 9});
    EXPECT_FALSE(seats.user(CHAIR));
}

TEST_F(SeatsTest, HaveOneUserWhoeverHeIs) {
    const Pos foot{6, 9, 3}, head{6, 9, 4};
    // A user is known by an object id, so dropped items can stand in for creatures.
    const auto creature = [&] { return engine.objects.drop({0, 9, 9}, "test:stone")->id(); };
    const ObjectId cat = creature(), dog = creature();
    EXPECT_TRUE(seats.take(cat, {foot, head}));
    EXPECT_FALSE(seats.take(dog, {head}));
    // `CHAIR` is free but the cat has `head`, and one taken node is enough to refuse the whole
    // request.
    EXPECT_FALSE(seats.sit_down(*alice, {CHAIR, head}, CHAIR));
    EXPECT_FALSE(sits());
    EXPECT_EQ(seats.user(head), cat);
    EXPECT_FALSE(seats.user(CHAIR)) << "a refused player takes none of the nodes";

    EXPECT_TRUE(seats.take(cat, {head}));
    EXPECT_FALSE(seats.user(foot)) << "nobody has two places";
    EXPECT_TRUE(seats.sit_down(*alice, {foot}, foot));
    EXPECT_FALSE(seats.take(dog, {foot}));
    // Moving to `CHAIR` gives up `foot`, which is why the same request of the dog fails before and
    // succeeds after.
    EXPECT_TRUE(seats.sit_down(*alice, {CHAIR}, CHAIR));
    EXPECT_TRUE(seats.take(dog, {foot}));
    seats.leave(dog);
    EXPECT_FALSE(seats.user(foot));
    engine.objects.find(cat)->remove();
    EXPECT_FALSE(seats.user(head)) << "the gone sit nowhere";
    EXPECT_TRUE(seats.take(dog, {head}));
}

TEST_F(SeatsTest, AreLeftBeforeTheGameIs) {
    const Vec stood = alice->position();
    const auto come_back = [&] {
        // She changes seats without getting up, so the place to return to has to be the one from
        // before the first seat.
        for (const Pos seat : {CHAIR, CHAIR + Pos{2, 0, 0}}) seats.sit_down(*alice, {seat}, seat);
        engine.players.leave(*alice);
        alice = engine.players.join("alice");
        return alice->position();
    };
    EXPECT_EQ(come_back(), stood);
    EXPECT_FALSE(sits());
    engine.map.remove(node_at(stood).below());
    // The second seat is at (5, 9, 3), and 8.5 is half a node below its middle. Without ground at
    // the old place she comes back there.
    EXPECT_EQ(come_back(), Vec(5, 8.5, 3)) << "nothing is left on which she stood";
}

}  // namespace
}  // namespace hearthvale
