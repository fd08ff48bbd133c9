// What a punch does to a creature, and how the creature and its friends react.
#include "engine/play/chat.h"
#include "engine/play/rules.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

constexpr double AT_ONCE = 0.2;  // seconds that count when no time has passed since the last punch
constexpr double HURT_TIME = 0.3;
constexpr double PAUSE = 0.25;
constexpr double LIFT = 2;

// Returns the wear that a punch adds to the tool.
int wear_of(const ToolCapabilities& tool) { return static_cast<int>(tool.full_punch_interval / 75 * 9000); }

}  // namespace

// On protected ground, a rune protects the creature from players who may not build there, except for the owner. A rune
// of level 2 also protects it from arrows, on any ground.
bool Creature::rune_protects_from(const Punch& punch) const {
    if (protected_ == 0) return false;
    if (punch.puncher.is_player()) {
        const std::string hitter = punch.puncher.name();
        if (hitter == owner || !mobs.engine.rules.is_protected(node_at(position()), hitter)) return false;
        mobs.engine.chat.send(hitter, translate("Mob has been protected!"));
        return true;
    }
    return protected_ == 2 && (punch.shooter || objects_.find(punch.puncher.id()) == nullptr);
}

double Creature::damage_of(const ToolCapabilities& tool, double seconds, const std::string& weapon_or_type) const {
    const double force = tool.full_punch_interval > 0 ? std::clamp(seconds / tool.full_punch_interval, 0.0, 1.0) : 1;
    double damage = 0;
    for (const auto& [group, points] : tool.damage_groups)
        if (const auto armor = armor_groups.find(group); armor != armor_groups.end())
            damage += points * force * armor->second / 100;
    for (const MobImmunity& immunity : def.immune_to) {
        if (immunity.name != weapon_or_type && immunity.name != "all") continue;
        damage = immunity.damage;
        if (immunity.name == weapon_or_type) break;
    }
    return damage;
}

bool Creature::on_punch(const Punch& punch, int) {
    if (health <= 0 || (def.do_punch && !def.do_punch(*this, punch)) || removed()) return true;
    if (punch.tool == nullptr) {
        objects_.log.warning("[mobs] Mod profiling enabled, damage not enabled");
        return true;
    }
    if (rune_protects_from(punch)) return true;

    const ToolCapabilities& tool = *punch.tool;
    const double waited = punch.seconds.value_or(tool.full_punch_interval);
    const double seconds = waited == 0 ? AT_ONCE : waited;
    const Actor puncher = punch.puncher;
    Object* const hitter = objects_.find(puncher.id());
    ItemStack weapon = puncher.wielded();
    const ItemDef& weapon_def = objects_.content.item(weapon.name);

    const bool by_entity = hitter != nullptr && !puncher.is_player();
    const double damage = damage_of(tool, seconds, by_entity ? hitter->type() : weapon.name);
    if (damage <= -1) {
        health -= std::floor(damage);
        return true;
    }
    if (weapon_def.type == ItemKind::tool && !mobs.is_creative(puncher.name())) {
        weapon.add_wear(wear_of(tool));
        puncher.set_wielded(weapon);
    }

    if (damage >= 1) {
        show_hit(damage, weapon_def.sound.use);
        if (friendly_fire || !by_entity || hitter->type() != arrow) health -= std::floor(damage);
        if (check_for_death(
                {.type = "punch", .hot = tool.damage_groups.contains("fire"), .puncher = punch.killer().id()}))
            return true;
    }
    if (knock_back && seconds >= tool.full_punch_interval) {
        const auto push = tool.damage_groups.find("knockback");
        const Vec way = punch.direction.value_or(Vec{}) * (push != tool.damage_groups.end() ? push->second : damage);
        velocity = {way.x, fly || velocity.y > 0 ? 0 : LIFT, way.z};
        set_yaw(objects_.random.between(-180, 180) * std::numbers::pi / 180, 12);
        set_animation(damage >= 1 && def.animation.contains("injured") ? "injured" : "walk");
        pause_timer = PAUSE;
    }
    if (hitter == nullptr) return true;
    if (runaway && order != "stand") {
        run_from(hitter->position());
        runaway_timer_ = 0;
    }
    // A creature can't fight an arrow. It might even strike itself, since the arrow may stick in its own body.
    const bool alive = puncher.is_player() || Mobs::creature(hitter) != nullptr;
    if (alive && !passive && state != "flop" && !child && attack_players && puncher.name() != owner && hitter != this &&
        !is_invisible(puncher.name())) {
        state.clear();  // so that `do_attack` takes this target even when the creature fights another one
        do_attack(*hitter);
        call_for_help(*hitter, puncher.name());
    }
    return true;
}

void Creature::show_hit(double damage, const std::string& sound) {
    objects_.feed.play({sound.empty() ? "mobs_punch" : sound}, {.on = id(), .distance = 8});
    if (!mobs.settings.mobs_disable_blood && def.blood_amount > 0) {
        const Cuboid& body = properties().collisionbox;
        mobs.effect(position() + Vec{0, (body.max.y - body.min.y) / 2, 0},
                    {.amount = def.blood_amount * (damage > 10 ? 2 : 1),
                     .texture = objects_.random.pick(def.blood_texture),
                     .min_size = 1,
                     .max_size = 2,
                     .radius = 1.75,
                     .fall = true});
    }
    if (mobs.settings.mob_hit_effect) {
        texture_modifier = texture_mods + def.damage_texture_modifier;
        later(HURT_TIME, [](Creature& self) { self.texture_modifier = self.texture_mods; });
    }
}

// Makes creatures near the hitter take part in the fight. Those with `group_attack` that are of this type, or of its
// `group_helper`, attack the hitter. Those with `owner_loyal` that belong to the hitter attack this creature.
void Creature::call_for_help(Object& hitter, const std::string& name) {
    for (Object* near : objects_.within(hitter.position(), view_range)) {
        Creature* other = Mobs::creature(near);
        if (other == nullptr || near == &hitter) continue;
        const bool his = other->owner == name;
        const bool helps = other->group_attack && (other->type() == type() || other->type() == group_helper);
        if (helps && !his && other->state != "attack")
            other->do_attack(hitter);
        else if (other->owner_loyal && his && !name.empty())
            other->do_attack(*this);
    }
}

}  // namespace hearthvale
