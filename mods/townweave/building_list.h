#pragma once

#include <vector>

#include "mods/buildplan/building_record.h"

namespace hearthvale {

// Returns the game's own buildings. New worlds number them in this order. `tools/make_buildings` reads the list too,
// and refuses a drawing in `schems` that doesn't fit its entry.
std::vector<BuildingEntry> village_buildings();

}  // namespace hearthvale
