#pragma once

#include <vector>

#include "mods/buildplan/building_record.h"

namespace hearthvale {

// The build reads this list as well, as it does `village_buildings`.
std::vector<BuildingEntry> modern_buildings();

}  // namespace hearthvale
