#pragma once

#include "mods/folkmind/places/locations.h"

// The land around a place, in which players and their commands look for what villagers use.
namespace hearthvale {

class FolkMind;

// So many nodes to each side, up and down, as a player has typed them, but no more than 100; nothing when one of them
// is no number.
std::optional<Vec> read_reach(const std::string& radius, const std::string& height);

// All nodes between two corners that villagers can use. The land is made for it where it is missing.
NodeData usable_nodes(const FolkMind& folkmind, const Vec& from, const Vec& to);

}  // namespace hearthvale
