#include "mods/folkmind/ways/following.h"
#include "mods/folkmind/home_test.h"

namespace hearthvale {
namespace {

using FollowingTest = HomeTest;

TEST_F(FollowingTest, FollowsAPlayerUntilToldNotTo) {
    alice->set_position({-12, FLOOR, 3});
    const Follow follow{.target = "player", .player_name = "alice", .radius = "5", .follow_flag = "follow_player"};
    folkmind.npc(creature).execute(Sit{});
    for (int i = 0; i < 100; ++i) run(follow);
    EXPECT_FALSE(movement().rests());
    EXPECT_LT(creature.static_data().size(), 6000U) << "the last one counts";
    live(8);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    alice->set_position({-4, FLOOR, -8});
    live(12);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    folkmind.npc(creature).villager.flags["follow_player"] = false;
    live(2);
    alice->set_position({-12, FLOOR, 3});
    live(5);
    EXPECT_LT(distance(creature.position(), {-4, FLOOR, -8}), 4);
    EXPECT_FALSE(FolkMind::villager(creature)->flags.contains("follow_player"));
}

TEST_F(FollowingTest, ComesOutOfTheHouseAndAroundIt) {
    constexpr Pos LOW{12, 9, 3};
    set(LOW, "stairs:slab_wood");
    alice->set_position(Vec(LOW));
    creature.set_position({6, FLOOR, 3});
    Npc he = folkmind.npc(creature);
    follow_player(he, "alice");
    live(20);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
}

}  // namespace
}  // namespace hearthvale
