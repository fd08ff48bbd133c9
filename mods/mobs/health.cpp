// What hurts creatures, and how they die.
#include "engine/content/recipes.h"
#include "engine/objects/dropped_item.h"
#include "engine/objects/players.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

// As light_damage_max this value is also a switch: hurt_by_light then reads the natural light of
// the node, while with another maximum it reads the node's light from whatever source.
constexpr int ONLY_DAYLIGHT = 16;
constexpr int MOST_LOOTING = 3;

const MobEffect FLAMES{.amount = 15,
                       .texture = "fire_basic_flame.png",
                       .min_size = 1,
                       .max_size = 5,
                       .radius = 1,
                       .gravity = 0.2,
                       .glow = 15,
                       .fall = true};
const MobEffect SMOKE{.texture = "tnt_smoke.png"};

}  // namespace

// ---- Damage by the surroundings

bool Creature::do_env_damage() {
    update_tag();
    // Returning true ends the step in on_step, so a creature standing in IGNORE halts and is
    // neither hurt nor passed on to replace().
    if (standing_in == IGNORE) {
        velocity = {};
        return true;
    }
    // Each check returns true only if the creature died, so a survivor goes on to the next one and
    // can lose health to several causes in one pass. The last call settles health that was changed
    // elsewhere.
    return hurt_by_node() || hurt_by_air() || hurt_by_light() || suffocate() || check_for_death();
}

// Takes the points off before check_for_death, which finds harm by comparing health with
// old_health_. Returns true if the creature is dead.
bool Creature::suffer(double points, const MobEffect& effect, const MobHarm& harm) {
    health -= points;
    const Cuboid& body = properties().collisionbox;
    mobs.effect(position() + Vec{0, objects_.random.between(body.min.y, body.max.y), 0}, effect);
    return check_for_death(harm);
}

bool Creature::hurt_by_node() {
    const ItemDef& node = objects_.content.node(standing_in);
    const bool lava = node.group("lava") != 0, fire = node.group("fire") != 0;
    if (water_damage != 0 && node.group("water") != 0)
        return suffer(water_damage, {.texture = "bubble.png", .radius = 1}, {.type = "environment"});
    if (lava_damage != 0 && lava) return suffer(lava_damage, FLAMES, {.type = "environment", .hot = true});
    if (fire_damage != 0 && fire) return suffer(fire_damage, FLAMES, {.type = "environment", .hot = true});
    // Lava and fire are left out here, so a creature with lava_damage 0 isn't hurt by the
    // damage_per_second of a lava node either.
    if (node.damage_per_second != 0 && !lava && !fire)
        return suffer(node.damage_per_second, SMOKE, {.type = "environment"});
    return false;
}

bool Creature::hurt_by_air() {
    if (air_damage == 0 || standing_in != AIR) return false;
    return suffer(air_damage,
                  {.amount = 3, .texture = "bubble.png", .min_size = 1, .max_size = 1, .radius = 1, .gravity = 0.2},
                  {.type = "environment"});
}

bool Creature::hurt_by_light() {
    if (light_damage == 0) return false;
    const Pos here = node_at(position());
    const Map& map = objects_.map;
    // Unknown light counts as 0, so it hurts a creature whose light_damage_min is 0. Both bounds
    // belong to the harmful range.
    const int light = (light_damage_max == ONLY_DAYLIGHT ? map.natural_light(here) : map.light(here)).value_or(0);
    if (light < light_damage_min || light > light_damage_max) return false;
    return suffer(light_damage, SMOKE, {.type = "light"});
}

bool Creature::suffocate() {
    const NodeTraits& node = objects_.content.traits(standing_in);
    if (suffocation == 0 || !node.walkable || !node.full_body ||
        objects_.content.node(standing_in).group("disable_suffocation") == 1)
        return false;
    health -= suffocation;
    if (check_for_death({.type = "suffocation"})) return true;
    velocity = {0, jump_height, 0};  // so that it gets out of the node
    return false;
}

// ---- Death

bool Creature::check_for_death(const MobHarm& harm) {
    // Keeps die() from running again, with a second set of drops, while the death animation plays.
    if (state == "die") return true;
    if (health == old_health_ && health > 0) return false;
    // Has to be worked out before old_health_ is overwritten in the next line.
    const bool hurt = health < old_health_;
    old_health_ = health;
    if (health <= 0) {
        die(harm);
        return true;
    }
    if (hurt) mob_sound(def.sounds.damage);
    // Healing ends at hp_max. With old health 10, health 25 and hp_max 20, both values become 20,
    // so the next call sees no change.
    old_health_ = health = std::min(health, hp_max);
    update_tag();
    return false;
}

void Creature::die(const MobHarm& harm) {
    // Has to come before item_drop(), which reads the puncher and the heat from it.
    cause_of_death = harm;
    item_drop();
    mob_sound(def.sounds.death);
    state = "die";
    attack = following = {};
    if (def.on_die) {
        def.on_die(*this, position());
        return remove();
    }
    const auto frames = def.animation.find("die");
    if (frames == def.animation.end()) {
        mobs.effect(position(), {.amount = 20, .texture = "tnt_smoke.png"});
        return remove();
    }
    change([&](ObjectProperties& p) {
        // The body stays in the world until its animation ends, but it can't be pointed at,
        // doesn't block objects and isn't stored.
        p.pointable = p.collide_with_objects = p.static_save = false;
        if (def.die_rotate) p.spin = 5;
    });
    set_velocity(0);
    set_animation("die", true);
    const MobFrames& range = frames->second;
    // Frames 0 to 30 at the usual speed of 15 last 2 seconds. A range that runs backwards gives 0
    // instead of a negative delay.
    later(std::max(0.0, (range.last - range.first) / range.speed.value_or(15)), [](Creature& self) { self.remove(); });
}

void Creature::item_drop() {
    if (!mobs.settings.mobs_drop_items || child) return;
    const Player* killer = objects_.player(cause_of_death->puncher);
    int looting = 0;
    if (killer != nullptr) {
        const ItemStack weapon = killer->wielded();
        // A readable looting_level on the weapon itself goes before the level set for its item
        // type.
        looting =
            parse_int(weapon.text("looting_level")).value_or(mobs.looting_level[objects_.content.item(weapon.name)]);
        looting = std::clamp(looting, 0, MOST_LOOTING);
    }
    Random& random = objects_.random;
    // Without find_drops the list is moved out of the creature, so it can be handed out only once.
    for (const MobDrop& drop : def.find_drops ? def.find_drops(*this) : std::exchange(drops, {})) {
        if (!random.one_in(drop.chance)) continue;
        const int count = random.between(drop.min, drop.max);
        // A drop with a minimum of 0 is given only when a player made the kill.
        if (drop.min == 0 && killer == nullptr) continue;
        ItemStack stack(drop.name, 1);
        if (cause_of_death->hot)
            if (const Cooked cooked = mobs.engine.recipes.cook(stack); !cooked.result.empty()) stack = cooked.result;
        // Overwrites the count of a cooked result too, so a recipe's yield has no effect here. A
        // roll of 2 with looting 3 gives 5 items.
        stack.count = count + looting;
        if (objects_.content.find(stack.name) == nullptr) continue;
        if (DroppedItem* item = objects_.drop(position(), stack))
            item->velocity = {random.between(-10, 10) / 9.0, 6, random.between(-10, 10) / 9.0};
    }
}

}  // namespace hearthvale
