/*
 * Checks which entries of a schedule a villager follows when hours strike one by one, are skipped
 * by the clock, or go by while something holds him. The first group runs small programs that leave
 * notes such as "up1", so that one string shows what ran and in which order. Villager, schedules
 * and clock live on between the rows of a table, so each row first puts them back to a known hour.
 * Setting the clock does nothing by itself: the hours strike in the steps after it. The last group
 * plays evenings in a house with a bed and a player, and checks places and poses instead of notes.
 */
#include "mods/folkmind/mind/hours.h"

#include "mods/folkmind/home_test.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/mind_test.h"
#include "mods/folkmind/mind/property_change.h"
#include "mods/folkmind/ways/following.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

struct HoursTest : NotesTest {
    // The entries that `flag` returns run this skill, so it has to be there before any schedule
    // uses them.
    HoursTest() { register_property_change(skills); }
    // Returns an entry that changes the villager's wares or his trade, here a flag.
    static ProgramCall flag(const std::string& name) {
        return program(InternalPropertyChange{
            .property = "flag", .args = Value::Table{{"flag_name", name}, {"action", "set"}, {"flag_value", true}}});
    }
    static ProgramCall state(const std::string& word) {
        ProgramCall call = program(Notes{word});
        // Entries marked so are kept even from an earlier hour of a day that was mostly missed,
        // but only the last of them counts.
        call.is_state_program = true;
        return call;
    }
    // Lets the clock of a villager who has nothing else to do go from one hour to another, and returns his notes. His
    // land was inactive for `seconds_away`; if that is 0, the clock was set.
    std::string after(double last, double now, const DaySchedule& day, double seconds_away = 0) {
        villager = {};
        schedules = {};
        // The lock is still -1 here, so this hour strikes without counting as missed. The schedule
        // is filled in only afterwards, so that no entry of the hour `last` gets into the notes.
        set_clock(last);
        schedules.generic[0] = day;
        set_clock(now, seconds_away);
        live(12);
        return read();
    }
    void set_clock(double hour, double seconds_away = 0) {
        clock.set_time_of_day(hour / 24);
        // The time away has to reach `strike_hours` before the next step, which would strike the
        // same hours as if no time had passed. The step then finds the lock up to date, adds no
        // hour, and only queues what is due.
        if (seconds_away > 0) {
            Mind he = mind();
            strike_hours(he, schedules, seconds_away);
        }
        live(0.1);
    }
    // Lets the hours strike one by one until `last` has begun.
    void let_strike(int last) {
        // The hour is cut to a whole number, so 0.01 is added lest rounding leave it just below,
        // as 13 instead of 14. After 23 comes 0. The loop runs at least once: if `last` has struck
        // already, a whole day goes by.
        do set_clock((schedules.lock + 1) % 24 + 0.01);
        while (schedules.lock != last);
    }
    // Program and action are all that marks an hour as bedtime, so this ends his waiting although
    // it names no bed.
    static inline const ProgramCall to_bed = program(UseBed{{.action = TAKE}});
};

TEST_F(HoursTest, MakesUpForWhatHeMissed) {
    // From 3 to 12 are 9 hours, so he does both "up" and "eat". From 8 to 22 are 14, more than
    // half a day, so "eat" is left out and only "bed" remains. From 12 to 0 are exactly 12, which
    // is not yet too many.
    const DaySchedule day{{7, {program(Notes{"up"})}}, {12, {program(Notes{"eat"})}}, {22, {program(Notes{"bed"})}}};
    const struct {
        double last, now;
        const char* does;
    } rows[] = {{6.9, 7.0, "up1"}, {7.1, 7.9, ""},    {3, 12.5, "up1 eat1"}, {12, 0.5, "bed1"}, {23.9, 8, "up1"},
                {11, 8, "up1"},    {8, 22.9, "bed1"}, {22.5, 11, "up1"},     {12, 10.5, "up1"}, {7, 6.1, "bed1"}};
    for (const auto& row : rows)
        for (const double seconds_away : {0, 1})
            EXPECT_EQ(after(row.last, row.now, day, seconds_away), row.does)
                << row.last << " to " << row.now << ", " << seconds_away;
}

