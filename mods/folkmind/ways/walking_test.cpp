#include "mods/folkmind/ways/walking.h"
#include "engine/terrain/terrain.h"
#include "mods/folkmind/home_test.h"
#include "mods/folkmind/mind/leisure.h"

namespace hearthvale {
namespace {

using WalkingTest = HomeTest;

TEST_F(WalkingTest, FindsBackToItsWay) {
    constexpr Pos INSIDE{5, 9, 4};
    run(WalkToPos{.end_pos = to_value(INSIDE)});
    live(1.8);
    run(WalkToPos{.end_pos = to_value(Pos{-9, 9, -6})});
    live(2);
    run(WalkToPos{.end_pos = to_value(Pos{-9, 9, 9})});
    live(40);
    EXPECT_EQ(node_at(creature.position()), INSIDE);
    EXPECT_FALSE(folkmind.ways.openables.is_open(DOOR));
    EXPECT_TRUE(FolkMind::villager(creature)->execution.process_queue.empty());
}

// Who is called away again as soon as he may go on returns to his way, and not to where he was called away last.
TEST_F(WalkingTest, FindsBackToItsWayAfterTwoBreaks) {
    constexpr Pos GOAL{9, 9, -5}, FIRST{-9, 9, -6}, SECOND{-9, 9, 9};
    run(WalkToPos{.end_pos = to_value(GOAL)});
    live(1.8);
    run(WalkToPos{.end_pos = to_value(FIRST)});
    const auto& queue = FolkMind::villager(creature)->execution.process_queue;
    while (queue.front()->interrupted_process) live(0.1);
    run(WalkToPos{.end_pos = to_value(SECOND)});
    live(10);
    double nearest = INFINITY;
    for (int i = 0; i < 300; ++i) {
        live(0.1);
        nearest = std::min(nearest, distance(creature.position(), Vec(FIRST)));
    }
    EXPECT_GT(nearest, 3);
    EXPECT_EQ(node_at(creature.position()), GOAL);
}

// The feet of somebody who walks on slabs or on a street are in the node of his floor.
TEST_F(WalkingTest, FindsBackToItsWayOnALowFloor) {
    constexpr Pos GOAL{-4, 9, -5};
    fill({{-18, 9, -9}, {-6, 9, -1}}, "stairs:slab_stone");
    creature.set_position({-18, FLOOR + 0.5, -5});
    run(WalkToPos{.end_pos = to_value(GOAL)});
    wait(2);
    run(WalkToPos{.end_pos = to_value(Pos{-16, 9, 4})});
    for (int i = 0; i < 250; ++i) {
        const Vec before = creature.position();
        engine.step(0.1);
        EXPECT_LT(distance(creature.position(), before), 0.8) << position_text(before);
    }
    EXPECT_EQ(node_at(creature.position()), GOAL);
}

// He may have strolled against a fence, and then stands in its node.
TEST_F(WalkingTest, GoesAroundTheFenceAtWhichHeLeans) {
    fill({{-10, 9, -4}, {-10, 9, 4}}, "default:fence_wood");
    for (const int side : {-1, 1}) {
        const Pos goal{-10 - side * 4, 9, 0};
        creature.set_position({-10 + side * 0.34, FLOOR, 0});
        run(WalkToPos{.end_pos = to_value(goal), .enforce_move = false});
        double farthest = 0;
        for (int i = 0; i < 100; ++i) {
            wait(0.1);
            farthest = std::max(farthest, std::abs(creature.position().z));
        }
        EXPECT_GT(farthest, 4.5) << "he doesn't pass through it";
        EXPECT_EQ(node_at(creature.position()), goal);
    }
}

TEST_F(WalkingTest, ComesBackFromBehindTheActiveLand) {
    const ObjectId id = creature.id();
    engine.terrain.emerge({{40, 8, 0}, {70, 12, 0}});
    creature.set_position({60, FLOOR, 0});
    run(WalkToPos{.end_pos = to_value(Pos{40, 9, 0}), .enforce_move = false});
    wait(15);
    ASSERT_NE(engine.objects.find(id), nullptr);
    EXPECT_EQ(node_at(creature.position()), (Pos{40, 9, 0}));
}

// All villagers have to go somewhere at the same hour. Only SEARCHES of them may search for a path in one step.
TEST_F(WalkingTest, SetOutOneAfterTheOther) {
    constexpr int VILLAGE = 78, SEARCHES = 10;
    engine.clock.set_time_of_day(21.5 / 24);
    std::vector<const Creature*> people;
    for (int i = 0; i < VILLAGE; ++i) {
        Creature& other = villager({-20.0 + i % 13, FLOOR, -20.0 + i / 13 * 2}, "return {initialized = true}");
        other.change_data<Habits>().schedules.generic[0][22] = {
            program(WalkToPos{.end_pos = to_value(Pos{i % 13, 9, -8 - i / 13})})};
        folkmind.npc(other).set_state_program(program(Idle{.wander_chance = 0}));
        people.push_back(&other);
    }
    live(20);
    const auto under_way = [&] {
        return static_cast<int>(std::count_if(people.begin(), people.end(), [](const Creature* other) {
            return FolkMind::villager(*other)->npc_state.movement.walking.target_pos.has_value();
        }));
    };
    EXPECT_EQ(under_way(), 0);
    engine.clock.set_time_of_day(22.0 / 24);
    int last = 0;
    for (int i = 0; i < 100; ++i) {
        live(0.1);
        const int now = under_way();
        EXPECT_LE(now - last, SEARCHES);
        last = now;
    }
    EXPECT_EQ(last, VILLAGE);
}

// The search for a far path can take twice as long, so that fewer of them fit into one step.
TEST_F(WalkingTest, GoesFarWithoutLongerSteps) {
    engine.clock.advance(1);
    for (int i = 0; i < 5; ++i) EXPECT_EQ(folkmind.ways.searches.wait(2), 0);
    EXPECT_GT(folkmind.ways.searches.wait(), 0);

    // The way leads up and down between walls.
    fill({{-20, 9, -29}, {-12, 14, -29}}, "default:stone");
    fill({{-20, 9, -3}, {-12, 14, -3}}, "default:stone");
    for (int x = -20; x <= -12; x += 2) fill({{x, 9, -28}, {x, 14, -4}}, "default:stone");
    for (const Pos gap : {Pos{-12, 9, -28}, {-14, 9, -4}, {-16, 9, -28}, {-18, 9, -4}})
        fill({gap, gap.above(5)}, "air");
    run(WalkToPos{.end_pos = to_value(Pos{-19, 9, -28}), .far = true});
    live(70);
    EXPECT_EQ(node_at(creature.position()), Pos(-19, 9, -28));
}

TEST_F(WalkingTest, WalksEvenlyThroughSnowAndOverSlabs) {
    fill({{-4, 9, -9}, {-1, 9, -1}}, "default:snow");
    fill({{0, 9, -9}, {3, 9, -1}}, "stairs:slab_stone");
    creature.set_position({-6, FLOOR, -5});
    for (const Pos goal : {Pos{5, 9, -5}, Pos{-2, 9, -5}}) {
        run(WalkToPos{.end_pos = to_value(goal), .enforce_move = false});
        for (int i = 0; i < 80; ++i) {
            engine.step(0.1);
            const Vec at = creature.position();
            EXPECT_LT(at.y, FLOOR + (at.x < -1.5 ? 0.2 : 0.6)) << position_text(at);
        }
        EXPECT_EQ(node_at(creature.position()), goal);
    }
}

}  // namespace
}  // namespace hearthvale
