#pragma once

#include <map>
#include <string>
#include <vector>

#include "mods/folkmind/mind/process.h"

// What villagers do at the hours of the day, and what keeps them from it.
namespace hearthvale {

class Clock;
class Mind;
struct Villager;

using DaySchedule = std::map<int, std::vector<ProgramCall>>;  // by hour, 0 to 23

struct Schedules {
    bool enabled = true;
    int lock = -1;                       // the last hour that has struck for the villager; -1: none has
    int missed_since = -1;               // the hour before the first one that he has missed; -1: he has missed none
    std::map<int, DaySchedule> generic;  // by day of the week, 1 to 7, or 0 for every day; only 0 is used so far
    std::map<std::string, DaySchedule> date_based;  // has no effect; it is only stored

    // Whether an hour has begun that hasn't struck for the villager. Always false unless `enabled` is set.
    bool has_new_hour(const Clock& clock) const;
    // Returns how many hours up to `lock` he has missed. It never counts more than a whole day.
    int missed() const;
    // Marks the latest hour that has any entries as missed, so that the villager follows them again.
    void repeat_latest();
    // Does so only if some of these entries are still undone. A state program that has begun doesn't count.
    void repeat_undone(const Execution& execution);

    static void fields(auto& r, auto&& field) {
        field("enabled", r.enabled);
        field("lock", r.lock);
        field("missed_since", r.missed_since);
        field("generic", r.generic);
        field("date_based", r.date_based);
    }
};

// Whether a villager ignores his schedule for now: he waits for a player, talks with one, or runs a program that
// doesn't allow the schedule to call him away, such as one that follows a player. The hours that strike meanwhile count
// as missed, and he makes up for them afterwards.
bool is_held(const Villager& villager);

// Lets all hours strike that have begun by now. An hour that sends the villager to bed also ends his waiting for a
// player. `seconds_away` is how long he was asleep with his land until now.
void strike_hours(Mind& self, Schedules& schedules, double seconds_away = 0);

// Whether `keep_hours` has anything to do.
bool has_hours_to_keep(const Villager& villager, const Schedules& schedules, const Clock& clock);
// Queues what the villager has to do at this hour, and at those that he has missed. Has to be called after each step of
// his mind, because that may end what has held him.
void keep_hours(Mind& self, Schedules& schedules);

}  // namespace hearthvale
