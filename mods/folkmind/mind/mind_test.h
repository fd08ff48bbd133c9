#pragma once

#include <gtest/gtest.h>

#include <set>

#include "mods/folkmind/mind/mind.h"
#include "mods/folkmind/mind/talks.h"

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
            if (!schedules.has_new_hour(clock) && Mind::nothing_due(villager, clock)) continue;
            Mind he = mind();
            he.step();
            if (has_hours_to_keep(villager, schedules, clock)) keep_hours(he, schedules);
        }
    }
    void talk(const std::string& player, double seconds = INFINITY) {
        Mind he = mind();
        begin_talk(he, player, seconds);
    }
    void stop_talking(const std::string& player) {
        Mind he = mind();
        end_talk(he, player);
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
};

// An instruction that writes a word into the diary.
struct Note {
    static constexpr const char* NAME = "test:note";
    std::string word;
    static void fields(auto& r, auto&& field) { field("word", r.word); }
    void run(Mind&, std::vector<std::string>& diary) const { diary.push_back(word); }
};
// A program that queues `count` notes.
struct Notes {
    static constexpr const char* NAME = "test:notes";
    std::string word;
    int count = 1;
    static void fields(auto& r, auto&& field) {
        field("word", r.word);
        field("count", r.count);
    }
    void run(Mind& self) const {
        for (int i = 1; i <= count; ++i) self.enqueue(Note{word + std::to_string(i)});
    }
};

struct NotesTest : MindTest {
    NotesTest() {
        skills.instructions.add<Note>(diary);
        skills.programs.add<Notes>();
    }
    std::string read() {
        std::string text;
        for (const std::string& word : std::exchange(diary, {})) text += (text.empty() ? "" : " ") + word;
        return text;
    }
    std::vector<std::string> diary;
};

}  // namespace hearthvale
