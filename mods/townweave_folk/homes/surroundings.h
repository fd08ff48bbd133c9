#pragma once

#include "mods/folkmind/places/locations.h"

// How chat commands and the spawn egg search the land around a position for nodes that villagers use.
namespace hearthvale {

class FolkMind;

// Reads the radius and the height of a search, as a player has typed them, and returns how far it goes from its middle
// to each side, up and down. Both are limited to 100 nodes. Returns nullopt when one of them isn't a number.
std::optional<Vec> read_reach(const std::string& radius, const std::string& height);

// Returns all nodes between two corners that villagers can use, and the workplaces near them. Land that is missing is
// generated first.
NodeData usable_nodes(const FolkMind& folkmind, const Vec& from, const Vec& to);

}  // namespace hearthvale
