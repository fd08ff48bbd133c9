#pragma once

#include <string>

#include "engine/base/random.h"

namespace hearthvale {

// An invented name that can be spoken, such as "Shipcotnaston".
std::string generate_village_name(Random& random);

}  // namespace hearthvale
