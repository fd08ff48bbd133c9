// How creatures move, turn, jump and fall.
#include "engine/objects/players.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

constexpr double TURN = 2 * std::numbers::pi;
constexpr int THICKEST = 7;  // a higher viscosity doesn't slow creatures down any further
constexpr double HARMLESS_FALL = 5;

}  // namespace

// ---- Moving

// Returns how fast players who stand close push the creature away.
Vec Creature::collision() const {
    const Cuboid& body = properties().collisionbox;
    const double radius = body.max.x - body.min.x + 0.5;
    Vec push;
    for (const Player* player : mobs.engine.players.connected()) {
        Vec away = position() - player->position();
        if (away.length() > radius) continue;
        away.y = 0;
        push += away * (radius + 0.5 - away.length());
    }
    return push;
}

void Creature::set_velocity(double speed) {
    if (order == "stand") {
        velocity = {0, velocity.y, 0};
        return;
    }
    if (speed > 0 && !in(standing_in, def.fly_in)) speed /= viscosity() + 1;
    const Vec way = forward() * speed + (pushable ? collision() : Vec{});
    velocity = {way.x, velocity.y, way.z};
}

int Creature::viscosity() const { return std::min(objects_.content.node(standing_in).liquid_viscosity, THICKEST); }

Vec Creature::forward() const { return yaw_to_dir(yaw() + model_turn()); }

double Creature::get_velocity() const { return std::hypot(velocity.x, velocity.z); }

double Creature::set_yaw(double yaw, int delay) {
    if (std::isnan(yaw)) yaw = 0;
    if (yaw > TURN) yaw -= TURN;
    if (yaw < 0) yaw += TURN;
    target_yaw_ = yaw;
    delay_ = mobs.settings.mob_smooth_rotate ? delay : 0;
    if (delay_ == 0) rotation.y = yaw;
    return yaw;
}

void Creature::turn() {
    if (delay_ <= 0) return;
    // Turns the shorter way round.
    const double way = std::remainder(target_yaw_ - yaw(), TURN);
    rotation.y = delay_ == 1 ? target_yaw_ : std::fmod(yaw() + way / delay_ + TURN, TURN);
    --delay_;
}

double Creature::yaw_to_pos(const Vec& target, double rotation) {
    return set_yaw(dir_to_yaw(target - position()) + rotation - model_turn(), static_cast<int>(rotation));
}

bool Creature::do_stay_near() {
    if (def.stay_near.empty() || !objects_.random.one_in(def.stay_near_chance)) return false;
    const Vec reach{view_range, 1, view_range};
    const std::vector<Pos> found =
        objects_.map.find_in({node_at(position() - reach), node_at(position() + reach)}, def.stay_near);
    if (found.empty()) return false;
    yaw_to_pos(objects_.random.pick(found));
    set_animation("walk");
    set_velocity(walk_velocity);
    return true;
}

// ---- Flying and swimming

bool Creature::flight_check() const {
    if (!objects_.content.traits(standing_in).registered) return false;
    if (in(standing_in, def.fly_in)) return true;
    // A creature in a node such as a stair or a plant counts as being in its medium.
    const DrawType drawn = objects_.content.node(standing_in).drawtype;
    return drawn != DrawType::airlike && drawn != DrawType::liquid && drawn != DrawType::flowingliquid;
}

bool Creature::attempt_flight_correction(bool must) {
    if (!must && flight_check()) return true;
    const Pos here = node_at(position());
    const std::vector<Pos> found = objects_.map.find_in({here - Pos{1, 1, 1}, here + Pos{1, 2, 1}}, def.fly_in);
    if (found.empty()) return false;
    velocity = (Vec(objects_.random.pick(found)) - position()).normalized();
    return true;
}

// ---- Jumping and falling

bool Creature::do_jump() {
    if (state == "stand" || velocity.y != 0 || get_velocity() > 0.2) return false;
    const Registry& content = objects_.content;
    if (!content.traits(standing_on).walkable) return false;

    if (can_leap) facing_fence = false;
    const NodeTraits &around = content.traits(standing_in), &ahead = content.traits(looking_at);
    // Whether the body, this much higher, has room to move half a node ahead.
    const auto has_room = [&](double height) {
        return objects_.has_room(properties().collisionbox + position() + Vec{0, height, 0}, forward() * 0.5);
    };
    // Small fences and half doors stand at the side of a node, which may be the creature's own.
    const bool fenced = (around.oversized || ahead.oversized) && !has_room(1);
    const bool blocked = !can_leap && (fenced || content.traits(looking_above).walkable);
    const bool able = jump && jump_height > 0 && !fly && !child && order != "stand";
    // A slab may be low enough to step on, and an open door isn't in the way.
    const bool step_ahead = walk_chance == 0 || (ahead.walkable && (ahead.full_body || !has_room(stepheight)));
    if (able && step_ahead && !blocked && !facing_fence && content.name(looking_at) != mobs.node_snow) {
        const Vec way{velocity.x, 0, velocity.z};
        velocity.y = jump_height;
        set_animation("jump");
        // Pushes the creature forward once it is in the air.
        later(0.3, [way](Creature& self) { self.acceleration = way * 2; });
        if (way != Vec{}) mob_sound(def.sounds.jump);
        jump_count_ = 0;
        return true;
    }
    if (!following && (facing_fence || blocked) && ++jump_count_ > 2) {
        set_yaw(yaw() + objects_.random.between(0, 2) + 1.35, 12);
        jump_count_ = 0;
    }
    return false;
}

bool Creature::falling() {
    if (fly || disable_falling) return false;
    double pull = fall_speed;
    if (floats && in(standing_in, mobs.liquid_)) {
        old_y_ = position().y;
        velocity.y = 0.6;
        pull = -1.2 / (viscosity() + 1);
    } else if (fall_damage && velocity.y == 0) {
        const double fallen = old_y_ - position().y;
        old_y_ = position().y;
        if (fallen > HARMLESS_FALL) {
            health -= std::floor(fallen - HARMLESS_FALL);
            mobs.effect(position(), {.texture = "tnt_smoke.png", .min_size = 1, .max_size = 2});
            if (check_for_death({.type = "fall"})) return true;
        }
    }
    acceleration = {0, pull, 0};
    return false;
}

}  // namespace hearthvale
