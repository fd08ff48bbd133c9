#include "mods/folkmind/ways/following.h"

#include "engine/objects/players.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/mind/pace.h"
#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/posture.h"

namespace hearthvale {
namespace {

constexpr const char* RESULT = "folkmind:follow:player_follow";
constexpr double BESIDE = 3;

double number_of(const Value& value) {
    const std::string* const text = value.text();
    return (text ? parse_number(*text) : value.number()).value_or(BESIDE);
}

// Two instructions queue each other: this one goes a step, and CheckIfComplete looks whether the villager follows on.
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
        const double far = player == nullptr ? INFINITY : distance(player->position(), self.body.position());
        if (far > number_of(radius)) {
            if (target == "player") self.execute(Stand{});
            return to_value(Result{});
        }
        const Vec there = node_at(player->position());
        const double yaw = dir_to_yaw(there - self.body.position());
        if (far >= BESIDE) {
            self.execute(WalkStep{.yaw = free_yaw(self.body, yaw).value_or(yaw), .speed = speed});
            return to_value(Result{.target_pos = there});
        }
        if (self.body.velocity().length() > 0) self.execute(Stand{});
        self.execute(Rotate{.yaw = yaw});
        if (!on_reach.empty()) self.execute(on_reach, Value::table());
        return to_value(Result{true, there, !on_reach.empty()});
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
        auto& flags = self.villager.flags;
        if (const auto flag = flags.find(follow_flag); flag != flags.end() && flag->second == Value(false)) {
            self.execute(Stand{});
            flags.erase(flag);
            self.execute(Reset{});
            return;
        }
        FollowPlayer::Result last;
        Variables* const variables = self.variables();
        if (variables == nullptr || !from_value(variables->remove(RESULT).value, last) || last.end_execution) return;
        Follow next = *this;
        if (!last.target_pos) next.radius = std::min(number_of(radius) + 1, max_radius);
        next.go_on(self);
    }
};

}  // namespace

void Follow::go_on(Mind& self) const {
    self.enqueue(FollowPlayer{*this}, RESULT);
    self.enqueue(CheckIfComplete{*this});
}

void Follow::run(Mind& self) const {
    self.replace_former(NAME);
    if (self.villager.npc_state.movement.rests()) self.execute(Stand{});
    self.execute(SetInstructionInterval{.interval = 1 / std::max(speed, 0.1), .freeze = true});
    self.body.set_stepheight(CLIMBING);
    go_on(self);
}

void follow_player(Mind& self, const std::string& player_name) {
    self.villager.flags[FOLLOWS] = true;
    self.interrupt(program(Follow{.target = "player", .player_name = player_name, .radius = 5, .follow_flag = FOLLOWS},
                           {.allow_schedule = false}));
}

void stay_here(Mind& self) {
    if (self.villager.npc_state.movement.walking.is_walking || self.body.velocity().length() > 0) self.execute(Stand{});
    self.execute(Reset{});
    self.villager.flags.erase(FOLLOWS);
    self.villager.execution.process_queue.clear();
    self.set_state_program(program(Idle{.wander_chance = 0}));
}

void register_following(FolkMind& folkmind) {
    folkmind.skills.programs.add<Follow>();
    folkmind.skills.instructions.add<FollowPlayer>(folkmind);
    folkmind.skills.instructions.add<CheckIfComplete>();
    folkmind.skills.instructions.add<Reset>();
}

}  // namespace hearthvale
