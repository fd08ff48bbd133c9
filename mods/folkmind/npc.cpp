#include "mods/folkmind/npc.h"

#include <cmath>

#include "mods/mobs/mobs.h"

namespace hearthvale {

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

bool Npc::CreatureBody::can_stand(const Vec& feet) const {
    const Map& map = creature.mobs.engine.map;
    const Registry& content = creature.mobs.engine.content;
    const Pos at = node_at(feet + Vec(0, 0.01, 0));
    for (const Pos here : {at, at.above()}) {
        const Node node = map.get(here);
        if (content.traits(node.id).walkable || creature.is_node_dangerous(node.id)) return false;
    }
    return !creature.is_node_dangerous(map.get(at.below()).id);
}

Walker Npc::CreatureBody::walker() const {
    const Cuboid& box = creature.properties().collisionbox;
    Walker walker{.height = static_cast<int>(std::ceil(box.max.y - box.min.y)),
                  .jump_height = static_cast<int>(creature.jump_height),
                  .is_hurt_by = [this](NodeId node) { return creature.is_node_dangerous(node); }};
    // Of a creature, 0 means that it takes no heed.
    if (creature.fear_height > 0) walker.fear_height = static_cast<int>(creature.fear_height);
    return walker;
}

}  // namespace hearthvale
