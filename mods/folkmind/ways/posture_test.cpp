/*
 * Runs the posture instructions and checks what they leave on the body and in the villager's
 * record. The tests set the body's place and walls by hand, and read its speed, turn and pose.
 * Those with talks check that he afterwards resumes the step or the direction that was
 * interrupted.
 */
#include "mods/folkmind/ways/posture.h"
#include "mods/folkmind/mind/mind_test.h"
#include "mods/folkmind/ways/directions.h"

namespace hearthvale {
namespace {

constexpr double PI = std::numbers::pi;

struct PostureTest : MindTest {
    PostureTest() { register_posture(skills); }
    // Returns what the villager's record says: i for idle, s for sitting, l for lying and w for walking.
    std::string flags() const {
        const Movement& m = villager.npc_state.movement;
        return std::string(m.is_idle ? "i" : "") + (m.is_sitting ? "s" : "") + (m.is_laying ? "l" : "") +
               (m.walking.is_walking ? "w" : "");
    }
    void wake_again() {
        restart();
        Mind he = mind();
        go_on_after_talks(he);
    }
    void expect(const char* who, const std::string& flags_, const Vec& speed, double yaw, const Animation& pose) {
        EXPECT_EQ(flags(), flags_) << who;
        EXPECT_NEAR(distance(body.speed, speed), 0, 1e-9) << who;
        // Yaws that differ by whole turns count as equal, so -PI / 4 would pass for 7 * PI / 4.
        EXPECT_NEAR(std::remainder(body.turn - yaw, 2 * PI), 0, 1e-9) << who;
        EXPECT_EQ(body.pose, pose) << who;
    }
};

TEST(DirectionTest, PointsAlongTheAxesAndBetweenThem) {
    const struct {
        Vec to;
        std::optional<int> direction;
    } rows[] = {{{1, 0, 0.4}, east}, {{1, 0, 1}, north_east},  {{-1, 0, -1}, south_west},
                {{-3, 0, 1}, west},  {{2, 0, -2}, south_east}, {{0, 0, 0}, {}},
                {{1, 5, 0}, {}}};
    for (const auto& row : rows) EXPECT_EQ(get_direction({}, row.to), row.direction) << row.to.x << "," << row.to.z;
    // Yaw grows from north by way of west: south is PI, and south-east is PI / 4 further.
    EXPECT_NEAR(std::remainder(direction_yaw(south_east) - 5 * PI / 4, 2 * PI), 0, 1e-9);
}

TEST_F(PostureTest, FollowsWhatHeIsTold) {
    mind().execute(WalkStep{.yaw = PI / 2, .speed = 2});
    expect("by yaw", "", {-2, 0, 0}, PI / 2, WALKING);
    // The step to the north-east is {1, 0, 1} and isn't scaled to length 1, so that he arrives at
    // the diagonal node in the same time as at a straight one.
    mind().execute(WalkStep{.dir = north_east, .target_pos = Vec{1, 0, 1}});
    expect("to a place", "w", {1, 0, 1}, 7 * PI / 4, WALKING);
    mind().execute(Stand{});
    expect("stands", "i", {}, 7 * PI / 4, STANDING);
    mind().execute(Sit{.pos = Vec{5, 1, 5}, .dir = south});
    expect("sits", "is", {}, PI, SITTING);
    EXPECT_EQ(body.at, Vec(5, 1, 5));
    mind().execute(Lay{});
    expect("lies as he sat", "il", {}, PI, LYING);
    // 1.57 names no direction, but it isn't nothing either, so `Stand` still calls `Rotate`. That
    // falls back to the yaw, which `Stand` passes as 0 when it has none.
    mind().execute(Stand{.dir = 1.57});
    expect("no direction", "i", {}, 0, STANDING);
    mind().execute(Rotate{.start_pos = Vec{}, .end_pos = Vec{-4, 0, 0}});
    expect("turns", "i", {}, PI / 2, STANDING);
}

TEST_F(PostureTest, WalksWhereThereIsRoom) {
    for (const int open : {north, east, south, west}) {
        body.walls.clear();
        for (const int wall : {north, east, south, west})
            if (wall != open) body.walls.insert(node_at(direction_step(wall)));
        body.speed = {};
        // A draw may find no free direction and then leaves the speed at zero, hence the repeated
        // tries.
        for (int tries = 0; tries < 50 && body.speed == Vec(); ++tries)
            mind().execute(WalkStep{.dir = "random_orthogonal", .start_pos = Vec{}});
        EXPECT_EQ(body.speed, direction_step(open));
    }
    // The loop ended with only the west open, so this wall closes the last way out.
    body.walls.insert(node_at(direction_step(west)));
    body.speed = {7, 0, 0};
    mind().execute(WalkStep{.dir = "random_orthogonal", .start_pos = Vec{}});
    EXPECT_EQ(body.speed, Vec(7, 0, 0)) << "he goes on as he was";
}

// The villager stops in the middle of a step while somebody talks with him, and finishes the step afterwards.
TEST_F(PostureTest, StandsStillWhileSomebodyTalksToHim) {
    mind().enqueue_program({.program_name = "nobody knows it"});
    mind().step();
    // `walk_on` does nothing unless the current process is running.
    villager.execution.process_queue.front()->state = ProcessState::running;
    mind().enqueue(WalkStep{.dir = east, .speed = 1, .target_pos = Vec{1, 0, 0}});
    mind().enqueue(Stand{});
    live(1);
    EXPECT_EQ(body.speed, Vec(1, 0, 0));
    live(0.5);
    body.at = {0.5, 0, 0};

    talk("alice");
    talk("bob");
    stop_talking("alice");
    EXPECT_EQ(body.speed, Vec());
    live(100);
    EXPECT_EQ(flags(), "w");
    wake_again();
    // Half a node is left, and half a second of the step's time, because the talk didn't use any
    // of it up: 0.5 / 0.5 = 1.
    EXPECT_NEAR(body.speed.x, 1, 1e-5);
    body.at = {1, 0, 0};
    live(0.6);
    expect("there", "i", {}, direction_yaw(east), STANDING);
}

TEST_F(PostureTest, TurnsBackAfterATalk) {
    const auto talk_to = [&](const Vec& partner) {
        Mind he = mind();
        turn_to_partner(he, partner);
        talk("alice", 2);
    };
    mind().execute(Stand{.dir = east});
    talk_to({-5, 0, 0});
    live(1.5);
    talk_to({0, 0, 5});
    talk("bob");
    live(5);
    EXPECT_EQ(body.turn, direction_yaw(north)) << "bob still talks";
    stop_talking("bob");
    // He was turned twice, first to the west and then to the north, but goes back to the direction
    // from before the first talk.
    EXPECT_EQ(body.turn, direction_yaw(east));

    talk_to({0, 0, 5});
    wake_again();
    EXPECT_EQ(body.turn, direction_yaw(east));

    mind().execute(Sit{});
    talk_to({0, 0, 5});
    EXPECT_EQ(body.turn, direction_yaw(east)) << "he stays as he sits";
}

}  // namespace
}  // namespace hearthvale
