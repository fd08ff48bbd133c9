#pragma once

#include "engine/terrain/new_land.h"

namespace hearthvale {

// Sets `climate` and `biome` of the columns of a chunk whose lower corner lies at `x`, `z`.
void choose_biomes(std::vector<Column>& columns, int x, int z, const Biomes& biomes);
// Fills the chunk with stone, soil and water according to the heights and the biomes of its columns.
void lay_ground(NewLand& land, const Biomes& biomes);

// Covers the land with the dust of its biomes, such as snow. It has to be called after everything that stands on the
// ground has been placed.
void lay_dust(NewLand& land, const Registry& content);

}  // namespace hearthvale