TEST_F(HoursTest, GetsTheWaresOfADayThatTheClockHasSkipped) {
    const DaySchedule day{{7, {flag("bread"), program(Notes{"up"}), state("about")}},
                          {14, {program(Notes{"home"}), flag("trades")}},
                          {22, {program(Notes{"bed"}), flag("closed")}}};
    // The hours 6 to 18 are 13, one more than half a day. So "up" is skipped, but the flag and the
    // state program of hour 7 still count, as does all of hour 14. Hour 22 isn't among them.
    EXPECT_EQ(after(5, 18.5, day), "about1 home1 about1 about1 about1");
    EXPECT_TRUE(villager.flags.contains("bread") && villager.flags.contains("trades"));
    EXPECT_FALSE(villager.flags.contains("closed")) << "that was the day before";
}

TEST_F(HoursTest, GoesOnWithTheLastOfWhatHeMissed) {
    schedules.generic[0] = {{13, {program(Notes{"go"}), state("work")}}, {22, {program(Notes{"bed"}), state("sleep")}}};
    clock.set_time_of_day(22.0 / 24);
    live(9);
    // There is no "work1", because the state program of hour 22 removes that of hour 13 from the
    // due entries before either is queued.
    EXPECT_EQ(read(), "go1 bed1 sleep1 sleep1");
}

TEST_F(HoursTest, LeavesWhatHeDidNotComeTo) {
    schedules.generic[0] = {{13, {program(Notes{"walk", 5}), program(Notes{"eat", 1})}},
                            {14, {program(Notes{"work", 1})}}};
    clock.set_time_of_day(13.0 / 24);
    live(4);
    // This belongs to no hour, so it stays when hour 14 drops "eat", which hasn't begun. "work" is
    // put in before it, right behind the walk that is still running.
    mind().enqueue_program(program(Notes{"later", 1}));
    clock.set_time_of_day(14.0 / 24);
    restart();
    live(12);
    EXPECT_EQ(read(), "walk1 walk2 walk3 walk4 walk5 work1 later1");
}

TEST_F(HoursTest, PicksEntriesByChanceAndByEachOther) {
    const auto entry = [](const char* word, int chance, std::vector<int> depends) {
        ProgramCall call = program(Notes{word});
        call.chance = chance;
        call.depends = std::move(depends);
        return call;
    };
    // `depends` counts from 1 and includes entries that weren't picked: "b" needs "a", while "c"
    // needs "never" and falls out with it. "d" is the fifth itself, and an entry can only depend
    // on one before it. Chances of 100 and 0 leave nothing to luck.
    EXPECT_EQ(after(6, 7,
                    {{7,
                      {entry("a", 100, {}), entry("never", 0, {}), entry("b", 100, {1}), entry("c", 100, {2}),
                       entry("d", 100, {5})}}}),
              "a1 b1");
}

// Whatever holds the villager, and however the reasons overlap, he does afterwards what the hours have asked meanwhile.
TEST_F(HoursTest, DoesWhatHeMissedWhileHeWasHeld) {
    const InterruptOptions busy{.allow_schedule = false};
    const struct {
        const char* why;
        std::function<void()> begin, end;
    } rows[] = {
        {"talks", [&] { talk("alice"); }, [&] { stop_talking("alice"); }},
        {"talks with two players",
         [&] {
             talk("alice");
             talk("bob");
             live(1);
             stop_talking("alice");
         },
         [&] { stop_talking("bob"); }},
        {"is busy",
         [&] {
             mind().interrupt(program(Notes{"busy", 40}, busy));
         },
         [&] { live(40); }},
        {"is busy with something else in between",
         [&] {
             mind().interrupt(program(Notes{"busy", 40}, busy));
             mind().interrupt(program(Notes{"between", 20}));
         },
         [&] { live(60); }},
        {"talks while he is busy",
         [&] {
             mind().interrupt(program(Notes{"busy", 5}, busy));
             talk("alice");
             talk("bob", 3);
         },
         [&] {
             stop_talking("alice");
             live(8);
         }},
        {"talks when he is free again",
         [&] {
             mind().interrupt(program(Notes{"busy", 2}, busy));
             live(5);
             talk("alice");
         },
         [&] { stop_talking("alice"); }},
        {"waits", [&] { villager.flags[WAITS] = true; }, [&] { villager.flags.erase(WAITS); }},
    };
    for (const auto& row : rows) {
        villager = {};
        // The clock may still stand at 14 from the row before. With the lock back at 12, the first
        // step in `begin` would then strike the hours too early.
        set_clock(12.5);
        schedules = {.lock = 12, .generic = {{0, {{13, {program(Notes{"eat"})}}, {14, {program(Notes{"work"})}}}}}};
        row.begin();
        let_strike(14);
        live(2);
        EXPECT_EQ(read().find("eat"), std::string::npos) << row.why;
        restart();
        row.end();
        live(8);
        const std::string done = read();
        // Only the end is compared, because programs that held him have left notes of their own
        // before it.
        EXPECT_TRUE(done.ends_with("eat1 work1")) << row.why << ": " << done;
    }
}

