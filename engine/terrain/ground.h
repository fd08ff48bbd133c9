#pragma once

#include "engine/terrain/new_land.h"

namespace hearthvale {

// Stone, soil and water, as the columns' heights and the biomes ask for.
void lay_ground(NewLand& land, const Biomes& biomes);

// What lies on top of all, such as snow: after everything else that stands on the ground.
void lay_dust(NewLand& land, const Registry& content);

}  // namespace hearthvale
