#include "mods/folkmind/ways/following.h"

#include "engine/objects/players.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/ways/posture.h"
#include "mods/folkmind/ways/walking.h"
#include "mods/folkmind/ways/ways.h"

namespace hearthvale {
namespace {

constexpr const char* RESULT = "folkmind:follow:player_follow";
constexpr double BESIDE = 3;          // nodes; a villager who is closer to the player than this has reached him
constexpr double PACE = 4;            // nodes a second, as fast as players walk
constexpr double SIGHT = 20;          // nodes
constexpr double GIVE_UP_DELAY = 60;  // seconds without seeing the player
constexpr double AHEAD = 3;           // nodes; he walks less than this before he looks again
constexpr double OFF_START = 0.3;     // nodes; one who is farther than this from where his path begins goes there first
constexpr std::size_t AT_ONCE = 6;    // steps of a path, or a few more, before the villager looks for the player again

double number_of(const Value& value) {
    const std::string* const text = value.text();
    return (text ? parse_number(*text) : value.number()).value_or(BESIDE);
}

// The villager follows by two instructions: FollowPlayer takes a step, and CheckIfComplete decides whether he goes on,
// and then queues both instructions again.
struct FollowPlayer : Follow {
    static constexpr const char* NAME = "folkmind:follow:follow_player";
    struct Result {
        bool reached_target = false;
        std::optional<Vec> target_pos;
        bool end_execution = false;
        static void fields(auto& r, auto&& field) {
            field("reached_target", r.reached_target);
            field("target_pos", r.target_pos);
            field("end_execution", r.end_execution);
        }
    };
    Value run(Mind& self, Ways& ways, const Players& players) const {
        const Player* const player = target == "player" ? players.find(player_name) : nullptr;
        const Vec here = self.body.position();
        const double far = player == nullptr ? INFINITY : distance(player->position(), here);
        const bool is_seen = far <= number_of(radius);
        const std::optional<Vec> there = is_seen ? std::optional(Vec(node_at(player->position()))) : last_seen;
        if (is_seen && far < BESIDE) {
            if (self.body.velocity().length() > 0) self.execute(Stand{});
            self.execute(Rotate{.yaw = dir_to_yaw(*there - here)});
            if (!on_reach.empty()) self.execute(on_reach, Value::Table{{"player_name", player_name}});
            return to_value(Result{true, there, !on_reach.empty()});
        }
        if (is_seen)
            approach(self, ways, player->position(), BESIDE);
        else if (there && distance(*there, here) >= 1)
            approach(self, ways, *there, 1);
        else if (target == "player")
            self.execute(Stand{});
        return to_value(Result{.target_pos = is_seen ? there : std::nullopt});
    }
    // Goes straight to a position while nothing is in the way, and otherwise some steps of a path around the obstacle.
    // Somebody who is closer to the position than `near` has arrived.
    void approach(Mind& self, Ways& ways, const Vec& there, double near) const {
        Walker walker = self.body.walker();
        walker.swims = true;
        const Vec here = self.body.position(), velocity = self.body.velocity(), pace = self.villager.pace;
        const Vec way{there.x - here.x, 0, there.z - here.z};
        const bool is_stopped = velocity.x != pace.x || velocity.z != pace.z;  // he has walked into something
        if (!is_stopped && way.length() >= near && ways.pathfinder.is_clear(here, way.normalized() * AHEAD, walker)) {
            self.execute(WalkStep{.yaw = dir_to_yaw(way), .speed = speed});
            return;
        }
        self.execute(Stand{});
        // When there are too many searches at once, he tries again soon.
        if (ways.searches.wait() <= 0) go_around(self, ways, there, near, walker);
    }
    void go_around(Mind& self, const Ways& ways, const Vec& there, double near, const Walker& walker) const {
        const Pathfinder& pathfinder = ways.pathfinder;
        const Vec here = self.body.position();
        const auto from = pathfinder.place_of(here, walker), goal = pathfinder.place_of(there, walker);
        if (!from || !goal) return;
        std::vector<PathStep> path = pathfinder.find_path(*from, *goal, walker);
        // He looks for the player again after some steps. They must not end in a doorway, nor farther from the player
        // than they began, because the villager would walk straight back.
        std::size_t steps = 0;
        while (steps < path.size()) {
            const PathStep& step = path[steps++];
            const double left = distance(Vec(step.node), there);
            const bool is_far = left >= near && (steps < AT_ONCE || left >= distance(here, there));
            if (!is_far && step.type != PathStep::openable) break;
        }
        path.resize(steps);
        std::vector<InstructionCall> instructions = steps_along(ways, *from, path, speed);
        // He also goes to the start when there is no path, since a fire may have spread to where he is.
        if (const Vec start = ways.walk_rules.feet_at(*from); distance(here, start) > OFF_START)
            instructions.insert(instructions.begin(), instruction(ReturnToWay{start}));
        instructions.push_back(instruction(Stand{}));
        self.enqueue_next(instructions);
    }
};

struct Reset {
    static constexpr const char* NAME = "folkmind:follow:reset";
    static void fields(auto&, auto&&) {}
    void run(Mind& self) const {
        self.body.set_stepheight(STROLLING);
        self.execute(SetInstructionInterval{.interval = 1});
    }
};

struct CheckIfComplete : Follow {
    static constexpr const char* NAME = "folkmind:follow:check_if_complete";
    void run(Mind& self) const {
        const auto& flags = self.villager.flags;
        if (const auto flag = flags.find(follow_flag); flag != flags.end() && flag->second == Value(false))
            return give_up(self);
        FollowPlayer::Result last;
        Variables* const variables = self.variables();
        if (variables == nullptr || !from_value(variables->remove(RESULT).value, last) || last.end_execution) return;
        Follow next = *this;
        if (last.target_pos) {
            next.last_seen = last.target_pos;
            next.lost_at.reset();
        } else {
            next.radius = std::min(number_of(radius) + 1, max_radius);
            next.lost_at = lost_at.value_or(self.clock.seconds());
            if (self.clock.seconds() - *next.lost_at > GIVE_UP_DELAY) return give_up(self);
        }
        next.go_on(self);
    }
    void give_up(Mind& self) const {
        self.execute(Stand{});
        self.villager.flags.erase(follow_flag);
        self.execute(Reset{});
    }
};

}  // namespace

void Follow::go_on(Mind& self) const {
    self.enqueue(FollowPlayer{*this}, RESULT);
    self.enqueue(CheckIfComplete{*this});
}

void Follow::run(Mind& self) const {
    self.end_other_processes(NAME);
    if (self.villager.npc_state.movement.rests()) self.execute(Stand{});
    self.execute(SetInstructionInterval{.interval = 1 / std::max(speed, 0.1), .freeze = true});
    self.body.set_stepheight(CLIMBING);
    go_on(self);
}

void follow_player(Mind& self, const std::string& player_name) {
    self.villager.flags[FOLLOWS] = true;
    self.villager.flags.erase(WAITS);
    self.interrupt(program(
        Follow{.target = "player", .player_name = player_name, .radius = SIGHT, .speed = PACE, .follow_flag = FOLLOWS},
        {.allow_schedule = false}));
}

void stay_here(Mind& self) {
    if (self.villager.npc_state.movement.walking.is_walking || self.body.velocity().length() > 0) self.execute(Stand{});
    self.execute(Reset{});
    self.villager.flags.erase(FOLLOWS);
    self.villager.flags[WAITS] = true;
    self.villager.execution.process_queue.clear();
    self.set_state_program(program(Idle{.wander_chance = 0}));
}

bool waits(const Villager& villager) {
    const auto flag = villager.flags.find(WAITS);
    return flag != villager.flags.end() && flag->second == Value(true);
}

void register_following(Skills& skills, Ways& ways, const Players& players) {
    skills.programs.add<Follow>();
    skills.instructions.add<FollowPlayer>(ways, players);
    skills.instructions.add<CheckIfComplete>();
    skills.instructions.add<Reset>();
}

}  // namespace hearthvale
