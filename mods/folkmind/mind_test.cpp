/*
 * Drives a mind through simulated seconds with programs that plan notes and instructions that
 * write them into a diary, then compares the diary with the expected order. Running a program
 * takes a turn of its own, as does each note it planned. The tests cover queueing, interruption,
 * restarts and the change of state programs, at last in a random mix.
 */
#include "mods/folkmind/mind_test.h"

namespace hearthvale {
namespace {

// Writes a word into the diary.
struct Note {
    static constexpr const char* NAME = "test:note";
    std::string word;
    static void fields(auto& r, auto&& field) { field("word", r.word); }
    void run(Mind&, std::vector<std::string>& diary) const { diary.push_back(word); }
};
// Plans so many notes.
struct Notes {
    static constexpr const char* NAME = "test:notes";
    std::string word;
    int count = 1;
    static void fields(auto& r, auto&& field) {
        field("word", r.word);
        field("count", r.count);
    }
    void run(Mind& self) const {
        // Only plans: the notes reach the diary later, one by one. They are numbered from 1, and a
        // count of 0 plans none.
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
        // Empties the diary, so each call gives only what was written since the last one.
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
    // Ten turns: a2, run b, b1, run idle, idle1, then twice more run and idle1, then one more run.
    // The state program starts again whenever nothing else is left.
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
    // The last interruption comes first, then the queued b, then the earlier interruption, and
    // only then the rest of a. The restart must keep all of them.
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
    // Throws away what the outdated program has written so far.
    read();
    mind().set_state_program(program(Notes{"last", 1}));
    mind().interrupt(program(Notes{"other", 1}));
    live(4.05);
    EXPECT_EQ(read(), "other1 last1") << "what is left of an outdated state program is dropped";
}

// Whatever comes in between, each instruction is followed once, in the order of its process.
TEST_F(NotesTest, LosesAndRepeatsNothing) {
    for (std::uint64_t seed = 0; seed < 50; ++seed) {
        random.reseed(seed);
        // A generator apart from the villager's own, so that the events of a seed don't depend on
        // how often he draws.
        Random dice(seed);
        // Drops what the previous seed left in his mind.
        villager = {};
        villager.schedules.lock = 12;
        std::map<std::string, int> planned;
        for (int event = 0; event < 30; ++event) {
            const std::string word = "p" + std::to_string(event) + ".";
            const ProgramCall call = program(Notes{word, dice.between(0, 4)});
            switch (dice.between(0, 6)) {
                case 0: mind().interrupt(call); break;
                case 1: mind().enqueue_program(call); break;
                case 2:
                    // Plans two programs under different names, "p7." and "p7.x", so that each is
                    // counted by itself.
                    mind().priority_enqueue({call, program(Notes{word + "x", 1})});
                    planned[word + "x"] = 1;
                    break;
                case 3: mind().set_state_program(program(Notes{"state", 2})); continue;
                case 4: restart(); continue;
                case 5:
                    mind().begin_talk("bob", "talk");
                    live(dice.between(1, 3));
                    mind().end_talk("bob", "talk");
                    continue;
                default: live(dice.between(1, 30) / 10.0); continue;
            }
            planned[word] = static_cast<int>(call.arguments["count"].number().value_or(1));
        }
        // Enough to work off everything: 30 events plan at most 7 turns each, two programs and
        // five notes, which makes 210.
        live(250);
        std::map<std::string, int> done;
        for (const std::string& word : std::exchange(diary, {})) {
            // State programs repeat for as long as he is idle, so their notes have no fixed
            // number.
            if (word.starts_with("state")) continue;
            const std::string name = word.substr(0, word.size() - 1);
            // The last character is the note's number, a single digit since counts end at 4.
            // "p7.2" has to be the second note of "p7."; a lost, repeated or swapped one breaks
            // the count.
            EXPECT_EQ(word.back() - '0', ++done[name]) << word << ", seed " << seed;
        }
        // A program of no notes leaves no trace in the diary.
        std::erase_if(planned, [](const auto& plan) { return plan.second == 0; });
        ASSERT_EQ(done, planned) << "seed " << seed;
    }
}

}  // namespace
}  // namespace hearthvale
