/*
 * Binds a mind to the creature that stores its data, and converts between the creature's position
 * and its feet, the bottom of the collision box.
 */
#include "mods/folkmind/npc.h"

#include "mods/mobs/mobs.h"

namespace hearthvale {

// `body_` is constructed after Mind, whose constructor therefore mustn't call it.
Npc::Npc(const Skills& skills_, Creature& creature_)
    : Mind(skills_, creature_.mobs.engine.clock, creature_.mobs.engine.random, creature_.change_data<Villager>(),
           body_),
      creature(creature_),
      body_(creature_) {}

Vec Npc::CreatureBody::position() const {
    return creature.position() + Vec(0, creature.properties().collisionbox.min.y, 0);
}

void Npc::CreatureBody::set_position(const Vec& feet) {
    creature.set_position(feet - Vec(0, creature.properties().collisionbox.min.y, 0));
}

}  // namespace hearthvale
