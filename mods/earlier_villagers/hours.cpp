/*
 * Turns the plan for each hour into queued commands or direct changes of the villager's record.
 * The lock in keep_hours makes an hour strike once: it closes as the entries are carried out and
 * has to open again later in that hour, or the next one passes in silence. An entry that is a
 * check leaves its parameters in the villager's data and queues a ScheduleCheck, which looks for
 * nodes, fills in arguments from the node it picks, and queues itself again until its runs are
 * used up.
 */
#include "mods/earlier_villagers/hours.h"

#include "mods/earlier_villagers/earlier_villagers.h"
#include "mods/earlier_villagers/furnace.h"
#include "mods/earlier_villagers/scripts.h"
#include "mods/folkmind/hands/node_work.h"
#include "mods/folkmind/mind/property_change.h"
#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

// The entries of an hour are carried out in its first moments, and `lock` is reset later in the hour. The first moments
// last for as large a part of the hour as the step has seconds: a step of 0.2 seconds gives them a fifth of the hour.
// This limit leaves time for both in each hour, however long a step is.
constexpr double LONGEST_TICK = 0.4;

// A `task` wins over an `action` when an entry has both.
std::string command(const PlannedAction& planned) {
    return Commands::name(planned.task.is_nothing() ? planned.action : planned.task);
}

// Returns the arguments of an action. In a check, they may stand beside the number of the action instead of in `args`.
Value& arguments(PlannedAction& planned) {
    // This writes to `planned`, so callers work on a copy and the stored schedule stays as it was.
    if (planned.args.is_nothing()) planned.args = planned.unknown;
    return planned.args;
}

// A command only joins the queue here, whereas a property changes at once, ahead of commands that
// are still waiting.
void act(Mind& self, const PlannedAction& planned) {
    if (const std::string name = command(planned); !name.empty())
        self.enqueue({name, planned.args});
    else
        InternalPropertyChange{planned.property, planned.args}.run(self);
}

// Carries out a planned action on the node that was found. Arguments that the plan leaves out are derived from that
// node.
void act_on(Mind& self, PlannedAction planned, Pos node) {
    const std::string name = command(planned);
    const Vec here = self.body.position(), there(node);
    Value& args = arguments(planned);
    const auto usually = [&](const char* key, const Value& value) {
        if (args[key].is_nothing()) args.set(key, value);
    };
    if (name == Dig::NAME) {
        // The node found replaces even a `pos` given by the plan, while `usually` only fills gaps.
        args.set("pos", to_value(node));
        usually("add_to_inventory", true);
    } else if (name == PlaceNode::NAME) {
        usually("pos", to_value(node));
        usually("source", to_value(PlaceSource::take_from_inventory_forced));
    } else if (name == Rotate::NAME) {
        // Starting at the node's height keeps the line to the node level.
        usually("start_pos", to_value(Vec(here.x, there.y, here.z)));
        usually("end_pos", to_value(node));
    } else if (name == WalkStep::NAME) {
        // The draw comes first, so that `usually` then finds `dir` filled and leaves it alone.
        if (args["dir"] == Value("random")) args.set("dir", self.random.between(north, south_west));
        usually("dir", to_value(get_direction(here, there)));
        usually("target_pos", to_value(there - Vec(0, 0.5, 0)));
    } else if (name == WalkToPos::NAME) {
        // This close, the walk is run at once instead of being queued, and an `end_pos` in the
        // plan isn't looked at.
        if (distance(here, there) < StraightWalk::NEAR) return StraightWalk{there}.run(self);
        usually("end_pos", to_value(node));
    } else if (name == UseFurnace::NAME) {
        usually("pos", to_value(node));
        usually("freeze", true);
    }
    act(self, planned);
}

