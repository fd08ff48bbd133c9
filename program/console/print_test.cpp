/*
 * Checks the exact text that the console prints for events, rounded numbers, missing values and
 * inventory slots. The fixture starts a game, whose objects serve to look up ids in the event
 * lines.
 */
#include "program/console/print.h"

#include "mods/game_test.h"

namespace hearthvale {

// Starts the game before each test, because the events need `alice` and the engine's objects.
struct PrintTest : GameTest {
    PrintTest() { start(); }
};

TEST_F(PrintTest, EventsBeginWithTheirKind) {
    // No object has this id, so a sound on it has to fall back to the number.
    const ObjectId gone{99};
    const std::pair<Event, const char*> cases[] = {
        {ChatEvent{"alice", "say \"hi\"\nthere"}, R"(chat alice "say \"hi\"\nthere")"},
        {SoundEvent{1, {"dig"}, {}}, "sound dig gain=1"},
        {SoundEvent{
             1, {"dig", 0.25}, {.at = Vec{1, 2.00004, -0.00001}, .to_player = "bob", .distance = 16, .loop = true}},
         "sound dig gain=0.25 distance=16 at=(1,2,0) to=bob loop"},
        {SoundEvent{1, {"moo"}, {.on = alice->id()}}, "sound moo gain=1 on=#alice"},
        {SoundEvent{1, {"moo"}, {.on = gone}}, "sound moo gain=1 on=#99"},
        {StopEvent{1, "rain"}, "stop rain"},
        {ParticlesEvent{{.texture = "smoke.png", .amount = 5, .position = {{0, 1, 0}, {1, 2, -3}}}},
         "particles smoke.png 5 at=(0.5,1.5,-1.5)"},
        {FormEvent{"alice", ""}, "form alice \"\""},
        {FormEvent{"alice", "(1,9,3)"}, "form alice (1,9,3)"},
        {CloseEvent{"alice", "default:chest"}, "close alice default:chest"},
        {ViolationEvent{"", {1, -2, 3}}, "violation \"\" (1,-2,3)"},
        {DeathEvent{"alice"}, "died alice"},
    };
    for (const auto& [event, text] : cases) EXPECT_EQ(event_text(event, engine.objects), text);
}

TEST_F(PrintTest, MeasuredNumbersAreRounded) {
    // The escaped quote doesn't end the text, so 1.23456 behind it stays as it is.
    EXPECT_EQ(measured(R"({age=0.7999999999999999, at=(1.00004,-0.00001,3), key_12.34567=2, of="a\"1.23456", 5})"),
              R"({age=0.8, at=(1,0,3), key_12.34567=2, of="a\"1.23456", 5})");
    // `std::from_chars` would read the beginning as infinity, but a number is looked for only at a
    // digit or a minus.
    EXPECT_EQ(measured("infinite"), "infinite");
}

TEST_F(PrintTest, ValuesThatAreNotThereAreNone) {
    EXPECT_EQ(value_text(std::string()), "\"\"");
    EXPECT_EQ(value_text(Groups{}), "none");
    EXPECT_EQ(value_text(std::optional<int>()), "none");
    EXPECT_EQ(value_text(ItemDef::Use()), "none");
    EXPECT_EQ(value_text(false), "false");
    EXPECT_EQ(slot_lines({"", "default:cobble 12", "", "default:pick wear=9"}, "main "),
              (Lines{"main 2 default:cobble 12", "main 4 default:pick wear=9"}));
    // The map sorts by the bare key, before quotes are added, so b comes ahead of two words.
    EXPECT_EQ(entry_lines({{"two words", "1"}, {"b", "none"}}), (Lines{"b = none", "\"two words\" = 1"}));
}

}  // namespace hearthvale
