/*
 * Lets a villager follow the player alice through built scenes and checks where he ends up. Each
 * test places both, starts the following, lets game time pass and then measures the distance
 * between them. The limit of 3.2 nodes is a little more than the 3 at which a follower counts as
 * having arrived.
 */
#include "mods/folkmind/ways/following.h"
#include "mods/folkmind/home_test.h"

namespace hearthvale {
namespace {

constexpr const char* GATE = "cottages:gate_closed";

using FollowingTest = HomeTest;

TEST_F(FollowingTest, FollowsAPlayerUntilToldNotTo) {
    alice->set_position({-12, FLOOR, 3});
    // The radius is given as text to cover that form as well.
    const Follow follow{.target = "player", .player_name = "alice", .radius = "5", .follow_flag = "follow_player"};
    folkmind.npc(creature).execute(Sit{});
    // Each run ends the earlier processes of the same program. If they piled up instead, the
    // stored villager would outgrow the size checked below.
    for (int i = 0; i < 100; ++i) run(follow);
    EXPECT_FALSE(movement().rests());
    EXPECT_LT(creature.static_data().size(), 6000U) << "the last one counts";
    live(8);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    // She is now 13.6 nodes from her last place, so at least 10.4 from him, while his radius began
    // at 5. It grows by 1 with each check that misses her.
    alice->set_position({-4, FLOOR, -8});
    live(12);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    // The next check finds the flag false, stops him and erases the flag, so he has to stay near
    // here when alice moves away again.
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
    // Her feet are now inside the slab's node, so the search has to take the node above it as the
    // goal.
    alice->set_position(Vec(LOW));
    creature.set_position({6, FLOOR, 3});
    Npc he = folkmind.npc(creature);
    follow_player(he, "alice");
    live(20);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
}

TEST_F(FollowingTest, GetsThroughAndAroundWhatLiesBetween) {
    const struct {
        const char* name;
        std::vector<std::pair<Box, const char*>> between;
    } scenes[] = {
        {"a garden gate", {{{{-10, 9, -16}, {-10, 9, 16}}, "default:fence_wood"}, {{{-10, 9, 0}, {-10, 9, 0}}, GATE}}},
        {"a wall", {{{{-10, 9, -6}, {-10, 11, 6}}, "default:cobble"}}},
        {"a river", {{{{-12, 6, -16}, {-8, 8, 16}}, "default:water_source"}}},
        {"a deep river", {{{{-12, 0, -16}, {-8, 8, 16}}, "default:water_source"}}},
        {"a burning field", {{{{-12, 9, -6}, {-8, 9, 6}}, "fire:permanent_flame"}}},
    };
    for (const auto& scene : scenes) {
        // The boxes are filled in order, so the gate replaces one node of the fence.
        for (const auto& [box, node] : scene.between) fill(box, node);
        for (const double z : {-2.0, 0.4, 3.0}) {
            creature.set_position({-16, FLOOR, z});
            // The start and the goal mirror each other around z 0.5, so he crosses at a slant from
            // -2 to 3 and from 3 to -2, and almost straight from 0.4 to 0.6.
            alice->set_position({-4, FLOOR, 1 - z});
            Npc he = folkmind.npc(creature);
            follow_player(he, "alice");
            live(20);
            EXPECT_LT(distance(creature.position(), alice->position()), 3.2) << scene.name << " " << z;
            // Full health shows that he went around the flames and not through them.
            EXPECT_EQ(creature.health, 20) << scene.name << " " << z;
        }
        // The scenes share one world, so the ground and the air above it are restored over the
        // whole area that they change.
        fill({{-12, 0, -16}, {-8, 8, 16}}, "default:stone");
        fill({{-12, 9, -16}, {-8, 11, 16}}, "air");
    }
}

TEST_F(FollowingTest, SwimsToWhereAPlayerDives) {
    fill({{-16, 7, -8}, {-2, 8, 8}}, "default:water_source");
    fill({{-9, 7, -2}, {-9, 11, 2}}, "default:stone");
    creature.set_position({-14, FLOOR, 0});
    // She is under water, where `place_of` moves the goal up to the node above the surface. The
    // stone wall blocks the straight way there.
    alice->set_position({-4, FLOOR - 2, 0});
    Npc he = folkmind.npc(creature);
    follow_player(he, "alice");
    live(15);
    EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
}

TEST_F(FollowingTest, StepsOutOfAFireWithoutAWayToThePlayer) {
    // With the doorway filled there is no path, but `go_around` still sends him to its starting
    // place, which can't be a burning node.
    fill({DOOR, DOOR.above()}, "default:stone");
    alice->set_position({5, FLOOR, 3});
    Npc he = folkmind.npc(creature);
    follow_player(he, "alice");
    wait(2);
    // Feet rest on the border between two nodes; the 0.25 makes `node_at` choose the upper one.
    const Pos feet = node_at(creature.position() + Vec(0, 0.25, 0));
    set(feet, "fire:permanent_flame");
    wait(2);
    EXPECT_NE(node_at(creature.position() + Vec(0, 0.25, 0)), feet);
}

// He may have been pushed against a fence, and then stands in its node.
TEST_F(FollowingTest, FindsTheWayFromWhereHeLeansAtAFence) {
    fill({{-10, 9, -4}, {-10, 9, 4}}, "default:fence_wood");
    for (const double side : {-0.34, 0.34}) {
        creature.set_position({-10 + side, FLOOR, 0});
        // Alice is on the other side of the fence: for -0.34 he stands at x -10.34 and she at
        // -5.92. That is 4.42 nodes, too far to count as arrived.
        alice->set_position({-10 - side * 12, FLOOR, 0});
        Npc he = folkmind.npc(creature);
        follow_player(he, "alice");
        double farthest = 0;
        for (int i = 0; i < 100; ++i) {
            wait(0.1);
            // He is back near z 0 at the end, so the detour only shows while he walks. The last
            // fence node reaches to 4.5 on either side.
            farthest = std::max(farthest, std::abs(creature.position().z));
        }
        EXPECT_GT(farthest, 4.5) << "he doesn't pass through it";
        EXPECT_LT(distance(creature.position(), alice->position()), 3.2);
    }
}

}  // namespace
}  // namespace hearthvale
