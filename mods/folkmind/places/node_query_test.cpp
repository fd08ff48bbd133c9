/*
 * Runs a villager's node query in a simulated home and checks what it leaves in his record. The
 * put_item change serves as a trace: an item in the inventory shows which queued program has run
 * and how often. The first test lets a query finish its count, the second changes the hour while
 * the query's work is still waiting.
 */
#include "mods/folkmind/places/node_query.h"
#include "mods/folkmind/home_test.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/property_change.h"

namespace hearthvale {
namespace {

using NodeQueryTest = HomeTest;

TEST_F(NodeQueryTest, FindsSomethingToDo) {
    set({-6, 9, 3}, "default:dirt");
    const ProgramCall note{
        .program_name = InternalPropertyChange::NAME,
        .arguments = *Value::parse(R"(return {property = "put_item", args = {itemstring = "a:b"}})")};
    NodeQuery query{.nodes = {"default:dirt"}, .range = 5, .vertical_range_limit = 1, .count = 2};
    query.on_found_executables["default:dirt"] = {note};
    query.state_program_on_finished = program(Idle{.wander_chance = 0});
    folkmind.npc(creature).set_state_program(program(query));
    live(12);
    const Villager& she = *FolkMind::villager(creature);
    EXPECT_EQ(she.places_map.at("calculated_target_pos").pos, (Pos{-6, 9, 3}));
    EXPECT_EQ(she.inventory[0].count, 3);
    EXPECT_EQ(she.execution.state_process->program_name, Idle::NAME);
}

TEST_F(NodeQueryTest, LeavesWhatItHasQueuedToItsHour) {
    const auto put = [](const char* item) {
        return program(InternalPropertyChange{.property = "put_item", .args = Value::Table{{"itemstring", item}}});
    };
    ProgramCall look = program(NodeQuery{.nodes = {"default:dirt"}, .on_not_found_executables = {put("a:b")}});
    ProgramCall rest = program(Idle{.wander_chance = 0});
    look.is_state_program = rest.is_state_program = true;
    creature.change_data<Habits>().schedules = {.lock = 11, .generic = {{0, {{12, {look}}, {13, {rest}}}}}};
    // The clock takes a fraction of a day: 12 / 24 is the hour of the query, 13 / 24 below that of
    // Idle.
    engine.clock.set_time_of_day(12.0 / 24);
    // A reference, so the loop sees the live queue. It stops stepping once the a:b change waits
    // last and has not yet run.
    const auto& queue = FolkMind::villager(creature)->execution.process_queue;
    while (queue.empty() || queue.back()->program_name != InternalPropertyChange::NAME) engine.step(0.1);
    // This change comes from outside the schedule, so it survives the new hour, while a:b is
    // dropped with the query that queued it.
    folkmind.npc(creature).enqueue_program(put("c:d"));
    engine.clock.set_time_of_day(13.0 / 24);
    live(10);
    const auto& inventory = FolkMind::villager(creature)->inventory;
    EXPECT_EQ(inventory[0], "c:d");
    EXPECT_TRUE(inventory[1].empty());
}

}  // namespace
}  // namespace hearthvale
