/*
 * Drives one villager's processes, timers and callbacks through simulated seconds and checks the
 * order of what he does. A Notes program queues numbered instructions that write to a diary, so
 * Notes{"a", 2} leaves a1 and a2, and read() returns the entries and empties it. Odd durations
 * such as 2.05 read just after something has fallen due.
 */
#include "mods/folkmind/mind/mind_test.h"

namespace hearthvale {
namespace {

TEST_F(NotesTest, DoesOneThingASecondAndThenWhatHeAlwaysDoes) {
    mind().set_state_program(program(Notes{"idle"}));
    mind().enqueue_program(program(Notes{"a", 2}));
    mind().enqueue_program(program(Notes{"b", 1}));
    // The scheduler starts `a` at second 1, and its instruction timer needs one more, so a1 is
    // written at 2.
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
    // Each interrupted process returns to the end of the queue. "at once" holds "now", which holds
    // `a`: when "at once" ends, "now" queues up behind `b`, and when "now" ends, `a` goes on with
    // a2.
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
    // This pauses "outdated", which is no longer the state process when "other" ends, so `finish`
    // drops it instead of queueing it again.
    mind().interrupt(program(Notes{"other", 1}));
    live(4.05);
    EXPECT_EQ(read(), "other1 last1") << "what is left of an outdated state program is dropped";
}

TEST_F(NotesTest, TimersRunBesideHisPrograms) {
    skills.register_timer("test:tick", 5, [&](Mind& self, const Value& args) {
        diary.push_back(*args["word"].text());
        if (diary.size() == 3) self.stop_timer("test:tick");
        return Value();
    });
    EXPECT_FALSE(skills.register_timer("test:tick", 1, {})) << "the first registration stays";
    mind().start_timer("test:tick", {}, Value::Table{{"word", "tick"}});
    // A running timer keeps its interval of 5 and its arguments, so this start changes nothing.
    mind().start_timer("test:tick", 0.5);
    live(5.2, 0.3);
    restart();
    live(20);
    EXPECT_EQ(read(), "tick tick tick");

    mind().start_timer("test:tick", 2.0, Value::Table{{"word", "tock"}});
    mind().set_state_program(program(Notes{"state"}));
    // This has to follow `set_state_program`, which cuts the interval to 1. The program now starts
    // at 10, state1 follows at 11, and the timer of 2 seconds, standing still until 10, fires at
    // 12.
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
    // `run_monitor` goes through the waiting callbacks from the back, so the last one queued runs
    // first.
    EXPECT_EQ(read(), "second first");
}

// Whatever interrupts a process, each of its instructions runs exactly once, and in order. Only state programs may
// be repeated or dropped.
TEST_F(NotesTest, LosesAndRepeatsNothing) {
    for (std::uint64_t seed = 0; seed < 50; ++seed) {
        random.reseed(seed);
        // The events have their own generator, so the plan doesn't depend on how many numbers the
        // mind draws.
        Random dice(seed);
        villager = {};
        std::map<std::string, int> planned;
        for (int event = 0; event < 30; ++event) {
            const std::string word = "p" + std::to_string(event) + ".";
            // Counts stay below 10 because the check below reads the number from a single last
            // digit.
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
                    talk("bob");
                    live(dice.between(1, 3));
                    stop_talking("bob");
                    continue;
                default: live(dice.between(1, 30) / 10.0); continue;
            }
            planned[word] = static_cast<int>(call.arguments["count"].number().value_or(1));
        }
        // At most 30 * (4 + 1) = 150 planned instructions can be waiting, at one a second, which
        // leaves time for changes between processes.
        live(250);
        std::map<std::string, int> done;
        for (const std::string& word : std::exchange(diary, {})) {
            if (word.starts_with("state")) continue;
            const std::string name = word.substr(0, word.size() - 1);
            // The digit must equal the running count: after p3.1, only p3.2 fits, so a repeated or
            // skipped instruction shows here.
            EXPECT_EQ(word.back() - '0', ++done[name]) << word << ", seed " << seed;
        }
        // A program with count 0 writes nothing and has no entry in `done`.
        std::erase_if(planned, [](const auto& plan) { return plan.second == 0; });
        // Instructions missing at the end of a program show only in this comparison of totals.
        ASSERT_EQ(done, planned) << "seed " << seed;
    }
}

}  // namespace
}  // namespace hearthvale
