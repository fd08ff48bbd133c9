#pragma once

#include <string>

namespace hearthvale {

class Player;
class Registry;
class TownWeave;

// A page with the land around a player and all villages in it, so many nodes to each side.
constexpr int MAP_RANGE = 1000;
std::string map_of_world(const TownWeave& townweave, const Registry& content, const Player& player);

}  // namespace hearthvale
