/*
 * Turns typed sizes into a reach and scans the box between two corners for usable nodes.
 */
#include "mods/townweave_folk/homes/surroundings.h"

#include <algorithm>

#include "engine/terrain/terrain.h"
#include "mods/folkmind/folkmind.h"

namespace hearthvale {

std::optional<Vec> read_reach(const std::string& radius, const std::string& height) {
    constexpr double FARTHEST = 100;
    const auto wide = parse_number(radius), high = parse_number(height);
    if (!wide || !high) return {};
    // A radius of 250 becomes 100 and one of -5 becomes 0, so the reach can't be negative.
    const double side = std::clamp(*wide, 0.0, FARTHEST);
    return Vec{side, std::clamp(*high, 0.0, FARTHEST), side};
}

NodeData usable_nodes(const FolkMind& folkmind, const Vec& from, const Vec& to) {
    const Box area{node_at(from), node_at(to)};
    // This must precede the scan, which would otherwise miss land that doesn't exist yet.
    folkmind.engine.terrain.emerge(area.grown(Locations::NEAR_WORK));
    return folkmind.locations.scan_area_for_usable_nodes(area.min, area.max).value_or(NodeData{});
}

}  // namespace hearthvale
