#pragma once

#include <string>
#include <vector>

#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/property_change.h"
#include "mods/folkmind/places/destination.h"
#include "mods/folkmind/ways/walking.h"

// Functions for writing schedules. Each returns one entry for an hour, or several that run one after the other.
namespace hearthvale {

using Hour = std::vector<ProgramCall>;

// Makes an entry run on only `chance` percent of the days.
inline ProgramCall perhaps(int chance, ProgramCall entry) {
    entry.chance = chance;
    return entry;
}
// Makes a program run whenever nothing else is to be done, until another entry replaces it.
inline ProgramCall from_then_on(ProgramCall entry) {
    entry.is_state_program = true;
    return entry;
}

inline ProgramCall walk_to(const char* place) { return program(WalkToPos{.end_pos = place}); }
// Unlike `walk_to`, this doesn't move the villager there at once when there is no path.
inline ProgramCall try_to_walk_to(const char* place) {
    return program(WalkToPos{.end_pos = place, .enforce_move = false});
}
// Unlike `walk_to`, this also takes a path of more than 100 steps.
inline ProgramCall walk_far_to(const char* place) { return program(WalkToPos{.end_pos = place, .far = true}); }

template <Skill T>
ProgramCall change(const char* property, const T& args) {
    return program(InternalPropertyChange{.property = property, .args = to_value(args)});
}
inline ProgramCall trade_as(TraderStatus status) { return change("trader_status", ChangeTraderStatus{status}); }

// A program in which the villager gets up. Nobody can talk to him meanwhile.
struct WakeUp {
    static constexpr const char* NAME = "schedules:default:wake_up";
    static void fields(auto&, auto&&) {}
    void run(Mind& self) const;
};

Hour go_to_bed();
Hour sit_down_to_eat();
ProgramCall get_up_from_table();
// Returns the entries of both, one after the other.
Hour operator+(Hour first, const Hour& then);

}  // namespace hearthvale
