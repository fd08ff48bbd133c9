#pragma once

#include "mods/folkmind/mind/mind.h"

// Instructions that turn the villager, and make him stand, sit, lie or walk. `dir` is a Direction of directions.h. The
// villager doesn't walk to a `pos`, but is put there at once.
namespace hearthvale {

void register_posture(Skills& skills);

// Stops the body. The record still says that the villager walks, so that `walk_on` can continue his step.
void halt(Mind& self);
// Makes the villager walk the rest of his step to a `target_pos` in the time that is left for it.
void walk_on(Mind& self);

// The heights in nodes up to which villagers climb without a jump: CLIMBING from when they set out for a place,
// follow a player or turn back from a stroll, and STROLLING at first, while they stroll and after they have followed a
// player.
inline constexpr double CLIMBING = 1.1, STROLLING = 0.6;

struct SetAnimation {
    static constexpr const char* NAME = "folkmind:set_animation";
    double start_frame = 0, end_frame = 0;
    double frame_speed = 30;
    double frame_blend = 0;
    bool frame_loop = true;
    static void fields(auto& r, auto&& field) {
        field("start_frame", r.start_frame);
        field("end_frame", r.end_frame);
        field("frame_speed", r.frame_speed);
        field("frame_blend", r.frame_blend);
        field("frame_loop", r.frame_loop);
    }
    void run(Mind& self) const;
};

// An instruction that turns the villager to `dir`, or to the direction from `start_pos` to `end_pos`, or else to `yaw`.
struct Rotate {
    static constexpr const char* NAME = "folkmind:rotate";
    Value dir;
    double yaw = 0;
    std::optional<Vec> start_pos, end_pos;
    static void fields(auto& r, auto&& field) {
        field("dir", r.dir);
        field("yaw", r.yaw);
        field("start_pos", r.start_pos);
        field("end_pos", r.end_pos);
    }
    void run(Mind& self) const;
};

// An instruction that makes the villager walk towards `dir`, or else `yaw`, until another one stops him. If he isn't
// close to `target_pos` when the next instruction is due, he is put there. With the `dir` "random", he walks in a
// random direction that is free as seen from `start_pos`, and with "random_orthogonal" only north, east, south or west.
// When none is found, nothing happens.
struct WalkStep {
    static constexpr const char* NAME = "folkmind:walk_step";
    Value dir;
    double yaw = 0;
    double speed = 1;
    std::optional<Vec> target_pos, start_pos;
    static void fields(auto& r, auto&& field) {
        field("dir", r.dir);
        field("yaw", r.yaw);
        field("speed", r.speed);
        field("target_pos", r.target_pos);
        field("start_pos", r.start_pos);
    }
    // Returns the direction that `dir` names or draws. Drawing one needs `start`.
    std::optional<int> direction(const Mind& self, const std::optional<Vec>& start) const;
    void run(Mind& self) const;
    std::optional<InstructionCall> way_back(const Mind& self) const;
};

struct Stand {
    static constexpr const char* NAME = "folkmind:stand";
    std::optional<Vec> pos;
    Value dir;
    std::optional<double> yaw;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("dir", r.dir);
        field("yaw", r.yaw);
    }
    void run(Mind& self) const;
    std::optional<InstructionCall> way_back(const Mind& self) const;
};

struct Sit {
    static constexpr const char* NAME = "folkmind:sit";
    std::optional<Vec> pos;
    Value dir;
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("dir", r.dir);
    }
    void run(Mind& self) const;
};

struct Lay {
    static constexpr const char* NAME = "folkmind:lay";
    std::optional<Vec> pos;
    static void fields(auto& r, auto&& field) { field("pos", r.pos); }
    void run(Mind& self) const;
};

}  // namespace hearthvale
