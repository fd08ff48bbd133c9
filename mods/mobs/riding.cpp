// Creatures that a player rides and steers.
#include "engine/objects/players.h"
#include "mods/mobs/mobs.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

constexpr double FRICTION = 0.02;  // speed that is lost in each step
constexpr double KEY_TURN = 0.05;  // radians in each step
constexpr double SIDEWAYS = 90;    // degrees
constexpr double FASTEST_RISE = 5;
constexpr double LAVA_HARM_INTERVAL = 1;
constexpr double SHOT_SPEED = 6;

// Returns the angle between the creature's yaw and the direction in which its rider looks.
double view_offset(const MobSaddle& saddle) { return saddle.player_rotation.y == SIDEWAYS ? std::numbers::pi / 2 : 0; }

double towards_zero(double value, double step) { return std::copysign(std::max(0.0, std::abs(value) - step), value); }

}  // namespace

// A creature has one rider at a time, so the former one is released before the new one sits down.
// The offset subtracted from the yaw here is the one that `drive` uses for its forward direction,
// and the two must agree.
void Mobs::attach(Creature& mob, Player& player) {
    const MobSaddle& saddle = mob.saddle;
    if (Player* former = mob.driver()) player_api_.release(*former);
    player_api_.ride(player, mob, saddle.driver_attach_at,
                     {.animation = "sit", .speed = 30, .eye_offset = {saddle.driver_eye_offset}, .still = false},
                     saddle.player_rotation, [](Player& rider) {
                         // Undoes `driver_scale` when the ride ends. The size becomes 1, whatever
                         // it was before the ride.
                         rider.change([](ObjectProperties& p) { p.visual_size = {1, 1, 1}; });
                     });
    player.change([&](ObjectProperties& p) { p.visual_size = saddle.driver_scale; });
    player.rotation.y = mob.yaw() - view_offset(saddle);
}

Player* Creature::driver() const { return mobs.player_api_.rider(*this); }

// Releases the player first, then tries the four sides, each at his own height and one node
// higher, and takes the first place without a solid node or liquid. If none of the eight will do,
// he stays where he is, half a node up.
void Mobs::detach(Player& player) {
    player_api_.release(player);
    const Pos here = node_at(player.position());
    Vec place = player.position();
    for (const Pos side :
         {Pos{1, 0, 0}, {1, 1, 0}, {-1, 0, 0}, {-1, 1, 0}, {0, 0, 1}, {0, 1, 1}, {0, 0, -1}, {0, 1, -1}}) {
        const NodeTraits& node = engine.content.traits(engine.map.get(here + side).id);
        if (!node.registered || node.walkable || node.liquid != LiquidType::none) continue;
        place = here + side;
        break;
    }
    player.set_position(place + Vec{0, 0.5, 0});
}

void Creature::on_detach_child(Object& child_) {
    if (Player* player = child_.player()) mobs.player_api_.release(*player);
}

// ---- Steering

