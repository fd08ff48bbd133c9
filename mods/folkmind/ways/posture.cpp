#include "mods/folkmind/ways/posture.h"

#include "mods/folkmind/ways/directions.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

constexpr double QUICKEST = 0.1;  // in seconds; the rest of a step takes at least this long

// Returns where the villager's step ends, if he is in the middle of one.
std::optional<Vec> end_of_step(const Mind& self) {
    const Movement::Walking& walking = self.villager.npc_state.movement.walking;
    return walking.is_walking ? walking.target_pos : std::nullopt;
}

// Stops the villager, and makes him sit, lie or stand. His record keeps the yaw, so that he still faces the same way
// when his land is loaded again.
void settle(Mind& self, bool sits, bool lies, const std::optional<Vec>& pos, const Animation& animation) {
    Movement& movement = self.villager.npc_state.movement;
    if (!sits && !lies && movement.rests()) self.body.leave_place();
    movement.is_idle = true;
    movement.is_sitting = sits;
    movement.is_laying = lies;
    movement.walking.is_walking = false;
    movement.yaw = self.body.yaw();
    self.body.set_velocity({});
    if (pos) self.body.set_position(*pos);
    self.body.animate(animation);
}

}  // namespace

void halt(Mind& self) {
    const Vec speed = self.body.velocity();
    if (speed.x == 0 && speed.z == 0) return;
    self.body.set_velocity({0, speed.y, 0});
    self.body.animate(STANDING);
}

void walk_on(Mind& self) {
    const std::optional<Vec> end = end_of_step(self);
    const Process* const process = self.current_process();
    if (!end || process == nullptr || process->state != ProcessState::running) return;
    const double left = std::max(QUICKEST, process->instr_interval - process->instr_timer);
    const Vec way = *end - self.body.position();
    self.body.set_velocity({way.x / left, 0, way.z / left});
    self.body.set_yaw(dir_to_yaw(way));
    self.body.animate(WALKING);
}

void SetAnimation::run(Mind& self) const {
    self.body.animate({start_frame, end_frame, frame_speed, frame_blend, frame_loop});
}

void Rotate::run(Mind& self) const {
    std::optional<int> towards = read_direction(dir);
    if (dir.is_nothing() && start_pos && end_pos) towards = get_direction(*start_pos, *end_pos);
    self.body.set_yaw(towards ? direction_yaw(*towards) : yaw);
}

std::optional<int> WalkStep::direction(const Mind& self, const std::optional<Vec>& start) const {
    const bool orthogonal = dir == Value("random_orthogonal");
    const bool random = orthogonal || dir == Value("random") || dir == Value("random_all");
    if (!random) return read_direction(dir);
    if (!start) return {};
    return random_dir(self.random, self.body, *start, speed, orthogonal ? west : south_west);
}

void WalkStep::run(Mind& self) const {
    const std::optional<int> towards = direction(self, start_pos);
    if (!towards && !dir.is_nothing()) return;
    const Vec way = towards ? direction_step(*towards) : yaw_to_dir(yaw);
    Movement& movement = self.villager.npc_state.movement;
    if (movement.rests()) self.body.leave_place();
    if (target_pos) {
        movement.is_idle = movement.is_sitting = movement.is_laying = false;
        movement.walking = {.is_walking = true, .target_pos = target_pos};
    }
    self.execute(towards ? Rotate{.dir = *towards} : Rotate{.yaw = yaw});
    self.body.set_velocity(way * speed);
    self.body.animate(WALKING);
}

// He goes on from where he is now or, if he is walking, from where his step ends.
std::optional<InstructionCall> WalkStep::way_back(const Mind& self) const {
    if (!target_pos) return {};
    return instruction(ReturnToWay{end_of_step(self).value_or(self.body.position())});
}

void Stand::run(Mind& self) const {
    if (!dir.is_nothing() || yaw) self.execute(Rotate{.dir = dir, .yaw = yaw.value_or(0)});
    settle(self, false, false, pos, STANDING);
}

// The last step of a way ends with this instruction.
std::optional<InstructionCall> Stand::way_back(const Mind& self) const {
    const std::optional<Vec> end = end_of_step(self);
    return end ? std::optional(instruction(ReturnToWay{*end})) : std::nullopt;
}

void Sit::run(Mind& self) const {
    if (!dir.is_nothing()) self.execute(Rotate{.dir = dir});
    settle(self, true, false, pos, SITTING);
}

void Lay::run(Mind& self) const { settle(self, false, true, pos, LYING); }

void register_posture(Skills& skills) {
    skills.instructions.add<SetAnimation>();
    skills.instructions.add<Rotate>();
    skills.instructions.add<WalkStep>();
    skills.instructions.add<Stand>();
    skills.instructions.add<Sit>();
    skills.instructions.add<Lay>();
}

}  // namespace hearthvale
