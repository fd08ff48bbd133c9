#pragma once

#include "engine/terrain/new_land.h"

namespace hearthvale {

// The biomes of a chunk's columns, from its lower corner on.
void choose_biomes(std::vector<Column>& columns, int x, int z, const Biomes& biomes);
// Stone, soil and water, as the columns' heights and the biomes ask for.
void lay_ground(NewLand& land, const Biomes& biomes);

// What lies on top of all, such as snow: after everything else that stands on the ground.
void lay_dust(NewLand& land, const Registry& content);

}  // namespace hearthvale
