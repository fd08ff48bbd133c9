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
            if (std::string(name) != "test:stone") seats.is_seat.set(def, true);
            engine.content.register_node(name, def);
        }
        start();
        set(CHAIR, "test:red_chair");
    }
    bool sits() { return seats.sitters.contains("alice") && player_api.attached("alice"); }
};

TEST_F(SeatsTest, HoldAPlayerAsLongAsTheyStand) {
    seats.sit_down(*alice, CHAIR, {3, 9, 3.2});
    const std::function<void()> kept[] = {[&] { engine.map.swap(CHAIR, Node(id("test:red_chair"), 2)); },
                                          [&] { set(CHAIR, "test:blue_chair"); },
                                          [&] { alice->velocity.y = 6; },  // a blast
                                          [&] { alice->physics.gravity = 1; }};
    for (const auto& change : kept) {
        change();
        wait(0.2);
        EXPECT_TRUE(sits());
        EXPECT_EQ(alice->position(), Vec(3, 9, 3.2));
    }
    for (const char* other : {"test:stone", "air"}) {
        seats.sit_down(*alice, CHAIR, CHAIR);
        set(CHAIR, other);
        wait(0.1);
        EXPECT_FALSE(sits()) << other;
        EXPECT_EQ(alice->physics.speed, 1);
        set(CHAIR, "test:red_chair");
    }
}

TEST_F(SeatsTest, AreForWhoStandsStillAndIsFree) {
    EXPECT_TRUE(seats.is_free(*alice));
    alice->velocity = {0, 0, 1};
    EXPECT_FALSE(seats.is_free(*alice));
    alice->velocity = {};
    player_api.hold(*alice, {}, {});  // by a boat
    EXPECT_FALSE(seats.is_free(*alice));

    seats.sit_down(*alice, CHAIR, CHAIR);
    EXPECT_TRUE(seats.is_free(*alice));
    EXPECT_TRUE(seats.is_taken(CHAIR));
    EXPECT_FALSE(seats.is_taken(CHAIR, "alice"));
    alice->set_position({9, 9, 9});
    EXPECT_FALSE(seats.is_taken(CHAIR));
}

}  // namespace
}  // namespace hearthvale
