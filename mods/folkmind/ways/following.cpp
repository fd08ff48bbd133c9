#include "mods/folkmind/ways/following.h"

#include "engine/objects/players.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/posture.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

constexpr const char* RESULT = "folkmind:follow:player_follow";
constexpr double BESIDE = 3;          // nodes; a villager who is closer to the player than this has reached him
constexpr double PACE = 4;            // nodes a second, as fast as players walk
constexpr double SIGHT = 20;          // nodes
constexpr double GIVE_UP_DELAY = 60;  // seconds without seeing the player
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
    Value run(Mind& self, FolkMind& folkmind) const {
        const Player* const player = target == "player" ? folkmind.engine.players.find(player_name) : nullptr;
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
        if (there && distance(*there, here) >= 1)
            approach(self, folkmind, *there);
        else if (target == "player")
            self.execute(Stand{});
        return to_value(Result{.target_pos = is_seen ? there : std::nullopt});
    }
    // Goes straight to a position while nothing is in the way, and otherwise some steps of a path around the obstacle.
    void approach(Mind& self, FolkMind& folkmind, const Vec& there) const {
        const Vec here = self.body.position();
        const double yaw = dir_to_yaw(there - here);
        const Vec ahead = here + yaw_to_dir(yaw);
        if (self.body.can_stand(ahead) || self.body.can_stand(ahead + Vec(0, 1, 0))) {
            self.execute(WalkStep{.yaw = yaw, .speed = speed});
            return;
        }
        self.execute(Stand{});
        if (folkmind.searches.wait() > 0) return;  // there are too many searches at once: he tries again soon
        const Pos from = node_at(here);
        const Pos goal = folkmind.walk_rules.place_of(node_at(there));
        std::vector<PathStep> way = folkmind.pathfinder.find_path(from, goal, self.body.walker());
        std::size_t steps = std::min(AT_ONCE, way.size());
        // These steps must not end in a doorway, nor farther from the player than they began, because the villager
        // would walk straight back.
        while (steps < way.size() && (way[steps - 1].type == PathStep::openable ||
                                      distance(Vec(way[steps - 1].node), there) >= distance(here, there)))
            ++steps;
        way.resize(steps);
        if (way.empty()) return;
        std::vector<InstructionCall> instructions = steps_along(folkmind, from, way, speed);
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

void register_following(FolkMind& folkmind) {
    folkmind.skills.programs.add<Follow>();
    folkmind.skills.instructions.add<FollowPlayer>(folkmind);
    folkmind.skills.instructions.add<CheckIfComplete>();
    folkmind.skills.instructions.add<Reset>();
}

}  // namespace hearthvale
