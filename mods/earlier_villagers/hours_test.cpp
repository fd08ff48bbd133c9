/*
 * Tests the hourly schedule and the queue of programs on villagers created from stored text. Most
 * tests write a schedule for six o'clock, set the clock to 0.25 of a day, let time pass and look
 * at flags, nodes or the direction he faces. Flags serve as the record of what was carried out,
 * and in what order. Several tests store a villager and load him again midway, because locks,
 * counts and waiting programs have to survive that.
 */
#include "mods/earlier_villagers/hours.h"

#include "mods/earlier_villagers/earlier_test.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/ways/following.h"

namespace hearthvale {
namespace {

// Each of the three runs carries out both actions for one cobble that is found within 9 nodes.
const std::string DIGS = R"({check = true, range = 9, count = 3, nodes = {"default:cobble"},
    actions = {["default:cobble"] = {{task = 14}, {action = 15}}}})";

// The entries are planned for hour 6 of day 0, the day that stands for every day.
std::string at_six(const std::string& entries) {
    return "return {initialized = true, actions = {}, schedules = {generic = {[0] = {[6] = {" + entries + "}}}}}";
}
// `more` stands beside `property`, where an entry has its `chance` and `depends`. The comma at the
// end lets several flags be joined.
std::string flag(const std::string& name, const std::string& more) {
    return "{property = \"flag\", args = {action = \"set\", flag_name = \"" + name + "\", flag_value = true}, " + more +
           "}, ";
}

TEST_F(EarlierTest, EachHourStrikesOnce) {
    Creature& creature = earlier(at_six(flag("six", "")));
    const auto strikes = [&](double hour, double dtime) {
        engine.clock.set_time_of_day(hour / 24);
        engine.step(dtime);
        const bool struck = !FolkMind::villager(creature)->flags.empty();
        creature.change_data<Villager>().flags.clear();
        return struck;
    };
    // The lock closes at 6.02 and stays closed at 6.04, since 0.04 is not above 0.05 + 0.1. At
    // 6.16 it opens without a strike, so 6.01 strikes again. A step of 3 seconds counts as 0.4:
    // 6.6 is past 0.5 and opens the lock, and 6.01 strikes.
    const struct {
        double hour, dtime;
        bool strikes;
    } rows[] = {{5.9, 0.05, false}, {6.02, 0.05, true},  {6.04, 0.05, false}, {6.16, 0.05, false},
                {6.01, 0.05, true}, {6.04, 0.05, false}, {6.6, 3, false},     {6.01, 3, true}};
    for (const auto& row : rows) EXPECT_EQ(strikes(row.hour, row.dtime), row.strikes) << row.hour << " " << row.dtime;
}

// A villager who follows a player isn't called away by an entry of his schedule.
TEST_F(EarlierTest, NoHourCallsHimAwayFromAPlayer) {
    Creature& creature = earlier(at_six(flag("six", "")));
    Npc he = folkmind.npc(creature);
    follow_player(he, "alice");
    // The hour has just begun, so the entry would be due at the first step if he weren't following
    // her.
    engine.clock.set_time_of_day(0.25);
    wait(3);
    EXPECT_FALSE(FolkMind::villager(creature)->flags.contains("six"));
}

// Entry 2 never succeeds, so entry 3, which needs both 1 and 2, is left out, while entry 4 needs
// only 1. A single step is enough because changes of properties don't wait in the queue.
TEST_F(EarlierTest, EntriesWaitForOthers) {
    Creature& creature = earlier(at_six(flag("always", "") + flag("never", "chance = 0") +
                                        flag("left_out", "depends = {1, 2}") + flag("follows", "depends = {1}")));
    engine.clock.set_time_of_day(0.25);
    engine.step(0.1);
    std::string flags;
    for (const auto& [name, value] : FolkMind::villager(creature)->flags) flags += name + " ";
    EXPECT_EQ(flags, "always follows ");
}

TEST_F(EarlierTest, ChecksAreRepeated) {
    for (const int x : {4, 5, -4, -5}) set({x, 9, 0}, "default:cobble");
    Creature* creature = &earlier(at_six(DIGS));
    engine.clock.set_time_of_day(0.25);
    wait(6);
    // The runs already counted are stored with him, so he goes on with the rest instead of
    // starting again with three.
    creature = &wake_again(*creature);
    wait(30);
    const auto left = folkmind.locations.find_node_nearby({0, 9, 0}, {"default:cobble"}, 9);
    EXPECT_EQ(left.size(), 1) << "three of four";
    EXPECT_FALSE(creature->data<EarlierVillager>()->hours.current_check_params);
}

// With no cobble in range, `none_actions` are carried out. The first has its `dir` beside the
// number of the action, so it has to be taken over as an argument; the second brings its own
// `args`.
TEST_F(EarlierTest, TurnsHoldTheirOwnArguments) {
    Creature& creature =
        earlier(at_six("{check = true, range = 2, nodes = {\"default:cobble\"}, none_actions = {{action = 2, dir = 1}, "
                       "{action = 1, args = {freeze = true}}}}"));
    engine.clock.set_time_of_day(0.25);
    wait(5);
    EXPECT_NEAR(creature.forward().x, 1, 1e-6);
}

