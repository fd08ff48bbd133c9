// Leaves decay when they have lost their trunk.
#include "engine/base/errors.h"
#include "engine/base/feed.h"
#include "engine/play/building.h"
#include "engine/terrain/terrain.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr int PLACED = 1;  // the `param2` of leaves that a player has placed

// The decay of one kind of tree. `trunk_gone` only starts timers on the leaves nearby; `time_up`
// decides later, leaf by leaf, whether a trunk is still in reach.
struct Decay {
    Engine& engine;
    NodeSet trunks;
    NodeSet leaves;
    int radius;
    double gravity;

    // Gives each leaf its own delay of 2 to 12 s, in tenths, so that the crown thins out bit by
    // bit. A timer that is already running is left alone; otherwise each further trunk felled
    // would put the decay off.
    void trunk_gone(Pos trunk) const {
        Map& map = engine.map;
        for (const Pos pos : map.find_in(Box::around(trunk, radius), leaves))
            if (map.get(pos).param2 != PLACED && !map.timer_left(pos))
                map.start_timer(pos, engine.random.between(20, 120) / 10.0);
    }

    void time_up(Pos pos) const {
        Map& map = engine.map;
        // Another trunk holds the leaf. Its timer ends here, and only the loss of a further trunk
        // starts it again.
        if (map.find_near(pos, radius, trunks)) return;
        // Read before the node is removed, since the drops and the particle texture below depend
        // on it.
        const Node node = map.get(pos);
        const auto offset = [&] { return engine.random.between(-0.5, 0.5); };
        for (const ItemStack& item : engine.building.drops(node)) {
            // Saplings and the like always fall. Whatever is itself in the list of leaves falls
            // only if it has the group `leafdecay_drop`; else it just vanishes.
            const bool is_leaf = std::ranges::find(leaves.names(), item.name) != leaves.names().end();
            if (is_leaf && engine.content.group(item.name, "leafdecay_drop") == 0) continue;
            const double x = offset(), y = offset(), z = offset();
            engine.objects.drop(Vec(pos) + Vec{x, y, z}, item);
        }
        map.remove(pos);
        // Has to follow the removal, so that the neighbours are checked against the gap.
        engine.falling.check_around(pos);

        Particles falling{.texture = engine.content.node(node.id).tiles[0].name, .amount = 8, .seconds = 0.001};
        falling.position = {Vec(pos) - Vec{0.5, 0.5, 0.5}, Vec(pos) + Vec{0.5, 0.5, 0.5}};
        falling.velocity = {{-0.5, -1, -0.5}, {0.5, 0, 0.5}};
        falling.acceleration = {{0, -gravity, 0}, {0, -gravity, 0}};
        falling.size_min = falling.size_max = 0;
        engine.feed.show(std::move(falling));
    }
};

}  // namespace

void Default::register_leafdecay(const LeafDecay& kind) {
    if (kind.trunks.empty() || kind.leaves.empty() || kind.radius <= 0)
        throw LoadError("Decaying leaves need their names, their trunks and a radius");
    // One object serves all handlers of this kind. Each handler holds a share in it, which keeps
    // it alive after this function returns.
    const auto decay = std::make_shared<const Decay>(engine, kind.trunks, kind.leaves, kind.radius, movement_gravity);
    // Sets the trunk's `after_destruct` and replaces one that was there. A trunk can therefore
    // belong to one kind only, and likewise a leaf with its `on_timer`.
    for (const std::string& trunk : kind.trunks)
        engine.content.override_item(
            trunk, [&](ItemDef& def) { def.after_destruct = [decay](Pos pos, Node) { decay->trunk_gone(pos); }; });
    for (const std::string& leaf : kind.leaves)
        engine.content.override_item(leaf, [&](ItemDef& def) {
            def.on_timer = [decay](Pos pos, double) {
                // Doesn't repeat the timer.
                decay->time_up(pos);
                return false;
            };
        });
}

void register_decaying_leaves(Default& default_) {
    default_.after_place_leaves = {
        [&map = default_.engine.map](Pos pos, Actor placer, const ItemStack&, const Pointed&) {
            // Marks what a player has built with, so that `trunk_gone` passes over it. Leaves
            // placed by anything else still decay.
            if (placer.is_player()) map.swap(pos, Node(map.get(pos).id, PLACED));
        }};

    // The radius must reach from the trunk to the outermost leaves: those beyond it never get a
    // timer and would hang in the air.
    const bool old_land = default_.engine.terrain.generator() == "v6";
    default_.register_leafdecay({{"default:tree"}, {"default:apple", "default:leaves"}, old_land ? 2 : 3});
    default_.register_leafdecay({{"default:jungletree"}, {"default:jungleleaves"}, old_land ? 3 : 2});
    default_.register_leafdecay({{"default:pine_tree"}, {"default:pine_needles"}, 3});
    default_.register_leafdecay({{"default:acacia_tree"}, {"default:acacia_leaves"}, 2});
    default_.register_leafdecay({{"default:aspen_tree"}, {"default:aspen_leaves"}, 3});
    default_.register_leafdecay({{"default:bush_stem"}, {"default:bush_leaves"}, 1});
    default_.register_leafdecay({{"default:acacia_bush_stem"}, {"default:acacia_bush_leaves"}, 1});
    default_.register_leafdecay({{"default:pine_bush_stem"}, {"default:pine_bush_needles"}, 1});
}

}  // namespace hearthvale
