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
    int lock = -1;          // the last hour whose entries have been looked at
    int missed_since = -1;  // the hour before the first one that the villager has missed; -1: he has missed none
    std::map<int, DaySchedule> generic;  // by day of the week, 1 to 7, or 0 for every day; only 0 is used so far
    std::map<std::string, DaySchedule> date_based;  // has no effect; it is only stored

    // Whether an hour has begun whose entries haven't been looked at. Always false unless `enabled` is set.
    bool has_new_hour(const Clock& clock) const;
    // Marks the latest hour that has any entries as missed, so that the villager follows them again. Does nothing while
    // other hours are marked as missed.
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

// Returns the entries of all hours after `last`, up to `now`, except those that their `chance` or `depends` excludes.
// Of several state programs only the last one is returned, because the earlier ones would be replaced at once, and
// would only lead the villager away from the entries after them.
std::vector<ProgramCall> due_entries(const DaySchedule& day, int last, int now, Random& random);

}  // namespace hearthvale
