/*
 * Binds a mind to a creature in the world, so that orders to the body change the creature. The
 * mind counts positions from the feet, while the creature counts from its own origin, so both
 * directions shift by the lower edge of the collision box. Pace and yaw also go into the
 * villager's record. Where he can stand or walk follows from the map, the walking rules and what
 * the creature fears.
 */
#include "mods/folkmind/mind/npc.h"

#include <cmath>

#include "mods/folkmind/folkmind.h"

namespace hearthvale {

// Mind is constructed before body_, so its constructor may only bind the reference and must not
// call the body yet.
Npc::Npc(FolkMind& folkmind, Creature& creature_)
    : Mind(folkmind.skills_of(creature_), folkmind.engine.clock, folkmind.engine.random,
           creature_.change_data<Villager>(), body_),
      creature(creature_),
      body_(folkmind, creature_) {}

Vec Npc::CreatureBody::position() const {
    // With a box whose min.y is -1, a creature at height 10 has its feet at 9, and set_position
    // turns 9 back into 10.
    return creature.position() + Vec(0, creature.properties().collisionbox.min.y, 0);
}

void Npc::CreatureBody::set_position(const Vec& feet) {
    creature.set_position(feet - Vec(0, creature.properties().collisionbox.min.y, 0));
}

void Npc::CreatureBody::set_velocity(const Vec& velocity) {
    creature.velocity = creature.change_data<Villager>().pace = velocity;
}

void Npc::CreatureBody::set_yaw(double yaw) {
    creature.change_data<Villager>().npc_state.movement.yaw = creature.set_yaw(yaw);
}

void Npc::CreatureBody::set_stepheight(double height) {
    if (creature.stepheight == height) return;
    creature.stepheight = height;
    creature.change([&](ObjectProperties& p) { p.stepheight = height; });
}

bool Npc::CreatureBody::can_stand(const Vec& feet) const {
    const Map& map = folkmind.engine.map;
    const WalkRules& rules = folkmind.ways.walk_rules;
    Pos at = node_at(feet);
    // A floor whose top is higher than one step isn't under the villager's feet, but in his way.
    if (const Pos place = rules.place_of(at); rules.feet_at(place).y <= feet.y + STROLLING) at = place;
    const auto is_free = [&](Pos pos) {
        const NodeId node = map.get(pos).id;
        return folkmind.locations.is_walkable(node) && !creature.is_node_dangerous(node);
    };
    if (!is_free(at) || !is_free(at.above())) return false;
    // The first node below that isn't free decides. With a fear_height of 3, the nodes 1 to 3
    // below are tried, with 0 only the one directly below. When none of them stops a fall, he
    // can't stand here.
    for (int drop = 1; drop <= std::max(1, static_cast<int>(creature.fear_height)); ++drop)
        if (const NodeId ground = map.get(at.below(drop)).id; !is_free(at.below(drop)))
            return rules.kind(ground) != WalkKind::barrier && !creature.is_node_dangerous(ground);
    return false;
}

void Npc::CreatureBody::leave_place() { folkmind.resting.leave(creature); }

void Npc::CreatureBody::give_up_place() { folkmind.resting.give_up(creature); }

Walker Npc::CreatureBody::walker() const {
    const Cuboid& box = creature.properties().collisionbox;
    // Rounded up, a box that is 1.7 high gives a height of 2. The two functions keep `this`, so
    // they must not be called after the body is gone.
    Walker walker{.height = static_cast<int>(std::ceil(box.max.y - box.min.y)),
                  .jump_height = static_cast<int>(creature.jump_height),
                  .is_hurt_by = [this](NodeId node) { return creature.is_node_dangerous(node); },
                  .is_locked_out = [this](Pos door) { return folkmind.ways.openables.is_locked(door); }};
    // A fear_height of 0 means that a creature isn't afraid of heights. A villager then keeps the default of Walker.
    if (creature.fear_height > 0) walker.fear_height = static_cast<int>(creature.fear_height);
    return walker;
}

}  // namespace hearthvale
