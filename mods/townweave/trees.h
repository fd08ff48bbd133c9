#pragma once

#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "engine/world/voxel_buffer.h"
#include "mods/default/default.h"

namespace hearthvale {

// Grows full-size trees in the buffer of new land.
class VillageTrees {
public:
    VillageTrees(Registry& content, Default& default_);

    // Puts a tree in the place of its sapling. With `snow`, some kinds of trees look as in winter. Returns false and
    // changes nothing when `sapling` isn't the sapling of a tree.
    bool grow_a_tree(VoxelBuffer& buffer, Pos pos, NodeId sapling, bool snow, Random& random) const;

    void grow_tree(VoxelBuffer& buffer, Pos pos, bool snow, Random& random) const;
    void grow_jungletree(VoxelBuffer& buffer, Pos pos, bool snow, Random& random) const;
    void grow_pinetree(VoxelBuffer& buffer, Pos pos, bool snow, Random& random) const;

    static constexpr int CROWN = 4;  // the farthest that a tree reaches from its trunk, to any side

private:
    // Places one of the trees of which `default` has a plan.
    void place_tree(VoxelBuffer& buffer, Pos pos, const std::string& plan, Random& random) const;
    void trees_add_pine_needles(VoxelBuffer& buffer, Pos pos) const;
    void trees_add_snow(VoxelBuffer& buffer, Pos pos) const;
    bool is_free(NodeId id) const { return id == AIR || id == IGNORE; }
    void grow_trunk(VoxelBuffer& buffer, Pos pos, int height, NodeId trunk, const std::vector<NodeId>& through) const;

    Registry& content_;
    Default& default_;
    NodeId snow_, snowblock_, snowy_dirt_;
    NodeId sapling_, tree_, leaves_;
    NodeId junglesapling_, jungletree_, jungleleaves_;
    NodeId pine_sapling_, pine_tree_, pine_needles_;
    NodeId acacia_sapling_, aspen_sapling_;
};

}  // namespace hearthvale
