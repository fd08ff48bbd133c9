#pragma once

#include <vector>

#include "mods/buildplan/building_record.h"

namespace hearthvale {

// Returns the buildings of these villages. `tools/make_buildings` reads this list too, and refuses a drawing in
// `schems` that doesn't fit its entry.
std::vector<BuildingEntry> modern_buildings();

}  // namespace hearthvale
