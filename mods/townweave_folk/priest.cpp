// The occupation of priests, who look after the church near their home.
#include "mods/townweave_folk/hours.h"
#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {
namespace {

using namespace place_type;

// clang-format off
DaySchedule priest_hours() {
    const Hour serve{walk_to(WORKPLACE_PRIMARY),
                     from_then_on(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}))};
    const InventoryPutMultiple wares{{{.name = "flowers:rose", .random = true, .min = 1, .max = 4},
                                      {.name = "flowers:geranium", .random = true, .min = 1, .max = 4}}};
    return {
        { 6, {trade_as(TraderStatus::none),
              program(WakeUp{}),
              walk_to(HOME_INSIDE),
              from_then_on(program(Idle{}))}},
        { 8, serve},
        {12, sit_down_to_eat()},
        {13, {get_up_from_table(),
              change("put_multiple_items", wares),
              trade_as(TraderStatus::casual),
              walk_to(HOME_PLOTMARKER),
              from_then_on(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}))}},
        {14, serve},
        {17, {try_to_walk_to(SCHEDULE_TARGET),
              from_then_on(program(Wander{.acknowledge_nearby_objs = true}))}},
        {19, sit_down_to_eat()},
        {21, {get_up_from_table(),
              walk_to(HOME_INSIDE),
              from_then_on(program(Idle{}))}},
        {22, go_to_bed()},
    };
}
// clang-format on

}  // namespace

void TownWeaveFolk::register_priest() {
    folkmind_.occupations.register_occupation(
        "townweave_folk:priest",
        {.title = "priest",
         .needs_title = true,
         .building_types = {"church"},
         .surrounding_building_types = {{"church", {"house", "hut", "lumberjack", "farm_tiny", "farm_full"}}},
         .state_program = program(Idle{}),
         .schedules_entries = priest_hours()});
}

}  // namespace hearthvale
