#pragma once

#include <gtest/gtest.h>

#include <set>

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

// A body without a world around it, which can't stand in `walls`.
struct PaperBody : Body {
    Vec at, speed;
    double turn = 0;
    Animation pose;
    std::set<Pos> walls;
    int left = 0;  // how many times it had to leave its place

    ObjectId id() const override { return {}; }
    Vec position() const override { return at; }
    void set_position(const Vec& feet) override { at = feet; }
    Vec velocity() const override { return speed; }
    void set_velocity(const Vec& velocity) override { speed = velocity; }
    double yaw() const override { return turn; }
    void set_yaw(double yaw) override { turn = yaw; }
    void animate(const Animation& animation) override { pose = animation; }
    void set_stepheight(double) override {}
    void leave_place() override { ++left; }
    bool can_stand(const Vec& feet) const override { return !walls.contains(node_at(feet)); }
};

// A villager without a creature, of whom only the mind is tested.
struct MindTest : testing::Test {
    MindTest() {
        clock.restore(Clock::SECOND, 0.5, 0, 1'000'000);
        schedules.lock = 12;
    }

    Mind mind() { return {skills, clock, random, villager, body}; }
    void live(double seconds, double dtime = 0.1) {
        for (; seconds > dtime / 2; seconds -= dtime) {
            clock.advance(static_cast<std::int64_t>(dtime * Clock::SECOND + 0.5));
            const bool schedule_due = schedules.has_new_hour(clock);
            if (!schedule_due && Mind::nothing_due(villager, clock)) continue;
            ++steps;
            mind().step(schedule_due ? &schedules : nullptr);
        }
    }
    // Stores the villager and loads him again, as when the game restarts.
    void restart() {
        Villager stored;
        ASSERT_TRUE(from_value(*Value::parse(to_value(villager).serialize()), stored));
        villager = std::move(stored);
    }

    Skills skills;
    Clock clock;
    Random random;
    Villager villager;
    Schedules schedules;
    PaperBody body;
    int steps = 0;
};

}  // namespace hearthvale
