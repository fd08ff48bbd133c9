#pragma once

#include <string>

#include "engine/base/random.h"

namespace hearthvale {

// Returns an invented name, such as "Shipcotnaston".
std::string generate_village_name(Random& random);

}  // namespace hearthvale