// Unlike a villager who was free when the next hour struck, he keeps "eat", which hadn't begun: it
// goes before "work". The state program "sit" is dropped all the same.
TEST_F(HoursTest, HasNoTimeForAnHourWhileHeTalks) {
    schedules.generic[0] = {{13, {program(Notes{"walk"}), program(Notes{"eat"}), state("sit")}},
                            {14, {program(Notes{"work"})}}};
    set_clock(13);
    talk("alice");
    let_strike(14);
    stop_talking("alice");
    live(6);
    EXPECT_EQ(read(), "walk1 eat1 work1");
}

TEST_F(HoursTest, WaitsUntilItIsBedtime) {
    // From 14.5 to 13 are 23 hours. If no time has passed, only the latest busy hour counts, which
    // is 7, and he waits on; after 1150 seconds hour 22 counts too and ends it. From 14.5 to 14.6
    // no hour strikes, but 1210 seconds away make it a whole day, and 60 don't.
    const struct {
        double told, now, seconds_away;
        bool waits;
    } rows[] = {
        {20.5, 21.5, 0, true},     {20.5, 22, 0, false},    {20.5, 5.5, 0, false},  // players have slept until morning
        {14.5, 13, 0, true},  // the clock was set: it is noon again, and not the next day
        {8.5, 22.5, 0, false},     {14.5, 13, 3600, false}, {14.5, 13, 1150, false}, {14.5, 14.6, 1210, false},
        {14.5, 14.4, 1190, false}, {14.5, 14.6, 60, true},
    };
    for (const auto& row : rows) {
        after(row.told, row.told, {{7, {program(Notes{"up"})}}, {22, {to_bed}}});
        // Set only now, because `after` begins with a new villager.
        villager.flags[WAITS] = true;
        set_clock(row.now, row.seconds_away);
        EXPECT_EQ(waits(villager), row.waits) << row.told << " to " << row.now << ", " << row.seconds_away;
    }
}

TEST_F(HoursTest, GoesToBedAfterAWholeDayOfWaiting) {
    after(22.1, 22.2, {{7, {program(Notes{"up"})}}, {22, {program(Notes{"bed"}), to_bed}}});
    villager.flags[WAITS] = true;
    // These are 23 hours, from 23 round to 21. None of them has a bed entry, so he is still held
    // and all of them count as missed.
    let_strike(21);
    live(5);
    EXPECT_EQ(read(), "");
    restart();
    // Hour 22 makes it 24 missed hours and ends the waiting. That is more than half a day, so "up"
    // is left out and only the latest hour is followed.
    set_clock(22.1);
    live(5);
    EXPECT_EQ(read(), "bed1");
}

TEST_F(HoursTest, RepeatsOnlyWhatIsUndone) {
    schedules.generic[0] = {{13, {program(Notes{"eat", 3}), state("sit")}}};
    const struct {
        double seconds;
        bool repeats;
    } rows[] = {{0.5, true}, {2, true}, {8, false}, {20, false}};
    // After 0.5 and 2 seconds "eat" is still running. Later only the state program is left, and as
    // it has begun, nothing is undone. Repeating sets `missed_since` to 12 while the lock is 13,
    // which makes one missed hour.
    for (const auto& row : rows) {
        villager = {};
        schedules.lock = 12;
        schedules.missed_since = -1;
        set_clock(13);
        live(row.seconds);
        if (!row.repeats) {  // what a state program has queued doesn't count
            mind().enqueue_program(flag("strolls"));
            // Marked by hand as if an hour had queued it. It must still not count, because no
            // entry of hour 13 has a program of that name.
            villager.execution.process_queue.back()->is_of_hour = true;
        }
        schedules.repeat_undone(villager.execution);
        EXPECT_EQ(schedules.missed(), row.repeats ? 1 : 0) << row.seconds;
    }
}

// ---- In a house

