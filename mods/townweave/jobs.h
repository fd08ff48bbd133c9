#pragma once

#include "engine/base/random.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/village.h"

namespace hearthvale {

// Gives each workplace of a village a worker and, as long as there are any, a home for him; each other house work of
// its own; and fields and sheds to houses. Plots that have a worker keep him.
void assign_jobs_to_houses(Village& village, const Buildings& buildings, Random& random);

}  // namespace hearthvale
