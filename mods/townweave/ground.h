#pragma once

#include <map>
#include <optional>

#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "engine/world/voxel_buffer.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {

// Lowers and raises land, so that villages stand on level ground and the land around passes into it.
class VillageGround {
public:
    VillageGround(Registry& content, BuildPlan& buildplan);

    // Whether a village may stand on a node: soil, sand and stone as they are found, but nothing that grows.
    bool check_if_ground(NodeId id) const;

    // What a column is to become.
    struct Column {
        int x = 0, z = 0;
        int old_height = 0;
        int height = 0;                                 // of its top node
        bool level = true;                              // bare, to be built on; otherwise what grows there comes along
        bool snow = false;                              // in any case; where snow lies, it stays
        NodeId surface = IGNORE, underground = IGNORE;  // in place of what is found
    };
    // Does it as far as the column lies in the buffer's chunk. Answers the sapling of the tree that stood there and has
    // to be grown again above the new ground.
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