void Mobs::drive(Creature& mob, const std::string& moving, const std::string& standing, bool can_fly, double dtime) {
    const MobSaddle& saddle = mob.saddle;
    const Vec forward = yaw_to_dir(mob.yaw() - view_offset(saddle));
    Vec& velocity = mob.velocity;
    double& v = mob.v_;
    // The sign of `v_` remembers whether the creature goes forwards or backwards, and its size is
    // taken anew from the real motion. At 0 it stays 0 until a key changes it.
    v = v == 0 ? 0 : std::copysign(mob.get_velocity(), v);
    double pull = mob.fall_speed;

    if (const Player* driver = mob.driver()) {
        const Controls& keys = driver->controls;
        if (keys.up) {
            v += saddle.accel * dtime;
        } else if (keys.down) {
            // A creature that has no reverse speed ignores this key at a standstill. The whole
            // step ends here, before turning and before the velocity is set.
            if (saddle.max_speed_reverse == 0 && v == 0) return;
            v -= saddle.accel * dtime;
        }
        // Either the creature faces where its rider looks, or the left and right keys turn it by a
        // fixed angle in each step, whatever `dtime` is.
        if (!saddle.alt_turn)
            mob.rotation.y = driver->yaw() - mob.model_turn();
        else if (keys.left || keys.right)
            mob.rotation.y += keys.left ? KEY_TURN : -KEY_TURN;
        if (can_fly) {
            // Each step with a key held changes the climb by 1, up to `accel` either way, and jump
            // wins over sneak. Without a key the climb fades by 1 per second.
            if (keys.jump || keys.sneak)
                velocity.y = std::clamp(velocity.y + (keys.jump ? 1 : -1), -saddle.accel, saddle.accel);
            else
                velocity.y = towards_zero(velocity.y, dtime);
        } else if (keys.jump && velocity.y == 0) {
            // Demanding a vertical speed of exactly 0 keeps a rider from jumping again while the
            // creature rises or falls.
            velocity.y = mob.jump_height;
            pull += 1;
        }
    }
    if (v == 0 && velocity == Vec{}) return mob.set_animation(standing);
    mob.set_animation(moving);

    // Friction would use up so little speed, so the creature stops dead. To set off, `accel *
    // dtime` must therefore exceed `FRICTION`: 5 * 0.05 = 0.25 does.
    if (v != 0 && std::abs(v) <= FRICTION) {
        velocity = {};
        v = 0;
        return;
    }
    // Friction comes before the limits: with a maximum of 4, a speed of 4.25 becomes 4.23 and then
    // 4. The reverse limit is stored as a positive number.
    v = std::clamp(towards_zero(v, FRICTION), -saddle.max_speed_reverse, saddle.max_speed_forward);
    double speed = v;

    const Vec here = mob.position();
    const auto kind = [&](double above) -> const ItemDef& { return engine.map.def(node_at(here + Vec{0, above, 0})); };
    const ItemDef& below = kind(-0.5);
    const bool lava = below.group("lava") != 0;
    if (below.name == "air") {
        if (can_fly) pull = 0;
    } else if (lava || below.group("liquid") != 0) {
        if (lava) burn_ridden(mob, dtime);
        // Terrain types 2 and 3 float. The others wade at a quarter of their speed, 4 becoming 1,
        // and keep their usual pull.
        if (saddle.terrain_type != 2 && saddle.terrain_type != 3) {
            speed /= 4;
        } else if (kind(0.5).group("liquid") != 0) {
            // Liquid above the position as well means that the creature is submerged. It is pushed
            // up by 20 while it sinks and by 5 while it rises, until it reaches `FASTEST_RISE`.
            velocity.y = std::min(velocity.y, FASTEST_RISE);
            pull = velocity.y >= FASTEST_RISE ? 0 : velocity.y < 0 ? 20 : 5;
        } else {
            pull = 0;
            // Near the surface, a slow creature is set to the middle height of its node, 3.8
            // becoming 3.5, and rests there. One that moves up or down faster, as in a jump, is
            // left to go on.
            if (std::abs(velocity.y) < 1) {
                mob.set_position({here.x, std::floor(here.y) + 0.5, here.z});
                velocity.y = 0;
            }
        }
    }
    velocity = {forward.x * speed, velocity.y, forward.z * speed};
    mob.acceleration = {0, pull, 0};
}

void Mobs::burn_ridden(Creature& mob, double dtime) {
    if (mob.lava_damage == 0) return;
    // Time in lava adds up over the steps, and one punch follows each time the sum exceeds the
    // interval.
    mob.lava_counter_ += dtime;
    if (mob.lava_counter_ <= LAVA_HARM_INTERVAL) return;
    mob.lava_counter_ = 0;
    engine.feed.play({"default_punch"}, {.on = mob.id(), .distance = 5});
    // A wait of 1 second against an interval of 1 gives the punch full force in `damage_of`, where
    // armor still scales it. Fractions of `lava_damage` are cut off: 4.7 counts as 4. As the
    // creature is its own puncher, `on_punch` makes it attack nobody.
    const ToolCapabilities burn{.full_punch_interval = 1,
                                .damage_groups = {{"fleshy", static_cast<int>(mob.lava_damage)}}};
    mob.punch({.puncher = mob, .seconds = 1, .tool = &burn});
}

void Mobs::fly(Creature& mob, double speed, bool shoots, const std::string& arrow, const std::string& moving,
               const std::string& standing) {
    const Player* driver = mob.driver();
    if (driver == nullptr) return;
    const Controls& keys = driver->controls;
    const Vec look = driver->look();
    // Has to be read before the velocity is replaced below, which would hide that the creature
    // stood still.
    const bool stood = mob.velocity == Vec{};
    mob.velocity = {0, -2, 0};  // sinks slowly unless the rider steers forwards or backwards
    if (keys.up || keys.down) {
        const double ahead = keys.up ? speed : -speed;
        // The added 2 lifts the creature against its look: at speed 5, looking down with `look.y`
        // of -0.4 gives level flight. Going backwards reverses only the horizontal part.
        mob.velocity = {look.x * ahead, look.y * speed + 2, look.z * ahead};
    }
    mob.rotation.y = driver->yaw() - mob.model_turn();

    if (shoots && keys.dig && keys.sneak) {
        const Vec from = mob.position() + Vec{look.x * 2.5, 1.5 + look.y, look.z * 2.5};
        // The cast gives null for anything that isn't a `MobArrow`, and then nothing is launched.
        // A shot is tried in every call while both keys are held.
        if (auto* shot = dynamic_cast<MobArrow*>(engine.objects.add(arrow, from))) {
            shot->launch(mob, look * SHOT_SPEED);
            shot->rotation.y = driver->yaw() + std::numbers::pi / 2;
        }
    }
    mob.set_animation(stood ? standing : moving);
}

}  // namespace hearthvale
