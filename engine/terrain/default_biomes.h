#pragma once

#include <vector>

#include "engine/terrain/land_records.h"

namespace hearthvale {

// Adds some biomes and their plants to the records if no biomes are registered. These biomes are made of the nodes
// behind the aliases that begin with "mapgen_".
void add_default_biomes(LandRecords& records);

}  // namespace hearthvale
