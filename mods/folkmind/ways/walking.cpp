/*
 * Turns a wish to be somewhere into single instructions for a villager's process. WalkToPos
 * resolves the destination and, by its distance, turns him, sends him one direct step or runs
 * PlanWalk, which searches for a path and queues what steps_along makes of it. The queued steps
 * fit only the interval that PlanWalk sets beforehand. ReturnToWay takes up an interrupted walk,
 * and plans it anew if he is too far off.
 */
#include "mods/folkmind/ways/walking.h"

#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/places/destination.h"
#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/posture.h"
#include "mods/folkmind/ways/ways.h"

namespace hearthvale {
namespace {

constexpr double THERE = 0.75;  // in nodes; a villager who is closer than this to a place has arrived
constexpr double ONE_STEP = 2;  // in nodes; one who is closer than this goes there without searching for a path
constexpr double SPEED = 2;     // in nodes a second

double yaw_to(const Vec& from, const Vec& to) { return dir_to_yaw(to - from); }

}  // namespace

void WalkToPos::run(Mind& self, const WalkRules& rules, const Destinations& destinations) const {
    const auto end = destinations.get_pos_argument(self, end_pos, use_access_node);
    if (!end) return;
    self.body.set_stepheight(CLIMBING);
    const std::optional<Vec> facing = use_access_node && end->node ? std::optional<Vec>(*end->node) : std::nullopt;
    const Vec start = node_at(self.body.position());
    // The distance counts from his node, not from his exact position. For a goal in whole nodes, a
    // neighbour is 1 away or diagonally 1.41, which is one step, while 2 already needs a path.
    const double away = distance(start, end->pos);
    if (away < THERE) {
        if (facing) self.execute(Rotate{.yaw = yaw_to(end->pos, *facing)});
    } else if (away < ONE_STEP) {
        self.execute(WalkStep{.yaw = yaw_to(start, end->pos), .target_pos = rules.feet_at(node_at(end->pos))});
        self.enqueue(Stand{.yaw = facing ? std::optional(yaw_to(end->pos, *facing)) : std::nullopt});
    } else {
        self.execute(PlanWalk{end->pos, facing, enforce_move, far});
    }
}

void put_there(Mind& self, const WalkRules& rules, const Vec& end_pos) {
    if (self.body.can_stand(end_pos) || rules.node(node_at(end_pos)) == IGNORE)
        self.body.set_position(end_pos + Vec(0, 1, 0));
}

void PlanWalk::run(Mind& self, Ways& ways) const {
    if (const double wait = ways.searches.wait(far ? 2 : 1); wait > 0) {
        self.execute(SetInstructionInterval{.interval = wait});
        // The copy goes to the front of the queue, so that what follows the walk doesn't begin
        // before it.
        return self.enqueue_next({instruction(*this)});
    }
    const Walker walker = self.body.walker();
    const Vec here = self.body.position();
    const Pos from = ways.pathfinder.place_of(here, walker).value_or(node_at(here));
    const std::vector<PathStep> way = ways.pathfinder.find_path(from, node_at(end_pos), walker, far);
    if (way.empty()) {
        if (enforce_move) put_there(self, ways.walk_rules, end_pos);
        self.execute(SetInstructionInterval{.interval = 1});
        return;
    }

    // At 2 nodes a second, one node takes 0.5 seconds. This takes effect before the steps, whereas
    // the return to 1 second is queued behind them.
    self.execute(SetInstructionInterval{.interval = 1 / SPEED, .freeze = true});
    std::vector<InstructionCall> steps = steps_along(ways, from, way, SPEED);
    const Pos before_last = way.size() > 1 ? way[way.size() - 2].node : from;
    const double yaw = facing ? yaw_to(end_pos, *facing) : yaw_to(Vec(before_last), Vec(way.back().node));
    steps.push_back(instruction(Stand{.yaw = yaw}));
    steps.push_back(instruction(SetInstructionInterval{.interval = 1}));
    self.enqueue_next(steps);
}

std::vector<InstructionCall> steps_along(const Ways& ways, Pos from, std::span<const PathStep> way, double speed) {
    std::vector<InstructionCall> steps;
    const auto then = [&](const auto& skill) { steps.push_back(instruction(skill)); };
    const auto turn_and_use = [&](const Vec& at, const Vec& openable, OpenableCommand command) {
        then(Stand{.yaw = yaw_to(at, openable)});
        then(UseOpenable{.pos = openable, .command = command, .dir = get_direction(at, openable)});
    };
    int behind_door = -1;  // steps since a door was opened that has to be closed again; -1: there is none
    for (const PathStep& step : way) {
        const bool last = &step == &way.back();
        const Vec here = Vec(from), next = Vec(step.node);
        const bool shut =
            step.type == PathStep::openable && !ways.openables.is_open(step.node, get_direction(here, next));
        if (shut && !last) {
            turn_and_use(here, next, OPEN);
            behind_door = std::max(behind_door, 0);
        }
        // A diagonal step is 1.41 nodes long but gets the same interval, so he walks it at 2.83
        // instead of 2 nodes a second.
        const bool diagonal = from.x != step.node.x && from.z != step.node.z && !last;
        then(WalkStep{.yaw = yaw_to(here, next),
                      .speed = diagonal ? speed * std::numbers::sqrt2 : speed,
                      .target_pos = ways.walk_rules.feet_at(step.node)});
        // The villager closes the door when he has walked through it, or at the end of his path.
        if (behind_door >= 0 && (++behind_door == 2 || last)) {
            // The count is 0 when he opens the door, 1 in its node and 2 in the node behind it,
            // where `here` is the door he turns back to.
            turn_and_use(next, here, CLOSE);
            behind_door = -1;
        }
        from = step.node;
    }
    return steps;
}

void ReturnToWay::run(Mind& self, const WalkRules& rules) const {
    const Process* const process = self.current_process();
    if (process == nullptr) return;
    const double interval = process->instr_interval;
    const Vec way = pos - self.body.position();
    if (way.length() >= ONE_STEP) {
        // This has to be queued before PlanWalk runs: PlanWalk puts its steps in front of it, and
        // they end with an interval of 1 second, which this then replaces with the former one.
        self.enqueue_next({instruction(SetInstructionInterval{.interval = interval})});
        self.execute(PlanWalk{rules.place_of(node_at(pos))});
    } else if (way.x != 0 || way.z != 0) {
        // He covers the gap in one interval: 0.6 nodes in 0.5 seconds make 1.2 nodes a second. The
        // lower limit of 0.1 prevents a division by zero.
        const double speed = std::hypot(way.x, way.z) / std::max(interval, 0.1);
        self.execute(WalkStep{.yaw = dir_to_yaw(way), .speed = speed, .target_pos = pos});
    }
}

void register_walking(Skills& skills, Ways& ways, const Destinations& destinations) {
    skills.programs.add<WalkToPos>(ways.walk_rules, destinations);
    skills.instructions.add<PlanWalk>(ways);
    skills.instructions.add<ReturnToWay>(ways.walk_rules);
}

}  // namespace hearthvale
