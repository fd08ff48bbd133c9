#pragma once

#include <vector>

#include "mods/buildplan/building_record.h"

namespace hearthvale {

// The buildings that the game brings, in the order in which worlds number them. The build reads the list too, and
// refuses a drawing in `schems` that isn't what its row says.
std::vector<BuildingEntry> village_buildings();

}  // namespace hearthvale
