#pragma once

#include "engine/base/random.h"
#include "engine/terrain/new_land.h"

namespace hearthvale {

// Here and there some old rooms under the ground, joined by passages.
void build_dungeon(NewLand& land, const Biomes& biomes, Random random);

}  // namespace hearthvale
