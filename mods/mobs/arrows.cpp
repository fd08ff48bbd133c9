// What creatures shoot, and explosions that they make.
#include "engine/objects/players.h"
#include "engine/play/rules.h"
#include "mods/mobs/mobs.h"
#include "mods/tnt/tnt.h"

namespace hearthvale {
namespace {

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
    if (def.rotate) properties.faces_motion = *def.rotate - std::numbers::pi / 180;

    const ArrowDef& type = all_arrow_defs_.emplace_back(std::move(def));
    engine.objects.register_entity(name, {.properties = properties, .make = [this, &type](Objects& objects) {
                                              return std::make_unique<MobArrow>(objects, *this, type);
                                          }});
}

void MobArrow::launch(const Object& shooter, const Vec& way) {
    shooter_ = shooter.id();
    playername = shooter.name();
    velocity = way;
}

void MobArrow::on_activate(const std::string&, double) {
    if (def.on_activate) def.on_activate(*this);
}

bool MobArrow::on_punch(const Punch& punch, int) {
    if (def.on_punch) def.on_punch(*this, punch);
    return true;
}

void MobArrow::on_step(double dtime, const Moved&) {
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
    if (hits_node() || hits_object()) return remove();
    last_ = position();
}

bool MobArrow::hits_node() {
    const NodeId node = objects_.map.get(node_at(position())).id;
    if (!def.hit_node || !objects_.content.traits(node).walkable) return false;
    def.hit_node(*this, node_at(position()), objects_.content.name(node));
    if (def.drop) objects_.drop(last_.value_or(position() + Vec{0, 1, 0}), ItemStack(type(), 1));
    return true;
}

bool MobArrow::hits_object() {
    for (Object* near : objects_.within(position(), HITS_WITHIN)) {
        if (Player* player = near->player()) {
            if (!def.hit_player) continue;
            def.hit_player(*this, *player);
            return true;
        }
        // It passes by whoever has shot it, and by its like.
        if (near->id() == shooter_ || near->type() == type()) continue;
        if (Creature* mob = Mobs::creature(near)) {
            if (!def.hit_mob) continue;
            def.hit_mob(*this, *mob);
            return true;
        }
        if (Entity* entity = objects_.entity(near->id()); entity != nullptr && def.hit_object) {
            def.hit_object(*this, *entity);
            return true;
        }
    }
    return false;
}

// ---- Explosions

void Mobs::boom(const MobSounds& sounds, const Vec& at, double radius, double damage_radius,
                const std::string& texture) {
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

void Mobs::push_away(const Vec& at, double radius) {
    const double reach = 2 * radius;
    for (Object* near : engine.objects.within(at, reach)) {
        const Vec away = near->position() - at;
        const int damage = static_cast<int>(4 / std::max(1.0, away.length()) * reach);
        const ToolCapabilities blow{.full_punch_interval = 1, .damage_groups = {{"fleshy", damage}}};
        near->punch({.puncher = *near, .seconds = 1, .tool = &blow, .direction = away.normalized()});
    }
}

}  // namespace hearthvale
