#pragma once

#include <optional>

#include "engine/base/random.h"
#include "engine/base/vec.h"
#include "mods/folkmind/mind/mind.h"

// The eight ways on a compass. The first four are the upright facings of nodes as well.
namespace hearthvale {

enum Direction { north, east, south, west, north_east, north_west, south_east, south_west };

// One node that way, on both axes where it lies between two.
Vec direction_step(int direction);
inline double direction_yaw(int direction) { return dir_to_yaw(direction_step(direction)); }
// Nothing when the value is none of the eight.
std::optional<int> read_direction(const Value& value);
// Nothing where it leads mostly up or down, or nowhere.
std::optional<int> get_direction(const Vec& from, const Vec& to);
// One of those up to `last` in which he can go so far; nothing when there is none.
std::optional<int> random_dir(Random& random, const Body& body, const Vec& from, double way, int last);
// Straight ahead, or past what stands there; nothing when he could only go back.
std::optional<double> free_yaw(const Body& body, double ahead);

}  // namespace hearthvale
