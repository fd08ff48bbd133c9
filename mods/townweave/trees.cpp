/*
 * Turns saplings in a voxel buffer into grown trees. The id of the sapling picks either one of
 * three shapes that are built node by node with random numbers, or a plan that `default` holds.
 * The built shapes lay their leaves first and then drive the trunk through them. Node ids are
 * looked up once, on construction.
 */
#include "mods/townweave/trees.h"

#include <algorithm>

#include "engine/terrain/schematic.h"

namespace hearthvale {

VillageTrees::VillageTrees(Registry& content, Default& default_)
    : content_(content),
      default_(default_),
      snow_(content.id("default:snow")),
      snowblock_(content.id("default:snowblock")),
      snowy_dirt_(content.id("default:dirt_with_snow")),
      sapling_(content.id("default:sapling")),
      tree_(content.id("default:tree")),
      leaves_(content.id("default:leaves")),
      junglesapling_(content.id("default:junglesapling")),
      jungletree_(content.id("default:jungletree")),
      jungleleaves_(content.id("default:jungleleaves")),
      pine_sapling_(content.id("default:pine_sapling")),
      pine_tree_(content.id("default:pine_tree")),
      pine_needles_(content.id("default:pine_needles")),
      acacia_sapling_(content.id("default:acacia_sapling")),
      aspen_sapling_(content.id("default:aspen_sapling")) {}

bool VillageTrees::grow_a_tree(VoxelBuffer& buffer, Pos pos, NodeId sapling, bool snow, Random& random) const {
    if (sapling == sapling_)
        grow_tree(buffer, pos, snow, random);
    else if (sapling == junglesapling_)
        grow_jungletree(buffer, pos, snow, random);
    else if (sapling == pine_sapling_)
        grow_pinetree(buffer, pos, snow, random);
    else if (sapling == acacia_sapling_)
        place_tree(buffer, pos, "acacia_tree_from_sapling", random);
    else if (sapling == aspen_sapling_)
        place_tree(buffer, pos, "aspen_tree_from_sapling", random);
    else
        return false;
    return true;
}

void VillageTrees::place_tree(VoxelBuffer& buffer, Pos pos, const std::string& plan, Random& random) const {
    // A plan of 5 by 5 nodes gets its corner at `pos` - (2, 1, 2), so its middle column falls on
    // the sapling and its lowest layer one node below.
    const auto tree = default_.schematic(plan);
    buffer.set(pos, AIR);  // removes the sapling
    // Without `force`, the tree leaves the walls of a house beside it whole.
    place_schematic(buffer, content_, random, pos - Pos{tree->size.x / 2, 1, tree->size.z / 2}, *tree,
                    {.rotation = Rotation::random, .force = false});
}

// Nodes of other kinds stay, and the trunk goes on above them, so a beam across the column leaves
// a gap instead of ending the tree.
void VillageTrees::grow_trunk(VoxelBuffer& buffer, Pos pos, int height, NodeId trunk,
                              const std::vector<NodeId>& through) const {
    for (int y = 0; y < height; ++y) {
        const NodeId there = buffer.get(pos.above(y)).id;
        if (there == AIR || there == snow_ || std::find(through.begin(), through.end(), there) != through.end())
            buffer.set(pos.above(y), trunk);
    }
}

void VillageTrees::grow_tree(VoxelBuffer& buffer, Pos pos, bool snow, Random& random) const {
    const int height = random.between(4, 5);
    // `pos` counts as the first node of the trunk: with a height of 4, the top is at `pos` + 3 and
    // the crown fills the layers from `pos` + 2 to `pos` + 5.
    const Pos top = pos.above(height - 1);
    Box{top + Pos{-2, -1, -2}, top + Pos{2, 2, 2}}.for_each([&](Pos p) {
        if (random.between(1, 30) >= 23) return;
        if (const NodeId there = buffer.get(p).id; is_free(there) || there == snow_) buffer.set(p, leaves_);
        if (snow && random.one_in(3)) trees_add_snow(buffer, p.above());
    });
    // The sapling still stands at `pos`; unless the list names it, the lowest node of the trunk
    // would be missing.
    grow_trunk(buffer, pos, height, tree_, {leaves_, sapling_});
}

void VillageTrees::grow_jungletree(VoxelBuffer& buffer, Pos pos, bool snow, Random& random) const {
    // In snow, a jungle tree has ordinary leaves.
    snow = snow || buffer.get(pos).id == snow_ || buffer.get(pos.above()).id == snow_;
    const NodeId leaves = snow ? leaves_ : jungleleaves_;
    const int height = random.between(8, 12);
    const Pos top = pos.above(height - 1);
    Box{top + Pos{-3, -2, -3}, top + Pos{3, 2, 3}}.for_each([&](Pos p) {
        if (random.between(1, 30) < 23 && is_free(buffer.get(p).id)) buffer.set(p, leaves);
    });
    grow_trunk(buffer, pos, height, jungletree_, {leaves, junglesapling_});
    for (int x = -1; x <= 1; ++x)
        for (int z = -1; z <= 1; ++z) {
            if (random.one_in(3)) continue;
            // Roots start one node below the sapling and move up when that node is taken. In the
            // middle column over solid ground, this leads to the trunk itself, which isn't air, so
            // nothing is set.
            Pos root = pos + Pos{x, -1, z};
            if (buffer.get(root).id != AIR) root = root.above();
            if (buffer.get(root).id == AIR) buffer.set(root, jungletree_);
        }
}

void VillageTrees::grow_pinetree(VoxelBuffer& buffer, Pos pos, bool snow, Random& random) const {
    const Pos top = pos.above(random.between(9, 13));
    Box::around(pos, 1).for_each([&](Pos p) {
        const NodeId id = buffer.get(p).id;
        snow = snow || id == snow_ || id == snowblock_ || id == snowy_dirt_;
    });
    const auto add_needles = [&](Pos p) {
        trees_add_pine_needles(buffer, p);
        if (snow) trees_add_snow(buffer, p.above());
    };
    const auto add_layer = [&](Pos middle, int spread) {
        for (int z = -spread; z <= spread; ++z)
            for (int x = -spread; x <= spread; ++x)
                if (random.fraction() < 0.95 - 0.05 * spread) add_needles(middle + Pos{x, 0, z});
    };

    // The widest layer lies one below the top, spread 2 at the top and spread 1 one above it.
    for (int spread = 3; spread >= 1; --spread) add_layer(top.above(2 - spread), spread);
    // A layer can miss its middle, so the tip over the trunk is set without chance.
    trees_add_pine_needles(buffer, top.above());
    add_needles(top.above(2));
    int highest = 0;
    for (int i = 0; i < 20; ++i) {
        // The clusters are two nodes wide, so corners from -3 to 2 give needles from -3 to 3,
        // within `CROWN`.
        const int x = random.between(-3, 2), y = random.between(-6, -5), z = random.between(-3, 2);
        const Pos corner = top + Pos{x, y, z};
        highest = std::max(highest, corner.y);
        for (const Pos p : {Pos{0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {1, 0, 1}}) add_needles(corner + p);
    }
    add_layer({pos.x, highest + 1, pos.z}, 2);
    add_layer({pos.x, highest + 2, pos.z}, 1);
    // Unlike `grow_trunk`, this replaces whatever stands in the column, needles and sapling
    // included. Both ends count, so a top 9 above `pos` gives 10 nodes.
    for (Pos p = pos; p.y <= top.y; ++p.y) buffer.set(p, pine_tree_);
}

// `add_needles` puts snow over needles, and a later layer may want that node, so needles may
// replace snow.
void VillageTrees::trees_add_pine_needles(VoxelBuffer& buffer, Pos pos) const {
    if (const NodeId there = buffer.get(pos).id; is_free(there) || there == snow_) buffer.set(pos, pine_needles_);
}

void VillageTrees::trees_add_snow(VoxelBuffer& buffer, Pos pos) const {
    if (is_free(buffer.get(pos).id)) buffer.set(pos, snow_);
}

}  // namespace hearthvale
