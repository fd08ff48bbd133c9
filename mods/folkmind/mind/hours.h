#pragma once

#include <map>
#include <string>
#include <vector>

#include "mods/folkmind/mind/process.h"

namespace hearthvale {

class Clock;
class Random;

using DaySchedule = std::map<int, std::vector<ProgramCall>>;  // by hour, 0 to 23

struct Schedules {
    bool enabled = true;
    int lock = -1;                       // the last hour whose entries were looked at
    int missed_since = -1;               // the last hour that the villager kept before something held him off; -1: none
    std::map<int, DaySchedule> generic;  // 0 counts every day, 1 to 7 are days of the week, which nobody follows yet
    std::map<std::string, DaySchedule> date_based;

    // Whether an hour has begun whose entries nobody has looked at.
    bool strikes(const Clock& clock) const;
    // The entries of the latest hour that had any count as missed, so that the villager does again what they say.
    void repeat_latest(const Clock& clock);

    static void fields(auto& r, auto&& field) {
        field("enabled", r.enabled);
        field("lock", r.lock);
        field("missed_since", r.missed_since);
        field("generic", r.generic);
        field("date_based", r.date_based);
    }
};

int hour_of(const Clock& clock);

// The entries of a day for all hours behind `last`, up to `now`, as chance and their dependencies have it. Of state
// programs only the last one is left: an earlier one has no time any more, and would call the villager away from what
// comes after it.
std::vector<ProgramCall> due_entries(const DaySchedule& day, int last, int now, Random& random);

}  // namespace hearthvale
