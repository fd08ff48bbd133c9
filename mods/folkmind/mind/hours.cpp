#include "mods/folkmind/mind/hours.h"

#include <algorithm>

#include "mods/folkmind/mind/property_change.h"
#include "mods/folkmind/mind/talks.h"
#include "mods/folkmind/places/resting.h"
#include "mods/folkmind/ways/following.h"

namespace hearthvale {
namespace {

constexpr int DAY = 24, HALF_A_DAY = 12;  // in hours
using Hour = DaySchedule::value_type;

// Returns the hour of the day, from 0 to 23, that lies that many hours after midnight or, when negative, before it.
int hour_of_day(int hours) { return (hours % DAY + DAY) % DAY; }
int hour_of(const Clock& clock) { return static_cast<int>(clock.time_of_day() * DAY); }

// Returns those of the last `count` hours that have any entries, beginning with the earliest.
std::vector<const Hour*> busy_hours(const Schedules& schedules, int count) {
    std::vector<const Hour*> busy;
    const auto day = schedules.generic.find(0);
    if (day == schedules.generic.end()) return busy;
    for (int back = count - 1; back >= 0; --back)
        if (const auto hour = day->second.find(hour_of_day(schedules.lock - back)); hour != day->second.end())
            busy.push_back(&*hour);
    return busy;
}

bool leads_to_bed(const Hour* hour) {
    return std::any_of(hour->second.begin(), hour->second.end(), [](const ProgramCall& entry) {
        return entry.program_name == UseBed::NAME && entry.arguments["action"] == Value(TAKE);
    });
}

// Whether an entry only changes the villager's wares, his trade, or what he does when nothing else is to be done.
bool leads_nowhere(const ProgramCall& entry) {
    return entry.is_state_program || entry.program_name == InternalPropertyChange::NAME;
}

// Returns the entries of an hour, except those that their `chance` or `depends` excludes.
std::vector<ProgramCall> picked_entries(const Hour& hour, Random& random) {
    std::vector<ProgramCall> entries;
    std::vector<bool> picked;
    for (const ProgramCall& entry : hour.second) {
        const bool lucky = random.between(1, 100) <= entry.chance;
        const auto needs = static_cast<std::size_t>(entry.depends.empty() ? 0 : entry.depends.front());
        picked.push_back(lucky &&
                         (entry.depends.empty() || (needs >= 1 && needs <= picked.size() && picked[needs - 1])));
        if (picked.back()) entries.push_back(entry);
    }
    return entries;
}

ProgramCall get_up(const Movement& movement) {
    const UsePlace place{.pos = to_value(*movement.place), .action = GET_UP};
    return movement.is_laying ? program(UseBed{place}) : program(UseSittable{place});
}

// Returns what a villager has to do who has missed some hours. If these are more than half a day, he only does what the
// latest one asks. Of the hours before it on the same day, he still gets the wares and the trade.
std::vector<ProgramCall> due_entries(Mind& self, const Schedules& schedules) {
    std::vector<ProgramCall> due;
    const std::vector<const Hour*> hours = busy_hours(schedules, schedules.missed());
    if (hours.empty()) return due;
    const Hour* const latest = hours.back();
    const bool is_late = schedules.missed() > HALF_A_DAY;
    const Movement& movement = self.villager.npc_state.movement;
    const bool sleeps_on = is_late && movement.is_laying && leads_to_bed(latest);
    if (is_late && movement.rests() && movement.place && !sleeps_on) due.push_back(get_up(movement));
    for (const Hour* const hour : hours) {
        if (is_late && hour->first > latest->first) continue;  // it was the day before
        for (const ProgramCall& entry : picked_entries(*hour, self.random)) {
            if (is_late && (hour != latest || sleeps_on) && !leads_nowhere(entry)) continue;
            // Of several state programs only the last one counts. The earlier ones would be replaced at once, and would
            // only lead the villager away from the entries after them.
            if (entry.is_state_program)
                std::erase_if(due, [](const ProgramCall& call) { return call.is_state_program; });
            due.push_back(entry);
        }
    }
    return due;
}

}  // namespace

bool Schedules::has_new_hour(const Clock& clock) const { return enabled && lock != hour_of(clock); }

int Schedules::missed() const { return missed_since < 0 ? 0 : hour_of_day(lock - missed_since - 1) + 1; }

void Schedules::repeat_latest() {
    const std::vector<const Hour*> hours = busy_hours(*this, DAY);
    if (lock < 0 || hours.empty()) return;
    const int latest = hours.back()->first;
    if (missed() <= hour_of_day(lock - latest)) missed_since = hour_of_day(latest - 1);
}

void Schedules::repeat_undone(const Execution& execution) {
    const std::vector<const Hour*> hours = busy_hours(*this, DAY);
    if (hours.empty()) return;
    const std::vector<ProgramCall>& entries = hours.back()->second;
    const auto is_undone = [&](const Process& process) {
        // Programs that an entry has queued, such as a stroll through the field, don't count either.
        return process.is_of_hour && (!process.is_state_process || process.state == ProcessState::inactive) &&
               std::any_of(entries.begin(), entries.end(),
                           [&](const ProgramCall& entry) { return entry.program_name == process.program_name; });
    };
    for (const ProcessPtr& first : execution.process_queue)
        for (const Process* process = first.get(); process != nullptr; process = process->interrupted_process.get())
            if (is_undone(*process)) return repeat_latest();
}

bool is_held(const Villager& villager) {
    return waits(villager) || talks(villager) || !villager.execution.allows_schedule();
}

void strike_hours(Mind& self, Schedules& schedules, double seconds_away) {
    const int missed_before = schedules.missed();
    const int last = std::exchange(schedules.lock, hour_of(self.clock));
    if (last < 0) return;
    const double hours_away = seconds_away / Clock::DAY_SECONDS * DAY;
    int struck = hour_of_day(schedules.lock - last);
    // After whole days, the hour may be the same. Who isn't held then does what it asks already.
    if (hours_away > struck + HALF_A_DAY && is_held(self.villager)) struck = DAY;

    std::vector<const Hour*> heard = busy_hours(schedules, struck);
    // When that much time can't have passed, the clock was set. Only the latest hour counts then.
    if (struck > HALF_A_DAY && hours_away < HALF_A_DAY && !heard.empty()) heard = {heard.back()};
    if (std::any_of(heard.begin(), heard.end(), leads_to_bed)) self.villager.flags.erase(WAITS);

    const int missed = std::min(missed_before + struck, DAY);
    schedules.missed_since = missed == 0 ? -1 : hour_of_day(schedules.lock - missed);
}

bool has_hours_to_keep(const Villager& villager, const Schedules& schedules, const Clock& clock) {
    return schedules.has_new_hour(clock) || (schedules.enabled && schedules.missed_since >= 0 && !is_held(villager));
}

void keep_hours(Mind& self, Schedules& schedules) {
    const bool was_held = schedules.missed_since >= 0;
    strike_hours(self, schedules);
    if (is_held(self.villager)) return;
    const bool had_no_time = was_held && schedules.missed() <= HALF_A_DAY;
    const std::vector<ProgramCall> due = due_entries(self, schedules);
    schedules.missed_since = -1;
    if (due.empty()) return;

    // The due entries come directly after the current process. Those of earlier hours that haven't begun are dropped,
    // because they would call the villager away again from where the due entries lead him. But who was held had no time
    // for them, and does them first.
    std::vector<ProcessPtr>& queue = self.villager.execution.process_queue;
    const std::ptrdiff_t first = queue.empty() ? 0 : 1;
    std::vector<ProcessPtr> undone;
    std::erase_if(queue, [&](const ProcessPtr& waiting) {
        if (!waiting->is_of_hour || waiting->state != ProcessState::inactive || waiting == queue.front()) return false;
        if (had_no_time && !waiting->is_state_process) undone.push_back(waiting);
        return true;
    });
    self.priority_enqueue(due);
    std::for_each(queue.begin() + first, queue.begin() + first + std::ssize(due),
                  [](const ProcessPtr& process) { process->is_of_hour = true; });
    queue.insert(queue.begin() + first, undone.begin(), undone.end());
}

}  // namespace hearthvale
