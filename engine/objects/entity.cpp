/*
 * Runs the death callback before the removal, so that the callback still finds the entity in
 * place.
 */
#include "engine/objects/entity.h"

namespace hearthvale {

void Entity::died(Actor killer, const std::string&) {
    on_death(killer);
    remove();
}

}  // namespace hearthvale
