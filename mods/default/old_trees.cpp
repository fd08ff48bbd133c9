// The trees of the older generator "v6". They are made node by node, so that each is different.
#include "engine/base/random.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

// A working copy of the land around a tree. The growing functions read and change only `buffer`,
// and nothing reaches the map until `finish` writes it back. The box has to hold every node that
// the tree may touch.
struct Canvas {
    Canvas(Engine& engine, Pos foot_, Box around, const char* trunk_, const char* leaves_)
        : foot(foot_),
          trunk(engine.content.id(trunk_)),
          leaves(engine.content.id(leaves_)),
          apple(engine.content.id("default:apple")),
          map(engine.map),
          random(engine.random),
          buffer(engine.map, {foot + around.min, foot + around.max}) {}

    // Places that are not loaded count as free too.
    bool free(Pos p) const {
        const NodeId id = buffer.get(p).id;
        return id == AIR || id == IGNORE;
    }
    void add_leaf(Pos p, bool apples) {
        if (free(p)) buffer.set(p, apples && random.one_in(8) ? apple : leaves);
    }
    void add_leaves(Box box, bool apples) {
        for (int z = box.min.z; z <= box.max.z; ++z)
            for (int y = box.min.y; y <= box.max.y; ++y)
                for (int x = box.min.x; x <= box.max.x; ++x) add_leaf({x, y, z}, apples);
    }
    // The trunk goes first, since leaves only fill free places and so grow around it. The foot is
    // replaced whatever it holds.
    void add_trunk_and_leaves(int height, int size, int clusters, bool apples) {
        buffer.set(foot, trunk);
        // An obstacle is skipped, not an end: the trunk goes on above it. With a height of 4 it
        // fills 0 to 3.
        for (int y = 1; y < height; ++y)
            if (const Pos p = foot.above(y); free(p) || buffer.get(p).id == leaves) buffer.set(p, trunk);

        const Pos top = foot.above(height);
        add_leaves({top + Pos{-1, -size, -1}, top + Pos{1, 1, 1}}, apples);
        for (int i = 0; i < clusters; ++i) {
            // A cluster is two nodes wide, so its corner stops one short of the edge: with a size
            // of 2 it lies between -2 and 1, and the leaves reach at most 2, the limit of the box
            // in `grow_tree`.
            const int x = random.between(-size, size - 1), y = random.between(-size, 0),
                      z = random.between(-size, size - 1);
            const Pos corner = top + Pos{x, y, z};
            add_leaves({corner, corner + Pos{1, 1, 1}}, apples);
        }
    }
    void finish() { map.write(buffer); }

    // Must stay declared before `buffer`, whose box is computed from it, because members are
    // initialized in the order of declaration.
    Pos foot;
    NodeId trunk, leaves, apple;
    Map& map;
    Random& random;
    VoxelBuffer buffer;
};

}  // namespace

void Default::grow_tree(Pos pos, bool is_apple_tree) {
    const int height = engine.random.between(4, 5);
    Canvas canvas(engine, pos, {{-2, 0, -2}, {2, height + 1, 2}}, "default:tree", "default:leaves");
    canvas.add_trunk_and_leaves(height, 2, 8, is_apple_tree);
    canvas.finish();
}

// The box begins one node below the foot to make room for the roots.
void Default::grow_jungle_tree(Pos pos) {
    const int height = engine.random.between(8, 12);
    Canvas canvas(engine, pos, {{-3, -1, -3}, {3, height + 1, 3}}, "default:jungletree", "default:jungleleaves");
    canvas.add_trunk_and_leaves(height, 3, 30, false);
    for (int z = -1; z <= 1; ++z)
        for (int x = -1; x <= 1; ++x) {
            if (engine.random.one_in(3)) continue;
            Pos root = pos + Pos{x, -1, z};
            // Where the ground is solid the root lies on it, beside the trunk; otherwise it fills
            // the gap below.
            if (!canvas.free(root)) root = root.above();
            if (canvas.free(root)) canvas.buffer.set(root, canvas.trunk);
        }
    canvas.finish();
}

void Default::grow_pine_tree(Pos pos, bool snow) {
    Random& random = engine.random;
    const int top = random.between(9, 13);
    Canvas canvas(engine, pos, {{-3, 0, -3}, {3, top + 3, 3}}, "default:pine_tree", "default:pine_needles");
    const NodeId snowflakes = engine.content.id("default:snow");

    const auto add_snow = [&](Pos p) {
        if (snow && canvas.free(p)) canvas.buffer.set(p, snowflakes);
    };
    // Needles may replace snow laid by a lower layer, while snow only takes free places, so the
    // order of the calls leaves no snow inside the crown.
    const auto add_needles = [&](Pos p) {
        if (canvas.free(p) || canvas.buffer.get(p).id == snowflakes) canvas.buffer.set(p, canvas.leaves);
    };
    const auto add_layer = [&](int y, int width) {
        for (int z = -width; z <= width; ++z)
            for (int x = -width; x <= width; ++x) {
                // Narrow layers are denser: a place is filled with a chance of 0.8 at width 3 and
                // 0.9 at width 1.
                if (random.fraction() >= 0.95 - 0.05 * width) continue;
                add_needles(pos + Pos{x, y, z});
                add_snow(pos + Pos{x, y + 1, z});
            }
    };

    // Widths 3, 2 and 1 lie at `top - 1`, `top` and `top + 1`.
    for (int width = 3; width >= 1; --width) add_layer(top + 2 - width, width);
    add_needles(pos.above(top + 1));
    add_needles(pos.above(top + 2));
    add_snow(pos.above(top + 3));

    // The lower crown is 20 flat patches, 5 or 6 nodes below `top`. Its highest level decides
    // where the two closing layers go.
    int highest = 0;
    for (int i = 0; i < 20; ++i) {
        const int x = random.between(-3, 2), y = top + random.between(-6, -5), z = random.between(-3, 2);
        highest = std::max(highest, y);
        for (const Pos p : {Pos{x, y, z}, {x + 1, y, z}, {x, y, z + 1}, {x + 1, y, z + 1}}) {
            add_needles(pos + p);
            add_snow(pos + p.above());
        }
    }
    add_layer(highest + 1, 2);
    add_layer(highest + 2, 1);

    // The trunk comes last and cuts through needles and snow, but leaves other obstacles standing.
    canvas.buffer.set(pos, canvas.trunk);
    for (int y = 1; y <= top; ++y) {
        const Pos p = pos.above(y);
        const NodeId id = canvas.buffer.get(p).id;
        if (canvas.free(p) || id == canvas.leaves || id == snowflakes) canvas.buffer.set(p, canvas.trunk);
    }
    canvas.finish();
}

}  // namespace hearthvale
