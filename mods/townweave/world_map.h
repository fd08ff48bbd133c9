#pragma once

#include <string>

namespace hearthvale {

class Player;
class Registry;
class TownWeave;

constexpr int MAP_RANGE = 1000;  // nodes

// Returns a page with a map of the land and the villages around a player, MAP_RANGE nodes to each side.
std::string map_of_world(const TownWeave& townweave, const Registry& content, const Player& player);

}  // namespace hearthvale
