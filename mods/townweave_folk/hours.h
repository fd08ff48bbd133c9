#pragma once

#include <string>
#include <vector>

#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/property_change.h"
#include "mods/folkmind/places/destination.h"
#include "mods/folkmind/ways/walking.h"

// Words for tables of what people do by the hour. Each answers one entry or several, which run one after the other.
namespace hearthvale {

using Hour = std::vector<ProgramCall>;

// On so many of a hundred days.
inline ProgramCall perhaps(int chance, ProgramCall entry) {
    entry.chance = chance;
    return entry;
}
// Until another hour says something else.
inline ProgramCall from_then_on(ProgramCall entry) {
    entry.is_state_program = true;
    return entry;
}

inline ProgramCall walk_to(const char* place) { return program(WalkToPos{.end_pos = place}); }
// Only if there is a way today.
inline ProgramCall try_to_walk_to(const char* place) {
    return program(WalkToPos{.end_pos = place, .enforce_move = false});
}

template <Skill T>
ProgramCall change(const char* property, const T& args) {
    return program(InternalPropertyChange{.property = property, .args = to_value(args)});
}
inline ProgramCall trade_as(TraderStatus status) { return change("trader_status", ChangeTraderStatus{status}); }

// He gets up in a program of its own, in which nobody talks to him.
struct WakeUp {
    static constexpr const char* NAME = "schedules:default:wake_up";
    static void fields(auto&, auto&&) {}
    void run(Mind& self) const;
};

Hour go_to_bed();
Hour sit_down_to_eat();
ProgramCall get_up_from_table();
// One after the other.
Hour operator+(Hour first, const Hour& then);

}  // namespace hearthvale