struct BedtimeTest : HomeTest {
    BedtimeTest() {
        Schedules& schedules = creature.change_data<Habits>().schedules;
        ProgramCall sleep = program(Idle{.wander_chance = 0}, {.allow_rightclick = false});
        ProgramCall work = program(Idle{.wander_chance = 0});
        sleep.is_state_program = work.is_state_program = true;
        schedules.generic[0] = {
            {8, {program(WalkToPos{.end_pos = to_value(Pos{-9, 9, 3})}), work}},
            {22,
             {program(WalkToPos{.end_pos = to_value(BED + Pos{1, 0, 0})}),
              program(UseBed{{.pos = to_value(BED), .action = TAKE}}), sleep}},
        };
        alice->set_position({5, FLOOR, 2});
        engine.clock.set_time_of_day(21.9 / 24);
        // Lets hour 21 strike, so that a test which then sets the clock to 22 makes exactly one
        // new hour begin.
        engine.step(0.1);
    }
    void set_clock(double hour, double seconds) {
        engine.clock.set_time_of_day(hour / 24);
        wait(seconds);
    }
};

// Earlier versions also gave a villager who had to wait the order "stand", which is for other creatures.
TEST_F(BedtimeTest, LiesDownAgainWhenHitEvenIfHeOnceHadToWait) {
    Value text = *Value::parse(creature.static_data());
    text.set("order", "stand");
    text.set("flags", Value::Table{{"waits", true}});
    Value schedules = text["schedules"];
    // With the lock at 21, the hours 14 to 21 count as missed, which are 8. Hour 22 makes them 9,
    // still within half a day, and it is the only one of them with entries.
    schedules.set("missed_since", 13);
    text.set("schedules", schedules);
    creature.remove();
    Creature& she = villager({-4, FLOOR, 3}, text.serialize());
    wait(5);
    EXPECT_EQ(she.position(), Vec(-4, FLOOR, 3));
    set_clock(22, 25);
    const auto lies = [&] { return FolkMind::villager(she)->npc_state.movement.is_laying; };
    EXPECT_TRUE(lies());
    const ToolCapabilities fist{.full_punch_interval = 1, .damage_groups = {{"fleshy", 1}}};
    she.punch({.puncher = *alice, .seconds = 1, .tool = &fist, .direction = Vec{1, 0, 0}});
    wait(1);
    EXPECT_FALSE(lies());
    wait(15);
    EXPECT_TRUE(lies() && she.animation == LYING);
}

TEST_F(BedtimeTest, GoesOnToBedAfterWaitingOnTheWay) {
    const auto ask = [&](const char* answer) {
        Npc she = folkmind.npc(creature);
        folkmind.talk.process_dialogue(she, *alice, folkmind.relationships.married_npc_dialogue());
        engine.forms.submit(*alice, {{answer, ""}, {"quit", "true"}});
    };
    // Hour 22 strikes before he is held, so it isn't missed, and the next hour with entries is 8.
    // He can only get to bed by taking up again what he had begun.
    set_clock(22, 3);
    const Vec here = creature.position();
    ask("opt2");
    wait(20);
    EXPECT_EQ(creature.position(), here);
    ask("opt3");
    wait(5);
    creature.change_data<Villager>().flags[FOLLOWS] = false;
    wait(25);
    EXPECT_TRUE(movement().is_laying);
}

// He stayed awake there, and was only away for a moment.
TEST_F(BedtimeTest, WaitsOnAlthoughHisLandWasInactiveForDays) {
    folkmind.npc(creature).villager.flags[WAITS] = true;
    wait(1);
    // If these three days reached `strike_hours`, a held villager would hear all 24 hours, hour 22
    // among them, and his waiting would end.
    folkmind.after_activate(creature, 3 * Clock::DAY_SECONDS);
    EXPECT_TRUE(waits(*FolkMind::villager(creature)));
}

TEST_F(BedtimeTest, GetsUpWhenTheClockIsSet) {
    set_clock(22, 25);
    EXPECT_TRUE(movement().is_laying);
    const Vec lies = creature.position();
    set_clock(23.5, 1);
    // From 23 back to 22 are 23 hours, and the latest with entries asks for bed again. As he lies
    // already, he has to sleep on, without getting up first, so his place is checked after every
    // step.
    engine.clock.set_time_of_day(22.5 / 24);
    for (int i = 0; i < 100; ++i) {
        engine.step(0.1);
        ASSERT_EQ(creature.position(), lies) << "he sleeps already";
    }
    // From 22 to 14 are 16 hours, and the latest with entries is now 8. So he first gets up from
    // the bed and then walks to the place of that hour.
    set_clock(14, 25);
    EXPECT_EQ(node_at(creature.position()), (Pos{-9, 9, 3}));
}

}  // namespace
}  // namespace hearthvale
