#include "mods/folkmind/mind/mind_test.h"
#include "mods/folkmind/places/resting.h"
#include "mods/folkmind/ways/following.h"

namespace hearthvale {
namespace {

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

TEST_F(NotesTest, DoesOneThingASecondAndThenWhatHeAlwaysDoes) {
    mind().set_state_program(program(Notes{"idle"}));
    mind().enqueue_program(program(Notes{"a", 2}));
    mind().enqueue_program(program(Notes{"b", 1}));
    live(1.05);
    EXPECT_EQ(read(), "") << "the program has run, its first instruction follows";
    live(1);
    EXPECT_EQ(read(), "a1");
    live(10);
    EXPECT_EQ(read(), "a2 b1 idle1 idle1 idle1");
}

TEST_F(NotesTest, WhatWasInterruptedGoesOnWhereItWas) {
    mind().enqueue_program(program(Notes{"a", 3}));
    mind().enqueue_program(program(Notes{"b", 1}));
    live(2.05);
    EXPECT_EQ(read(), "a1");
    mind().interrupt(program(Notes{"now", 2}));
    mind().interrupt(program(Notes{"at once", 1}));
    restart();
    live(15);
    EXPECT_EQ(read(), "at once1 b1 now1 now2 a2 a3");
}

TEST_F(NotesTest, ANewStateProgramTakesOverWhenTheOldOneIsThrough) {
    mind().set_state_program(program(Notes{"old", 3}));
    live(2.05);
    mind().set_state_program(program(Notes{"new", 1}));
    live(2);
    EXPECT_EQ(read(), "old1 old2 old3");
    live(2);
    EXPECT_EQ(read(), "new1");

    mind().set_state_program(program(Notes{"outdated", 3}));
    live(2.05);
    read();
    mind().set_state_program(program(Notes{"last", 1}));
    mind().interrupt(program(Notes{"other", 1}));
    live(4.05);
    EXPECT_EQ(read(), "other1 last1") << "what is left of an outdated state program is dropped";
}

struct HoursTest : NotesTest {
    // Returns the notes of a villager whose land was inactive from the hour `last` to the hour `now`.
    std::string after(double last, double now, const char* entries) {
        villager = {};
        schedules = {};
        clock.set_time_of_day(last / 24);
        mind().step(&schedules);
        schedules.missed_since = schedules.lock;
        from_value(*Value::parse(std::string("return ") + entries), schedules.generic[0]);
        clock.set_time_of_day(now / 24);
        live(12);
        return read();
    }
};

TEST_F(HoursTest, MakesUpForWhatHeMissed) {
    const std::string day = R"({[7] = {{program_name = "test:notes", arguments = {word = "up"}}},
                                [12] = {{program_name = "test:notes", arguments = {word = "eat"}}},
                                [22] = {{program_name = "test:notes", arguments = {word = "bed"}}}})";
    const struct {
        double last, now;
        const char* does;
    } rows[] = {{6.9, 7.0, "up1"}, {7.1, 7.9, ""},   {3, 12.5, "up1 eat1"},
                {12, 0.5, "bed1"}, {23.9, 8, "up1"}, {11, 8, "eat1 bed1 up1"}};
    for (const auto& row : rows)
        EXPECT_EQ(after(row.last, row.now, day.c_str()), row.does) << row.last << " to " << row.now;
}

TEST_F(HoursTest, MissesNothingWhenTheClockIsSetBack) {
    schedules.generic[0] = {{11, {program(Notes{"work", 1})}}, {22, {program(Notes{"bed", 1})}}};
    clock.set_time_of_day(10.5 / 24);  // set back from noon
    live(5);
    EXPECT_EQ(read(), "");
    clock.set_time_of_day(11.0 / 24);
    live(5);
    EXPECT_EQ(read(), "work1");
}

TEST_F(HoursTest, WaitsUntilItIsBedtime) {
    schedules.generic[0] = {{22, {program(UseBed{{.action = TAKE}})}}};
    villager.flags[WAITS] = true;
    clock.set_time_of_day(20.5 / 24);
    live(1);
    EXPECT_TRUE(villager.flags.contains(WAITS));
    clock.set_time_of_day(5.5 / 24);  // players have slept until morning
    live(1);
    EXPECT_FALSE(villager.flags.contains(WAITS));
}

TEST_F(HoursTest, GoesOnWithTheLastOfWhatHeMissed) {
    const ProgramCall work{
        .program_name = Notes::NAME, .arguments = arguments(Notes{"work"}), .is_state_program = true},
        sleep{.program_name = Notes::NAME, .arguments = arguments(Notes{"sleep"}), .is_state_program = true};
    schedules.generic[0] = {{13, {program(Notes{"go"}), work}}, {22, {program(Notes{"bed"}), sleep}}};
    clock.set_time_of_day(22.0 / 24);
    live(9);
    EXPECT_EQ(read(), "go1 bed1 sleep1 sleep1");
}

