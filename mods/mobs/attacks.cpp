// How creatures fight: close by, from afar, or by blowing themselves up.
#include "engine/objects/players.h"
#include "engine/play/rules.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

const Vec BREAST{0, 0.5, 0};
constexpr double BLINK = 0.2;
constexpr double FUSE_REACH = 1.5;  // so near it stands still in any case
constexpr double STRIKES_EVERY = 1;
constexpr double ON_TOP = 0.2;
constexpr double LONGER_REACH = 0.8;
constexpr double POINT_REACHED = 0.6;
constexpr std::size_t LONGEST_WAY = 50;
constexpr int SHOOTS = 60;  // percent of the steps in which it could

// How far two places are from each other on the map.
double gap(const Vec& a, const Vec& b) { return std::abs(a.x - b.x) + std::abs(a.z - b.z); }

}  // namespace

void Creature::stop_attack() {
    attack = following = {};
    timer = 0;
    put_out_fuse();
    path_.way.clear();
    halt();
}

bool Creature::fight(double dtime) {
    Object* const target = objects_.find(attack);
    const double far = target != nullptr ? distance(target->position(), position()) : 0;
    if (target == nullptr || far > view_range || target->hp() <= 0 ||
        (target->is_player() && is_invisible(target->name()))) {
        stop_attack();
        return false;
    }
    const bool both = attack_type == AttackType::dogshoot;
    if (attack_type == AttackType::explode) return burn_fuse(*target, far, dtime);
    if (attack_type == AttackType::dogfight || (both && (dogswitch(dtime) == 2 || far <= reach)))
        strike(*target, far, dtime);
    else if (attack_type == AttackType::shoot || both) {
        dogswitch(dtime);  // the time in which it shoots goes twice as fast
        shoot(*target);
    }
    return false;
}

// ---- Explosions

void Creature::put_out_fuse() {
    v_start_ = blinkstatus_ = false;
    blinktimer_ = 0;
    texture_modifier = texture_mods;
}

bool Creature::burn_fuse(const Object& target, double far, double dtime) {
    yaw_to_pos(target.position());
    const bool near = far <= reach && line_of_sight(position() + BREAST, target.position() + BREAST);
    if (near && !v_start_) {
        v_start_ = true;
        timer = blinktimer_ = 0;
        mob_sound(def.sounds.fuse);
    } else if (!near && v_start_ && allow_fuse_reset) {
        put_out_fuse();
        timer = 0;
    }
    set_velocity(v_start_ && (stop_to_explode || far < FUSE_REACH) ? 0 : run_velocity);
    animate_run();
    if (!v_start_) return false;

    timer += dtime;
    blinktimer_ += dtime;
    if (blinktimer_ > BLINK) {
        blinktimer_ = 0;
        blinkstatus_ = !blinkstatus_;
        texture_modifier = texture_mods + (blinkstatus_ ? "^[brighten" : "");
    }
    if (timer <= explosion_timer) return false;

    const Pos here = node_at(position());
    const bool damped = objects_.map.find_near(here, 1, mobs.water_, true) || mobs.engine.rules.is_protected(here, "");
    remove();
    mobs.boom(def.sounds, position(), damped ? 1 : explosion_radius,
              explosion_damage_radius.value_or(2 * explosion_radius));
    return true;
}

// ---- Close by

void Creature::animate_run() { set_animation(def.animation.contains("run") ? "run" : "walk"); }

void Creature::strike(Object& target, double far, double dtime) {
    if (fly && far > reach) {
        const double higher = std::floor(target.position().y + 1) - std::floor(position().y);
        const double speed = flight_check() ? walk_velocity : 0.01;
        if (higher != 0) velocity.y = std::copysign(speed, higher);
    }
    Vec aim = target.position();
    if (path_.following && attack_type == AttackType::dogfight) {
        std::vector<Pos>& way = path_.way;
        if (way.empty() || way.size() > LONGEST_WAY || far < reach) {
            path_.following = false;
            return;
        }
        aim = way.front();
        if (gap(aim, position()) < POINT_REACHED) way.erase(way.begin());
    }
    yaw_to_pos(aim);

    if (far > reach + reach_ext_) {
        if (pathfinding != 0 && mobs.settings.mob_pathfinding_enable) smart_mobs(target, aim, dtime);
        const bool stuck = at_cliff == true || gap(aim, position()) < ON_TOP;
        reach_ext_ = stuck ? LONGER_REACH : 0;
        set_velocity(stuck ? 0 : run_velocity);
        if (stuck)
            set_animation("stand");
        else
            animate_run();
        return;
    }
    path_.stuck_timer = 0;
    path_.following = false;
    set_velocity(0);
    if (timer <= STRIKES_EVERY || (def.custom_attack && !def.custom_attack(*this, aim))) return;
    timer = 0;
    set_animation("punch");
    if (!line_of_sight(aim + BREAST, position() + BREAST)) return;
    mob_sound(def.sounds.attack);
    // Who rides is hit through what carries him.
    Object* hit = &target;
    if (target.attachment())
        if (Object* carrier = objects_.find(target.attachment()->parent)) hit = carrier;
    attack = hit->id();
    const ToolCapabilities blow{.full_punch_interval = 1, .damage_groups = {{damage_group, static_cast<int>(damage)}}};
    hit->punch({.puncher = *this, .seconds = 1, .tool = &blow});
}

// ---- From afar

// Its present way to fight, if that changes by time: 1 from afar, 2 close by.
int Creature::dogswitch(double dtime) {
    if (dogshoot_switch == 0) return 0;
    dogshoot_count += dtime;
    if (dogshoot_count >
        (dogshoot_switch == 1 ? dogshoot_count_max : dogshoot_count2_max.value_or(dogshoot_count_max))) {
        dogshoot_count = 0;
        dogshoot_switch = dogshoot_switch == 1 ? 2 : 1;
    }
    return dogshoot_switch;
}

void Creature::shoot(const Object& target) {
    Vec aim = target.position() - BREAST - (position() + BREAST);
    yaw_to_pos(target.position());
    set_velocity(0);
    if (!shoot_interval || timer <= *shoot_interval || objects_.random.between(1, 100) > SHOOTS) return;
    timer = 0;
    set_animation("shoot");
    mob_sound(def.sounds.shoot_attack);

    const Cuboid& body = properties().collisionbox;
    Entity* const shot = objects_.add(arrow, position() + Vec{0, (body.min.y + body.max.y) / 2, 0});
    auto* const flying = dynamic_cast<MobArrow*>(shot);
    if (flying == nullptr) return;
    if (def.arrow_override) def.arrow_override(*this, *flying);
    const double length = aim.length();
    aim.y += shoot_offset;
    flying->launch(*this, aim * (flying->speed / length));
}

}  // namespace hearthvale
