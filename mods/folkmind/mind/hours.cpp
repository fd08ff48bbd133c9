#include "mods/folkmind/mind/hours.h"

#include "engine/base/clock.h"
#include "engine/base/random.h"

namespace hearthvale {

int hour_of(const Clock& clock) { return static_cast<int>(clock.time_of_day() * 24); }

bool Schedules::has_new_hour(const Clock& clock) const { return enabled && lock != hour_of(clock); }

void Schedules::repeat_latest(const Clock& clock) {
    const auto day = generic.find(0);
    if (day == generic.end() || missed_since >= 0) return;
    for (int back = 0; back < 24; ++back)
        if (const int hour = (hour_of(clock) + 24 - back) % 24; day->second.contains(hour)) {
            missed_since = (hour + 23) % 24;
            return;
        }
}

std::vector<ProgramCall> due_entries(const DaySchedule& day, int last, int now, Random& random) {
    std::vector<ProgramCall> due;
    for (int hour = last % 24; hour != now;) {
        hour = (hour + 1) % 24;
        const auto entries = day.find(hour);
        if (entries == day.end()) continue;
        std::vector<bool> picked;
        for (const ProgramCall& entry : entries->second) {
            const bool lucky = random.between(1, 100) <= entry.chance;
            const auto needs = static_cast<std::size_t>(entry.depends.empty() ? 0 : entry.depends.front());
            picked.push_back(lucky &&
                             (entry.depends.empty() || (needs >= 1 && needs <= picked.size() && picked[needs - 1])));
            if (!picked.back()) continue;
            if (entry.is_state_program)
                std::erase_if(due, [](const ProgramCall& call) { return call.is_state_program; });
            due.push_back(entry);
        }
    }
    return due;
}

}  // namespace hearthvale
