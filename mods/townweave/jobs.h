#pragma once

#include "engine/base/random.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/village.h"

namespace hearthvale {

// Distributes the work in a village. Each building that offers a job gets a worker, who gets a home as long as there
// are free houses. Every other house gets work of its own. Fields and sheds are assigned to houses. Plots that already
// have a worker keep him.
void assign_jobs_to_houses(Village& village, const Buildings& buildings, Random& random);

}  // namespace hearthvale
