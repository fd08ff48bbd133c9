#pragma once

#include "engine/terrain/terrain.h"

namespace hearthvale {

// Registers land about as rich as that of the finished game, with the nodes that it is made of: some 40
// biomes, 30 ores and 50 kinds of plants.
void register_land(Terrain& terrain, Registry& content);

}  // namespace hearthvale