TEST_F(HoursTest, LeavesWhatHeDidNotComeTo) {
    schedules.generic[0] = {{13, {program(Notes{"walk", 5}), program(Notes{"eat", 1})}},
                            {14, {program(Notes{"work", 1})}}};
    clock.set_time_of_day(13.0 / 24);
    live(4);
    mind().enqueue_program(program(Notes{"later", 1}));
    clock.set_time_of_day(14.0 / 24);
    restart();
    live(12);
    EXPECT_EQ(read(), "walk1 walk2 walk3 walk4 walk5 work1 later1");
}

TEST_F(HoursTest, PicksEntriesByChanceAndByEachOther) {
    EXPECT_EQ(after(6, 7, R"({[7] = {{program_name = "test:notes", arguments = {word = "a"}},
                                     {program_name = "test:notes", arguments = {word = "never"}, chance = 0},
                                     {program_name = "test:notes", arguments = {word = "b"}, depends = {1}},
                                     {program_name = "test:notes", arguments = {word = "c"}, depends = {2}},
                                     {program_name = "test:notes", arguments = {word = "d"}, depends = {5}}}})"),
              "a1 b1");
    // The entries of a schedule wait while a program runs that doesn't allow them.
    villager = {};
    schedules = {};
    clock.set_time_of_day(6.5 / 24);
    mind().step(&schedules);
    for (int hour = 7; hour <= 8; ++hour) schedules.generic[0][hour] = {program(Notes{std::to_string(hour) + "."})};
    mind().enqueue_program(program(Notes{"busy", 1}, {.allow_schedule = false}));
    clock.set_time_of_day(7.0 / 24);
    live(10);
    clock.set_time_of_day(8.0 / 24);
    live(10);
    EXPECT_EQ(read(), "busy1 7.1 8.1");
}

TEST_F(NotesTest, TimersRunBesideHisPrograms) {
    skills.register_timer("test:tick", 5, [&](Mind& self, const Value& args) {
        diary.push_back(*args["word"].text());
        if (diary.size() == 3) self.stop_timer("test:tick");
        return Value();
    });
    EXPECT_FALSE(skills.register_timer("test:tick", 1, {})) << "the first registration stays";
    mind().start_timer("test:tick", {}, Value::Table{{"word", "tick"}});
    mind().start_timer("test:tick", 0.5);
    live(5.2, 0.3);
    restart();
    live(20);
    EXPECT_EQ(read(), "tick tick tick");

    mind().start_timer("test:tick", 2.0, Value::Table{{"word", "tock"}});
    mind().set_state_program(program(Notes{"state"}));
    villager.execution.scheduler_interval = 10;
    live(9);
    EXPECT_EQ(read(), "") << "they wait for the new state program";
    live(3);
    EXPECT_EQ(read(), "state1 tock");

    for (const char* name : {"first", "second"})
        skills.register_callback(name, "interaction", "on_rightclick", [this, name](Mind&) { diary.push_back(name); });
    mind().stop_timer("test:tick");
    mind().set_state_program(program(Notes{"quiet", 0}));
    live(12);
    read();
    mind().enqueue_callbacks("interaction", "on_rightclick");
    live(0.1);
    EXPECT_EQ(read(), "second first");
}

// Whatever interrupts a process, each of its instructions runs exactly once, and in order. Only state programs may
// be repeated or dropped.
TEST_F(NotesTest, LosesAndRepeatsNothing) {
    for (std::uint64_t seed = 0; seed < 50; ++seed) {
        random.reseed(seed);
        Random dice(seed);
        villager = {};
        std::map<std::string, int> planned;
        for (int event = 0; event < 30; ++event) {
            const std::string word = "p" + std::to_string(event) + ".";
            const ProgramCall call = program(Notes{word, dice.between(0, 4)});
            switch (dice.between(0, 6)) {
                case 0: mind().interrupt(call); break;
                case 1: mind().enqueue_program(call); break;
                case 2:
                    mind().priority_enqueue({call, program(Notes{word + "x", 1})});
                    planned[word + "x"] = 1;
                    break;
                case 3: mind().set_state_program(program(Notes{"state", 2})); continue;
                case 4: restart(); continue;
                case 5:
                    mind().begin_talk("bob");
                    live(dice.between(1, 3));
                    mind().end_talk("bob");
                    continue;
                default: live(dice.between(1, 30) / 10.0); continue;
            }
            planned[word] = static_cast<int>(call.arguments["count"].number().value_or(1));
        }
        live(250);
        std::map<std::string, int> done;
        for (const std::string& word : std::exchange(diary, {})) {
            if (word.starts_with("state")) continue;
            const std::string name = word.substr(0, word.size() - 1);
            EXPECT_EQ(word.back() - '0', ++done[name]) << word << ", seed " << seed;
        }
        std::erase_if(planned, [](const auto& plan) { return plan.second == 0; });
        ASSERT_EQ(done, planned) << "seed " << seed;
    }
}

}  // namespace
}  // namespace hearthvale
