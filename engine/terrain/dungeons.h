#pragma once

#include "engine/base/random.h"
#include "engine/terrain/new_land.h"

namespace hearthvale {

// Builds a dungeon under the ground of some of the chunks: rooms that are joined by passages.
void build_dungeon(NewLand& land, const Biomes& biomes, Random random);

}  // namespace hearthvale
