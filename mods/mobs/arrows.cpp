// Arrows that creatures shoot, and explosions that they cause.
#include "engine/objects/players.h"
#include "engine/play/rules.h"
#include "mods/mobs/mobs.h"
#include "mods/tnt/tnt.h"

namespace hearthvale {
namespace {

// An object this close to the arrow can be hit even when the ray misses it.
constexpr double HITS_WITHIN = 1;

}  // namespace

// ---- Arrows

void Mobs::register_arrow(const std::string& name, ArrowDef def) {
    ObjectProperties properties;
    properties.physical = def.physical;
    properties.collide_with_objects = def.collide_with_objects;
    properties.collisionbox = def.collisionbox;
    properties.visual = def.visual;
    properties.visual_size = def.visual_size;
    properties.textures = def.textures;
    properties.static_save = false;
    // `faces_motion` is in degrees, so subtracting this small number makes no visible difference.
    if (def.rotate) properties.faces_motion = *def.rotate - std::numbers::pi / 180;

    // Every arrow of this type refers to this element, so it must stay in place when more types
    // are added. `def` has been moved from and must not be read below.
    const ArrowDef& type = all_arrow_defs_.emplace_back(std::move(def));
    engine.objects.register_entity(name, {.properties = properties, .make = [this, &type](Objects& objects) {
                                              return std::make_unique<MobArrow>(objects, *this, type);
                                          }});
}

// Must follow the creation of the arrow: while `shooter_` is unset, the default `on_step` removes
// it. `last_` starts here, so that the first ray covers just the way flown since the launch.
void MobArrow::launch(const Object& shooter, const Vec& way) {
    shooter_ = shooter.id();
    playername = shooter.name();
    velocity = way;
    last_ = position();
}

// The shooter is looked up by his id at each call because he may be gone before the arrow lands.
// The result is an empty Actor then.
Actor MobArrow::shooter() const {
    Object* const shooter = objects_.find(shooter_);
    return shooter != nullptr ? *shooter : Actor();
}

void MobArrow::on_activate(const std::string&, double) {
    if (def.on_activate) def.on_activate(*this);
}

bool MobArrow::on_punch(const Punch& punch, int) {
    if (def.on_punch) def.on_punch(*this, punch);
    return true;
}

// A definition's own `on_step` replaces everything below, including the lifetime and the search
// for hits. `last_` moves on after that search, which needs the old position as the start of its
// ray.
void MobArrow::on_step(double dtime, const Contacts&) {
    if (def.on_step) return def.on_step(*this, dtime);
    age_ += dtime;
    if (!shooter_ || age_ > def.lifetime) return remove();
    if (!def.tail_texture.empty())
        objects_.feed.show({.texture = def.tail_texture,
                            .position = {position(), position()},
                            .lifetime_min = def.expire,
                            .lifetime_max = def.expire,
                            .size_min = def.tail_size,
                            .size_max = def.tail_size,
                            .glow = def.glow});
    if (has_hit()) return remove();
    last_ = position();
}

// Whether the arrow has hit something on its way since the last step, or an object close to it.
bool MobArrow::has_hit() {
    // The ray covers the whole way since the last step, so a fast arrow can't jump over a thin
    // target: at 20 nodes per second and 0.1 seconds per step it moves 2 nodes at once.
    for (const RayHit& hit : objects_.ray(last_, position())) {
        Object* const object = objects_.find(hit.what.object);
        if (object != nullptr ? hits(*object) : hit.what.is_node() && hits(hit.what.under)) return true;
    }
    const std::vector<Object*> near = objects_.within(position(), HITS_WITHIN);
    return std::any_of(near.begin(), near.end(), [&](Object* object) { return hits(*object); });
}

// Without a `hit_node` callback the arrow passes through nodes, and with one it still passes those
// that aren't walkable.
bool MobArrow::hits(Pos pos) {
    const NodeId node = objects_.map.get(pos).id;
    if (!def.hit_node || !objects_.content.traits(node).walkable) return false;
    def.hit_node(*this, pos, objects_.content.name(node));
    // The drop lies where the arrow was before this step, since its present position may be inside
    // the node.
    if (def.drop) objects_.drop(last_, ItemStack(type(), 1));
    return true;
}

// Returns true just when a callback for this sort of target exists and has run. Otherwise the
// arrow flies on, and `has_hit` tries what lies behind.
bool MobArrow::hits(Object& object) {
    // An arrow doesn't hit its shooter, the dead or other arrows of its type.
    if (object.id() == shooter_ || object.hp() <= 0 || object.type() == type()) return false;
    if (Player* player = object.player()) {
        if (def.hit_player) def.hit_player(*this, *player);
        return def.hit_player != nullptr;
    }
    if (Creature* mob = Mobs::creature(&object)) {
        if (def.hit_mob) def.hit_mob(*this, *mob);
        return def.hit_mob != nullptr;
    }
    if (def.hit_object) def.hit_object(*this, static_cast<Entity&>(object));
    return def.hit_object != nullptr;
}

// ---- Explosions

void Mobs::boom(const MobSounds& sounds, const Vec& at, double radius, double damage_radius,
                const std::string& texture) {
    // In this case no TNT explosion takes place: objects are pushed and hurt, and `damage_radius`
    // has no effect.
    if (!settings.mobs_griefing || engine.rules.is_protected(node_at(at), ""))
        return safe_boom(sounds, at, radius, texture);
    Explosion explosion{.radius = radius, .damage_radius = damage_radius, .explode_center = true};
    if (!sounds.explode.empty()) explosion.sound = sounds.explode;
    tnt_.boom(at, explosion);
}

void Mobs::safe_boom(const MobSounds& sounds, const Vec& at, double radius, const std::string& texture) {
    engine.feed.play({sounds.explode.empty() ? "tnt_explode" : sounds.explode},
                     {.at = at, .distance = sounds.distance});
    push_away(at, radius);
    effect(at, {.amount = 32,
                .texture = texture,
                .min_size = radius * 3,
                .max_size = radius * 5,
                .radius = radius,
                .gravity = 1});
}

// Punches what is within twice the radius, harder when it is closer. With a radius of 3 the reach
// is 6: at a distance of 4 the damage is 4 / 4 * 6 = 6, and at 1 or less it is 24, because `max`
// limits the divisor and keeps it from being 0.
void Mobs::push_away(const Vec& at, double radius) {
    const double reach = 2 * radius;
    for (Object* near : engine.objects.within(at, reach)) {
        const Vec away = near->position() - at;
        const int damage = static_cast<int>(4 / std::max(1.0, away.length()) * reach);
        const ToolCapabilities blow{.full_punch_interval = 1, .damage_groups = {{"fleshy", damage}}};
        // The object counts as its own puncher, so the blow isn't put down to a creature or
        // player.
        near->punch({.puncher = *near, .seconds = 1, .tool = &blow, .direction = away.normalized()});
    }
}

}  // namespace hearthvale
