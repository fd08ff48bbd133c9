#pragma once

#include <optional>

#include "engine/base/random.h"
#include "engine/base/vec.h"
#include "mods/folkmind/mind/mind.h"

// The eight directions of a compass. The first four are also the `param2` of upright nodes that face there.
namespace hearthvale {

enum Direction { north, east, south, west, north_east, north_west, south_east, south_west };

// Returns a step of one node in a direction. For the last four directions, that is one node on each axis.
Vec direction_step(int direction);
inline double direction_yaw(int direction) { return dir_to_yaw(direction_step(direction)); }
// Returns nullopt when the value is none of the eight directions.
std::optional<int> read_direction(const Value& value);
// Returns the direction from one position to another, or nullopt when it is mostly vertical or when both are the same.
std::optional<int> get_direction(const Vec& from, const Vec& to);
// Draws a direction from 0 to `last` in which the body can stand `way` nodes away from `from`. Returns nullopt when it
// finds none, which can happen even if one of them is free.
std::optional<int> random_dir(Random& random, const Body& body, const Vec& from, double way, int last);
// Returns a yaw in which the body can take a step: `ahead`, or else the nearest one up to a right angle away. Returns
// nullopt when all of these are blocked.
std::optional<double> free_yaw(const Body& body, double ahead);

}  // namespace hearthvale
