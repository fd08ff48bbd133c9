#pragma once

#include "engine/base/vec.h"

namespace hearthvale {

// The facing of a node in its `param2` is 4 * axis + turn. The axis is the direction of the node's top: 0 is +y, 1 +z,
// 2 -z, 3 +x, 4 -x, 5 -y. Nodes whose top points up have the facings 0 to 3, which say where their back points: 0 is
// +z, 1 +x, 2 -z, 3 -x.

// Returns where the back of a node points if its top points up. For all other facings, only their turn counts.
constexpr Pos facing_to_dir(int param2) {
    constexpr Pos dirs[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}};
    return dirs[param2 & 3];
}

// Returns where a part of a node lies once the node has been turned to a facing. `v` is where it lies at facing 0. The
// node is first turned about the y axis, and then tipped over until its top points along the facing's axis.
constexpr Vec turned(Vec v, int facing) {
    for (int turn = facing & 3; turn > 0; --turn) v = {v.z, v.y, -v.x};
    switch (facing >> 2) {
        case 1: return {v.x, -v.z, v.y};
        case 2: return {v.x, v.z, -v.y};
        case 3: return {v.y, -v.x, v.z};
        case 4: return {-v.y, v.x, v.z};
        case 5: return {-v.x, -v.y, v.z};
        default: return v;
    }
}
constexpr Cuboid turned(const Cuboid& box, int facing) {
    const Vec a = turned(box.min, facing), b = turned(box.max, facing);
    return {{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)},
            {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}};
}

// Returns the facing, 0 to 3, that is nearest to a direction. A tie between x and z goes to z.
constexpr int dir_to_facing(const Vec& d) {
    const double ax = d.x < 0 ? -d.x : d.x;
    const double az = d.z < 0 ? -d.z : d.z;
    if (ax > az) return d.x < 0 ? 3 : 1;
    return d.z < 0 ? 2 : 0;
}

// The `param2` of a wallmounted node is the direction of its support: 0 is above, 1 below, 2 +x, 3 -x, 4 +z, 5 -z.
constexpr Pos wall_to_dir(int param2) {
    constexpr Pos dirs[] = {{0, 1, 0}, {0, -1, 0}, {1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
    const int wall = param2 & 7;
    return dirs[wall < 6 ? wall : 1];
}

constexpr int dir_to_wall(const Vec& d) {
    const double ax = d.x < 0 ? -d.x : d.x;
    const double ay = d.y < 0 ? -d.y : d.y;
    const double az = d.z < 0 ? -d.z : d.z;
    if (ay >= ax && ay >= az) return d.y < 0 ? 1 : 0;
    if (ax >= az) return d.x < 0 ? 3 : 2;
    return d.z < 0 ? 5 : 4;
}

}  // namespace hearthvale