// It has no fields because its parameters and progress are in `current_check_params`, which is
// stored with the villager.
struct ScheduleCheck {
    static constexpr const char* NAME = "schedule_check";
    static void fields(auto&, auto&&) {}
    void run(Mind& self, FolkMind& folkmind) const {
        auto& present = commanded(self).creature.change_data<EarlierVillager>().hours.current_check_params;
        if (!present) return;
        PresentCheck& check = *present;
        const Vec here = self.body.position();
        const std::vector<Pos> found = folkmind.locations.find_node_nearby(here, check.nodes, check.range);
        if (found.empty()) {
            for (PlannedAction planned : check.none_actions) {
                arguments(planned).set("start_pos", to_value(here));
                act(self, planned);
            }
        } else {
            const auto name = [&](Pos pos) { return folkmind.engine.map.name(pos); };
            Pos node = self.random.pick(found);
            if (check.prefer_last_acted_upon_node) {
                const auto same = std::find_if(found.begin(), found.end(),
                                               [&](Pos pos) { return name(pos) == check.last_node_acted_upon; });
                // On the first run no name is remembered, so the last node found replaces the
                // random pick.
                node = same == found.end() ? found.back() : *same;
            }
            check.last_node_acted_upon = name(node);
            folkmind.locations.add_shared_accessible_place(self.villager, node, place_type::SCHEDULE_TARGET,
                                                           check.walkable_nodes);
            // A node without actions gets an empty list: he does nothing, but the run counts.
            for (const PlannedAction& planned : check.actions[name(node)]) act_on(self, planned, node);
        }
        // The next run is queued after the actions of this one. With 3 runs, the first two queue
        // another and the third clears the parameters; with 0, the check still runs once.
        if (++check.execution_count < check.execution_times)
            self.enqueue(*this);
        else
            present.reset();
    }
};

}  // namespace

void EarlierVillagers::keep_hours(Creature& self, double dtime) {
    const EarlierVillager* const known = self.data<EarlierVillager>();
    if (known == nullptr || !known->hours.enabled) return;
    const double time = folkmind_.engine.clock.time_of_day() * 24, since = time - std::floor(time);
    const double step = std::min(dtime, LONGEST_TICK);
    // With a step of 0.05, the hour strikes while `since` is below 0.05 and the lock opens above
    // 0.15. For the longest tick these bounds are 0.4 and 0.5, so the two never overlap.
    if (known->hours.lock ? since <= step + 0.1 : since >= step) return;
    // Returning before the lock changes lets a busy villager try again at the next step, as long
    // as the hour's first moments last.
    if (!FolkMind::villager(self)->execution.allows_schedule() ||
        !self.data<Commanded>()->actions.execution.options.allow_scheduler_interruption)
        return;

    HourlySchedule& hours = self.change_data<EarlierVillager>().hours;
    hours.lock = !hours.lock;
    if (!hours.lock) return;
    const auto day = hours.generic.find(0);
    if (day == hours.generic.end()) return;
    const auto entries = day->second.find(static_cast<int>(time));
    if (entries == day->second.end()) return;

    CommandedNpc he(commands, self);
    std::vector<int> done;
    int number = 0;
    for (const HourEntry& entry : entries->second) {
        ++number;
        const auto is_done = [&](int other) { return std::find(done.begin(), done.end(), other) != done.end(); };
        if (entry.check) {
            const int times =
                entry.random_execution_times ? he.random.between(entry.min_count, entry.max_count) : entry.count;
            hours.current_check_params = PresentCheck{entry, "", 0, times};
            he.enqueue(ScheduleCheck{});
        } else {
            // The draw starts at 1, so a chance of 0 never succeeds and 100 always does.
            const bool lucky = he.random.between(1, 100) <= entry.chance;
            if (!lucky || !std::all_of(entry.depends.begin(), entry.depends.end(), is_done)) continue;
            act(he, entry);
        }
        // A check counts as done once it is queued, before it has run. An entry that depends on a
        // later one is left out, since only earlier numbers can be here.
        done.push_back(number);
    }
}

void register_hours(Commands& commands) { commands.known.add<ScheduleCheck>(commands.folkmind); }

}  // namespace hearthvale
