/*
 * Carries out a creature's fight step by step: it checks that the target is still valid, then
 * burns a fuse, strikes or shoots, as the attack type demands. The creature's `timer` is shared by
 * all three: the fuse counts it up from 0, while strikes and shots wait until it passes their
 * interval and then reset it. `step` returns true just when the creature has exploded and been
 * removed.
 */
#include "engine/play/rules.h"
#include "mods/mobs/fight.h"

namespace hearthvale {
namespace {

// Raises both ends of a line of sight half a node above the objects' positions.
const Vec BREAST{0, 0.5, 0};
// Seconds between two changes of brightness while the fuse burns.
constexpr double BLINK = 0.2;
// Nodes. This close to its target, a creature whose fuse burns stands still even without `stop_to_explode`.
constexpr double FUSE_REACH = 1.5;
constexpr double STRIKE_INTERVAL = 1;
constexpr double ON_TOP = 0.2;
// Added to the reach while the creature stands at a cliff or on its aim and comes no closer.
constexpr double LONGER_REACH = 0.8;
constexpr double POINT_REACHED = 0.6;
constexpr std::size_t LONGEST_WAY = 50;
constexpr int SHOT_CHANCE = 60;  // percent, in each step in which it could shoot

// Returns the sum of the distances along x and along z.
double distance_along_axes(const Vec& a, const Vec& b) { return std::abs(a.x - b.x) + std::abs(a.z - b.z); }

}  // namespace

bool Fight::step(double dtime) {
    Object* const target = engine_.objects.find(self_.attack);
    const double far = target != nullptr ? distance(target->position(), self_.position()) : 0;
    if (target == nullptr || far > self_.view_range || target->hp() <= 0 ||
        (target->is_player() && self_.is_invisible(target->name()))) {
        stop();
        return false;
    }
    const bool both = self_.attack_type == AttackType::dogshoot;
    if (self_.attack_type == AttackType::explode) return burn_fuse(*target, far, dtime);
    // With `dogshoot`, the creature strikes in phase 2, and in the other phases too as soon as the
    // target is within reach. If `dogswitch` returns 0, the distance alone decides.
    if (self_.attack_type == AttackType::dogfight || (both && (dogswitch(dtime) == 2 || far <= self_.reach))) {
        strike(*target, far, dtime);
    } else if (self_.attack_type == AttackType::shoot || both) {
        dogswitch(dtime);  // called twice in a step, so the time of shooting passes twice as fast
        shoot(*target);
    }
    return false;
}

void Fight::stop() {
    self_.attack = self_.following = {};
    self_.timer = 0;
    put_out_fuse();
    path_.way.clear();
    // `halt` also sets the state to "stand". In the state "attack" the creature would look for no
    // new target.
    self_.halt();
}

void Fight::run() {
    self_.set_velocity(self_.run_velocity);
    self_.set_animation(self_.def.animation.contains("run") ? "run" : "walk");
}

// ---- Explosions

void Fight::put_out_fuse() {
    v_start_ = blinkstatus_ = false;
    blinktimer_ = 0;
    // The blinking may have left the texture bright, so it is put back here.
    self_.texture_modifier = self_.texture_mods;
}

// Lights the fuse when the target is within reach and in sight, and returns whether the creature
// has exploded. Once lit, the fuse goes out on losing sight or reach just with `allow_fuse_reset`.
// Otherwise it burns on for as long as `step` finds the target valid.
bool Fight::burn_fuse(const Object& target, double far, double dtime) {
    self_.yaw_to_pos(target.position());
    const bool near = far <= self_.reach && self_.line_of_sight(self_.position() + BREAST, target.position() + BREAST);
    if (near && !v_start_) {
        v_start_ = true;
        self_.timer = blinktimer_ = 0;
        self_.mob_sound(self_.def.sounds.fuse);
    } else if (!near && v_start_ && self_.allow_fuse_reset) {
        put_out_fuse();
        self_.timer = 0;
    }
    run();
    if (!v_start_) return false;
    // Must come after `run()`, which has just set the running speed.
    if (self_.stop_to_explode || far < FUSE_REACH) self_.set_velocity(0);

    self_.timer += dtime;
    blinktimer_ += dtime;
    // In steps of 0.1 seconds the sum passes 0.2 at the third step, so the texture changes every
    // 0.3 seconds.
    if (blinktimer_ > BLINK) {
        blinktimer_ = 0;
        blinkstatus_ = !blinkstatus_;
        self_.texture_modifier = self_.texture_mods + (blinkstatus_ ? "^[brighten" : "");
    }
    if (self_.timer <= self_.explosion_timer) return false;

    const Pos here = node_at(self_.position());
    // Water within one node or a protected place cuts the radius to 1. The damage radius is still
    // taken from the full one: near water, with a radius of 3 and no damage radius of its own, it
    // is 6.
    const bool damped = engine_.map.find_near(here, 1, mobs_.water_, true) || engine_.rules.is_protected(here, "");
    // `self_` is read again below, so `remove()` must leave the object in memory until this method
    // returns.
    self_.remove();
    mobs_.boom(self_.def.sounds, self_.position(), damped ? 1 : self_.explosion_radius,
               self_.explosion_damage_radius.value_or(2 * self_.explosion_radius));
    return true;
}

// ---- Striking

void Fight::approach(const Object& target, const Vec& aim, double dtime) {
    if (self_.pathfinding != 0 && mobs_.settings.mob_pathfinding_enable) smart_mobs(target, aim, dtime);
    if (self_.at_cliff == true || distance_along_axes(aim, self_.position()) < ON_TOP) {
        // `strike` reads this in the next step: a creature with a reach of 2 can then hit up to
        // 2.8 nodes away.
        reach_ext_ = LONGER_REACH;
        self_.set_velocity(0);
        self_.set_animation("stand");
    } else {
        reach_ext_ = 0;
        run();
    }
}

void Fight::strike(Object& target, double far, double dtime) {
    if (self_.fly && far > self_.reach) {
        // Whole nodes are compared, so small differences cause no bobbing. The creature aims for
        // one node above its target: with the target at 10.2 and itself at 12.7, this gives 11 -
        // 12 = -1, and it sinks.
        const double higher = std::floor(target.position().y + 1) - std::floor(self_.position().y);
        const double speed = self_.flight_check() ? self_.walk_velocity : 0.01;
        if (higher != 0) self_.velocity.y = std::copysign(speed, higher);
    }
    // A `left_at` of 0 means that no time is set. Once a set time has come, the creature gives up
    // the path and heads straight for its target.
    if (path_.left_at != 0 && engine_.clock.now() >= path_.left_at) {
        path_.left_at = 0;
        path_.following = false;
    }
    Vec aim = target.position();
    if (path_.following && self_.attack_type == AttackType::dogfight) {
        std::vector<Pos>& way = path_.way;
        if (way.empty() || way.size() > LONGEST_WAY || far < self_.reach) {
            path_.following = false;
            return;
        }
        aim = way.front();
        // `aim` is a copy, so the creature still heads for this point in the present step and for
        // the next one after that.
        if (distance_along_axes(aim, self_.position()) < POINT_REACHED) way.erase(way.begin());
    }
    self_.yaw_to_pos(aim);
    if (far > self_.reach + reach_ext_) return approach(target, aim, dtime);

    path_.stuck_timer = 0;
    path_.following = false;
    self_.set_velocity(0);
    const auto& custom_attack = self_.def.custom_attack;
    // `custom_attack` is asked after the interval has passed. If it returns false, the timer isn't
    // reset, so it is asked again in the next step; if it returns true, the usual strike follows.
    if (self_.timer <= STRIKE_INTERVAL || (custom_attack && !custom_attack(self_, aim))) return;
    self_.timer = 0;
    self_.set_animation("punch");
    // The timer is already reset, so a strike stopped by a wall costs a whole interval.
    if (!self_.line_of_sight(aim + BREAST, self_.position() + BREAST)) return;
    self_.mob_sound(self_.def.sounds.attack);
    // A rider is hit through the object that carries him, but stays the target.
    Object* hit = target.attachment() ? engine_.objects.find(target.attachment()->parent) : &target;
    if (hit == nullptr) return;
    // A strike does at least one point of damage, unless the creature's damage is 0.
    const int points = self_.damage > 0 ? std::max(1, static_cast<int>(self_.damage)) : 0;
    const ToolCapabilities blow{.full_punch_interval = 1, .damage_groups = {{self_.damage_group, points}}};
    hit->punch({.puncher = self_, .seconds = 1, .tool = &blow});
}

// ---- Shooting

// Returns how the creature fights now: 1 for shooting, 2 for striking, 0 when that depends on the distance. Counts the
// time until it changes.
int Fight::dogswitch(double dtime) {
    // A reference, so the change of phase below is kept in the creature.
    int& way = self_.dogshoot_switch;
    if (way == 0) return 0;
    self_.dogshoot_count += dtime;
    const double longest =
        way == 1 ? self_.dogshoot_count_max : self_.dogshoot_count2_max.value_or(self_.dogshoot_count_max);
    if (self_.dogshoot_count > longest) {
        self_.dogshoot_count = 0;
        way = way == 1 ? 2 : 1;
    }
    return way;
}

void Fight::shoot(const Object& target) {
    self_.yaw_to_pos(target.position());
    self_.set_velocity(0);
    // The draw is made after the interval has passed, and a failed one leaves the timer alone, so
    // the next step tries again. The chance of still waiting after three draws is 0.4 * 0.4 * 0.4,
    // about 6 percent.
    if (!self_.shoot_interval || self_.timer <= *self_.shoot_interval || engine_.random.between(1, 100) > SHOT_CHANCE)
        return;
    self_.timer = 0;
    self_.set_animation("shoot");
    self_.mob_sound(self_.def.sounds.shoot_attack);

    const Cuboid& body = self_.properties().collisionbox;
    const Vec from = self_.position() + Vec{0, (body.min.y + body.max.y) / 2, 0};
    auto* const shot = dynamic_cast<MobArrow*>(engine_.objects.add(self_.arrow, from));
    if (shot == nullptr) return;
    // Runs before the launch, so a change that it makes to the arrow's speed still counts below.
    if (self_.def.arrow_override) self_.def.arrow_override(self_, *shot);
    const Vec aim = target.position() - BREAST - (self_.position() + BREAST);
    const Vec raised = aim + Vec{0, self_.shoot_offset, 0};
    // Divided by the length of `aim`, not of `raised`, so the offset adds to the speed: an aim of
    // (3, 0, 4), an offset of 1 and a speed of 10 give (6, 2, 8). An aim of zero length has no
    // direction, so the shot goes straight ahead.
    shot->launch(self_, aim == Vec{} ? self_.forward() * shot->speed : raised * (shot->speed / aim.length()));
}

}  // namespace hearthvale