// Appends its text to a flag, so that the flag shows the order in which instructions ran. Its text
// is a field and so is stored with the waiting instruction.
struct Count {
    static constexpr const char* NAME = "test:count";
    std::string text;
    static void fields(auto& r, auto&& field) { field("text", r.text); }
    void run(Mind& self) const {
        std::string counted;
        from_value(self.villager.flags["counted"], counted);
        self.villager.flags["counted"] = counted + text;
    }
};
// Does no counting itself but queues three instructions, which leaves gaps where another program
// can interrupt it.
struct CountToThree {
    static constexpr const char* NAME = "test:count_to_three";
    std::string text;
    static void fields(auto& r, auto&& field) { field("text", r.text); }
    void run(Mind& self) const {
        for (const char* number : {"1", "2", "3"}) self.enqueue(Count{text + number + " "});
    }
};

// An interrupted program continues after all programs that are waiting.
TEST_F(EarlierTest, ProgramsRunOneAfterAnother) {
    earlier_villagers.skills.instructions.add<Count>();
    earlier_villagers.skills.programs.add<CountToThree>();
    // 0 stands for a villager who isn't stored at all; the other times store him at different
    // points of the work.
    for (const double stored_after : {0.0, 1.0, 4.0, 8.0}) {
        Creature* creature = &earlier("return {initialized = true, actions = {}}");
        folkmind.npc(*creature).enqueue_program(program(CountToThree{"a"}));
        folkmind.npc(*creature).enqueue_program(program(CountToThree{"b"}));
        wait(2.5);
        folkmind.npc(*creature).interrupt(program(CountToThree{"c"}));
        wait(stored_after);
        if (stored_after > 0) creature = &wake_again(*creature);
        wait(15);
        // `a` is interrupted after its first number. `c` runs at once, then `b`, which was already
        // waiting, and only then the rest of `a`.
        EXPECT_EQ(FolkMind::villager(*creature)->flags.at("counted"), Value("a1 c1 c2 c3 b1 b2 b3 a2 a3 "))
            << stored_after;
        creature->remove();
    }
}

TEST_F(EarlierTest, HasNoTimersBesideHisPrograms) {
    Creature& creature = earlier("return {initialized = true, actions = {}}", {2, FLOOR, 2});
    alice->set_position({3, FLOOR, 3});
    folkmind.npc(creature).set_state_program(
        program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0, .max_acknowledge_time = 5}));
    // This is longer than the 5 seconds of `max_acknowledge_time`, and his state program must
    // still be the same.
    wait(9);
    EXPECT_EQ(FolkMind::villager(creature)->execution.state_process->program_name, Idle::NAME);
}

// The stored `freeze` works contrary to what its name suggests: with true he wanders off, with
// false he stays within half a node.
TEST_F(EarlierTest, MovesLikeACreatureWhenSetFree) {
    for (const bool free : {false, true}) {
        Creature& creature = earlier("return {initialized = true, actions = {}, walk_chance = 100, freeze = " +
                                     std::string(free ? "true" : "false") + "}");
        wait(10);
        EXPECT_EQ(distance(creature.position(), {2, FLOOR, 0}) > 0.5, free);
        creature.remove();
    }
}

TEST_F(EarlierTest, DrawsWhoHeIs) {
    const NpcStats alone;
    Creature& creature = earlier();
    for (int i = 0; i < 50; ++i) {
        creature.child = false;
        earlier_villagers.initialize(creature, &alone);
        const Villager& he = *FolkMind::villager(creature);
        const std::string& texture = he.selected_texture;
        // The search is for "female" because "male" is part of both words.
        EXPECT_EQ(texture.find("female") != std::string::npos, he.gender == Gender::female) << texture;
        EXPECT_EQ(texture.find("child") != std::string::npos, he.age == Age::child) << texture;
    }

    // No data about a household is given here, so his gender has to come from the texture.
    Creature& ada = earlier("return {base_texture = {\"npc_female3.png\"}}");
    EXPECT_EQ(ada.own()["sex"], "\"female\"");
    const std::string id = FolkMind::villager(ada)->npc_id;
    Creature& same = wake_again(ada);
    EXPECT_EQ(FolkMind::villager(same)->npc_id, id);
    Value text = *Value::parse(same.static_data());
    // Without `actions` and `freeze`, the text no longer marks him as a villager who was drawn
    // before, so he is drawn anew and gets another id.
    text.set("actions", {});
    text.set("freeze", {});
    EXPECT_NE(FolkMind::villager(earlier(text.serialize()))->npc_id, id) << "he knows nothing of commands";
}

}  // namespace
}  // namespace hearthvale
