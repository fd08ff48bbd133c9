/*
 * Builds the entries for nights and meals that schedules share, each a walk, an action at its end
 * and an idle state that lasts.
 */
#include "mods/townweave_folk/hours.h"

namespace hearthvale {

Hour go_to_bed() {
    // The walk to the bed doesn't get these options, so only lying down and sleeping refuse right
    // clicks.
    const InterruptOptions asleep{.allow_rightclick = false};
    return {program(WalkToPos{
                .end_pos = to_value(PlaceArgument{.place_type = place_type::BED_PRIMARY, .use_access_node = true})}),
            program(UseBed{{.pos = place_type::BED_PRIMARY, .action = TAKE}}, asleep),
            from_then_on(program(Idle{.wander_chance = 0}, asleep))};
}

Hour sit_down_to_eat() {
    return {program(WalkToPos{.end_pos = free_seat()}),
            program(UseSittable{{.pos = place_type::CALCULATED_TARGET, .action = TAKE}}),
            from_then_on(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}))};
}

ProgramCall get_up_from_table() {
    return program(UseSittable{{.pos = place_type::CALCULATED_TARGET, .action = GET_UP}});
}

// `first` is a copy, so joining leaves the caller's own list unchanged.
Hour operator+(Hour first, const Hour& then) {
    first.insert(first.end(), then.begin(), then.end());
    return first;
}

}  // namespace hearthvale
