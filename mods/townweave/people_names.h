#pragma once

#include <string>
#include <vector>

namespace hearthvale {

// What villagers are called.
const std::vector<std::string>& names_male();
const std::vector<std::string>& names_female();

}  // namespace hearthvale
