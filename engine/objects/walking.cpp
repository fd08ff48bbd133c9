// How players move and breathe, and what hurts them.
#include <algorithm>
#include <cmath>

#include "engine/objects/objects.h"
#include "engine/objects/player.h"

namespace hearthvale {
namespace {

// In nodes and nodes per second.
constexpr double WALK_SPEED = 4;
constexpr double SNEAK_SPEED = 1.5;
constexpr double CLIMB_SPEED = 3;
constexpr double SWIM_SPEED = 3;
constexpr double SINK_SPEED = 1;
constexpr double JUMP_HEIGHT = 1.25;
constexpr double HARMLESS_FALL = 5;

// How much a speed can change towards the wanted one, in nodes per second per second.
constexpr double GRIP = 40;
constexpr double GRIP_IN_AIR = 20;
constexpr double GRIP_IN_LIQUID = 40;
// How fast the speed from a push wears off, in nodes per second per second. The player can't stop it by walking.
constexpr double PUSH_DRAG = 3.8;
constexpr double PUSH_DRAG_IN_LIQUID = 20;

constexpr double WADING = 0.2;  // how far above the feet a liquid has to reach to carry the player
constexpr double HARM_INTERVAL = 1;
constexpr double BREATH_LOSS_INTERVAL = 2;
constexpr double BREATH_GAIN_INTERVAL = 0.5;

// Counts `left` down. When that reaches 0, starts again with `seconds` and returns true. The tolerance is for steps
// whose sum isn't exactly a whole second.
bool ran_out(double& left, double dtime, double seconds) {
    left -= dtime;
    if (left > 1e-6) return false;
    left = std::max(0.0, left + seconds);
    return true;
}

double towards(double now, double wanted, double change) { return now + std::clamp(wanted - now, -change, change); }

// Returns the mean speed during a step while a speed wears off evenly. With it, the distance doesn't depend on the
// length of the steps.
double mean_while_wearing_off(double speed, double slowing, double dtime) {
    const double lasts = std::min(dtime, std::abs(speed) / slowing);
    return (speed + towards(speed, 0, slowing * lasts)) / 2 * lasts / dtime;
}

}  // namespace

void Player::step(double dtime) {
    if (!objects_.map.loaded(node_at(position()))) return;
    if (!attachment()) walk(dtime);
    if (hp_ > 0) breathe(dtime);
}

void Player::walk(double dtime) {
    if (dtime <= 0) return;
    if (held) {
        velocity = acceleration = walk_velocity_ = {};
        return;
    }
    const Controls keys = hp_ > 0 ? controls : Controls{};
    const ItemDef& ground = objects_.map.def(node_at(position() - Vec{0, 0.1, 0}));
    const ItemDef& around = objects_.map.def(node_at(position() + Vec{0, WADING, 0}));
    const bool swims = around.liquidtype != LiquidType::none;
    const bool climbs = around.climbable;
    const bool stands = contacts().on_ground;

    const Vec ahead = yaw_to_dir(yaw()), right{ahead.z, 0, -ahead.x};
    const Vec wish = (ahead * (keys.up - keys.down) + right * (keys.right - keys.left)).normalized();
    double speed = (keys.sneak ? SNEAK_SPEED : WALK_SPEED) * physics.speed;
    double grip = stands ? GRIP / (1 + 4 * std::max(0, ground.group("slippery"))) : GRIP_IN_AIR;
    if (swims) {
        speed /= 1 + around.liquid_viscosity;
        grip = GRIP_IN_LIQUID;
    }
    // Any speed beyond the player's own walking speed came from outside, such as from an explosion.
    const double slowing = swims ? PUSH_DRAG_IN_LIQUID : PUSH_DRAG;
    Vec pushed = velocity - walk_velocity_, slid;
    for (const auto axis : {&Vec::x, &Vec::z}) {
        if (velocity.*axis == 0) walk_velocity_.*axis = pushed.*axis = 0;  // something has stopped the player
        walk_velocity_.*axis = towards(walk_velocity_.*axis, wish.*axis * speed, grip * dtime);
        slid.*axis = mean_while_wearing_off(pushed.*axis, slowing, dtime);
        pushed.*axis = towards(pushed.*axis, 0, slowing * dtime);
        velocity.*axis = walk_velocity_.*axis + slid.*axis;
    }

    acceleration = {};
    if (climbs)
        velocity.y = CLIMB_SPEED * (keys.jump - keys.sneak);
    else if (swims)
        velocity.y = towards(velocity.y, (keys.jump ? SWIM_SPEED : -SINK_SPEED) * physics.gravity, grip * dtime);
    else if (acceleration.y = -GRAVITY * physics.gravity; stands && keys.jump && physics.jump > 0)
        velocity.y = std::max(velocity.y, std::sqrt(2 * GRAVITY * JUMP_HEIGHT * physics.jump));

    const double height = position().y, falling = std::min(0.0, velocity.y);
    const Vec moves = velocity;
    objects_.move(*this, dtime, keys.sneak && !climbs && !swims);
    for (const auto axis : {&Vec::x, &Vec::z})
        if (velocity.*axis == moves.*axis) velocity.*axis = walk_velocity_.*axis + pushed.*axis;
    // A climber who is pressed against a wall may get caught under the frame of a hatch. He is moved to the middle of
    // the ladder, which leads past the frame.
    if (climbs && moves.y > 0 && velocity.y == 0 && contacts().hit_wall && !contacts().on_ground)
        Object::set_position({std::round(position().x), position().y, std::round(position().z)});
    if (contacts().on_ground && !stands && !swims)
        land(std::sqrt(std::max(0.0, falling * falling - 2 * acceleration.y * (height - position().y))));
}

void Player::land(double speed) {
    const ItemDef& ground = objects_.map.def(node_at(position() - Vec{0, 0.1, 0}));
    if (objects_.map.def(node_at(position())).liquidtype != LiquidType::none) return;
    const double height = speed * speed / (2 * GRAVITY);
    const double points = (height - HARMLESS_FALL) * (100 + ground.group("fall_damage_add_percent")) / 100;
    const double bounce = speed * ground.group("bouncy") / 100;
    if (bounce > 1 && !controls.sneak) velocity.y = bounce;
    suffer(static_cast<int>(std::lround(std::clamp(points, 0.0, 1e6))), "fall");
}

void Player::breathe(double dtime) {
    const ItemDef& feet = objects_.map.def(node_at(position() + Vec{0, WADING, 0}));
    const ItemDef& head = objects_.map.def(node_at(eyes()));

    // The first contact with a harmful node hurts at once, but the next one not too soon after it.
    const int harm = std::max(feet.damage_per_second, head.damage_per_second);
    if (harm <= 0)
        until_harm_ = std::max(0.0, until_harm_ - dtime);
    else if (ran_out(until_harm_, dtime, HARM_INTERVAL))
        suffer(harm, "node_damage");

    if (head.drowning <= 0) {
        until_choking_ = BREATH_LOSS_INTERVAL;
        if (ran_out(until_breath_, dtime, BREATH_GAIN_INTERVAL)) breath = std::min(properties().breath_max, breath + 1);
    } else {
        until_breath_ = BREATH_GAIN_INTERVAL;
        if (!ran_out(until_choking_, dtime, BREATH_LOSS_INTERVAL)) return;
        breath = std::max(0, breath - 1);
        if (breath == 0) suffer(head.drowning, "drown");
    }
}

void Player::suffer(int points, const std::string& reason) {
    if (points > 0 && !immortal() && objects_.enable_damage) set_hp(hp_ - points, {}, reason);
}

}  // namespace hearthvale
