#pragma once

#include <map>
#include <optional>

#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "engine/world/voxel_buffer.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {

// Lowers and raises land, so that villages stand on level ground which passes gradually into the land around.
class VillageGround {
public:
    VillageGround(Registry& content, BuildPlan& buildplan);

    // Whether a node is natural ground, on which a village may stand: soil, sand and stone, but nothing that grows.
    bool check_if_ground(NodeId id) const;

    // How a column of land is to be changed.
    struct Column {
        int x = 0, z = 0;
        int old_height = 0;
        int height = 0;     // of its new top node
        bool level = true;  // true: cleared for building; false: the plant or tree on it moves with the ground
        bool snow = false;  // covered with snow, also where none was found
        NodeId surface = IGNORE, underground = IGNORE;  // replace the nodes found there; only when both are set
    };
    // Changes the part of a column that lies in `chunk`. When a tree stood there that has to be grown again on the new
    // ground, returns its sapling.
    std::optional<NodeId> lower_or_raise_terrain_at_point(VoxelBuffer& buffer, const Box& chunk, const Column& column,
                                                          Random& random) const;

private:
    struct Layers {
        NodeId surface, second, deep;
    };
    Layers layers(const Column& column, NodeId found, bool snow) const;
    NodeId soil_over(NodeId stone) const;

    const Registry& content_;
    BuildPlan& buildplan_;
    std::map<NodeId, NodeId> trunk_to_sapling_;
};

}  // namespace hearthvale
