#pragma once

#include <string>
#include <vector>

namespace hearthvale {

// The first names of villagers.
const std::vector<std::string>& names_male();
const std::vector<std::string>& names_female();

}  // namespace hearthvale
