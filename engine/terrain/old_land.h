#pragma once

#include <vector>

#include "engine/terrain/records.h"

namespace hearthvale {

// Where no biomes are registered, adds some to the records, with their trees. They are made of the nodes
// behind the aliases that begin with "mapgen_".
void add_old_land(LandRecords& records);

}  // namespace hearthvale
