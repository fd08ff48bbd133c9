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

}  // namespace
}  // namespace hearthvale
