// The occupation of adults who live in a house and get no other.
#include "engine/objects/player.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/ways/following.h"
#include "mods/townweave_folk/hours.h"
#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {
namespace {

using namespace place_type;

// clang-format off
DaySchedule basic_hours() {
    // The entry for 14 puts these into the inventory before it makes the villager a casual trader,
    // so the goods come first.
    const InventoryPutMultiple wares{{{.name = "farming:bread", .random = true, .min = 1, .max = 2},
                                      {.name = "default:apple", .random = true, .min = 1, .max = 5},
                                      {.name = "default:wood", .random = true, .min = 2, .max = 8}}};
    // The entries build on each other. A meal leaves the villager at the table, so the entries
    // after 13 and 18 begin with `get_up_from_table`, and one inserted between them would have to
    // do the same. The status `none` at 7 takes back the `casual` that was set at 14.
    return {
        { 7, {trade_as(TraderStatus::none),
              program(UseBed{{.pos = BED_PRIMARY, .action = GET_UP}}),
              perhaps(75, walk_to(HOME_INSIDE)),
              from_then_on(program(Idle{}))}},
        {10, {perhaps(75, walk_to(HOME_OUTSIDE))}},
        {11, {try_to_walk_to(WORKPLACE_PRIMARY),
              from_then_on(program(Idle{.wander_chance = 0}))}},
        {13, sit_down_to_eat()},
        {14, {get_up_from_table(),
              change("put_multiple_items", wares),
              trade_as(TraderStatus::casual),
              walk_to(HOME_PLOTMARKER),
              from_then_on(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}))}},
        {16, {perhaps(50, try_to_walk_to(SCHEDULE_TARGET)),
              from_then_on(program(Wander{.acknowledge_nearby_objs = true}))}},
        {18, sit_down_to_eat()},
        {20, {get_up_from_table(),
              walk_to(HOME_INSIDE),
              from_then_on(program(Idle{.acknowledge_nearby_objs = true}))}},
        {22, go_to_bed()},
    };
}
// clang-format on

}  // namespace

void WakeUp::run(Mind& self) const {
    // Getting up is queued, not run on the spot, and right-clicks are not allowed while it lasts.
    self.enqueue(Interrupt::with(program(UseBed{{.pos = BED_PRIMARY, .action = GET_UP}}, {.allow_rightclick = false})));
}

void TownWeaveFolk::register_basic() {
    // The hours in this file use the bed directly; it is the farmer's day that calls `WakeUp`, so
    // the program has to stay registered for him.
    folkmind_.skills.programs.add<WakeUp>();
    const auto follow = [](Npc& self, Player& player) { follow_player(self, player.name()); };
    // Stopping only clears the flag and answers the player; no program is cancelled here. The
    // function holds `this`, so this object has to outlive the dialogue.
    const auto stop = [this](Npc& self, Player& player) {
        self.villager.flags[FOLLOWS] = false;
        folkmind_.talk.chat(self.villager, player.name(), "Ok!");
    };
    Dialogue hello{.text = "Hello!",
                   .tags = Info::Tags{"unisex", "follow"},
                   .responses = Responses{{"Follow", follow}, {"Stop following", stop}}};
    // No building types are given, unlike for the farmer, because this occupation is what remains
    // for residents without another. `hello` is moved from here and can't be used afterwards.
    folkmind_.occupations.register_occupation(Occupations::BASIC_NAME,
                                              {.textures = textures("npc_{}{}.png", Occupations::BASIC_NAME),
                                               .dialogues = {.type = Occupation::Lines::Type::mix,
                                                             .data = {std::move(hello)},
                                                             .tags = Info::Tags{"unisex"},
                                                             .max_count = 3},
                                               .state_program = program(Wander{.idle_chance = 20}),
                                               .schedules_entries = basic_hours()});
}

}  // namespace hearthvale
