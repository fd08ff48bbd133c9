// How saplings are planted and what they grow into.
#include "engine/base/log.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/terrain/schematic.h"
#include "engine/terrain/terrain.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// How a kind of sapling grows. `old_land` means that the world's generator is "v6", which has its own tree shapes.
using Grow = void(Default&, Pos, bool old_land);

void apple_tree(Default& d, Pos pos, bool old_land) {
    if (old_land) return d.grow_tree(pos, d.engine.random.one_in(4));
    d.grow_new_apple_tree(pos);
}

void jungle_tree(Default& d, Pos pos, bool old_land) {
    if (old_land) return d.grow_jungle_tree(pos);
    d.grow_new_jungle_tree(pos);
}

void pine_tree(Default& d, Pos pos, bool old_land) {
    // One snowy node next to the sapling is enough. This is looked up before anything grows, while
    // the surroundings are still unchanged.
    const bool snow = d.engine.map.find_near(pos, 1, {"group:snowy"}).has_value();
    if (old_land) return d.grow_pine_tree(pos, snow);
    if (snow) return d.grow_new_snowy_pine_tree(pos);
    d.grow_new_pine_tree(pos);
}

// Makes a plain function out of a member of `Default`, so that it fits the `Grow*` of the table.
// The last parameter is dropped because these plants have one shape for all generators.
template <auto grow>
void same(Default& d, Pos pos, bool) {
    (d.*grow)(pos);
}

struct Growth {
    const char* sapling;
    const char* event;
    Grow* grow;
};

// `grow_sapling` finds a row by the exact name of the node. A sapling without a row here never
// grows through it.
constexpr Growth GROWTH[] = {
    {"default:sapling", "A sapling grows into a tree", apple_tree},
    {"default:junglesapling", "A jungle sapling grows into a tree", jungle_tree},
    {"default:pine_sapling", "A pine sapling grows into a tree", pine_tree},
    {"default:acacia_sapling", "An acacia sapling grows into a tree", same<&Default::grow_new_acacia_tree>},
    {"default:aspen_sapling", "An aspen sapling grows into a tree", same<&Default::grow_new_aspen_tree>},
    {"default:bush_sapling", "A bush sapling grows into a bush", same<&Default::grow_bush>},
    {"default:blueberry_bush_sapling", "A blueberry bush sapling grows into a bush",
     same<&Default::grow_blueberry_bush>},
    {"default:acacia_bush_sapling", "An acacia bush sapling grows into a bush", same<&Default::grow_acacia_bush>},
    {"default:pine_bush_sapling", "A pine bush sapling grows into a bush", same<&Default::grow_pine_bush>},
    {"default:emergent_jungle_sapling", "An emergent jungle sapling grows into a tree",
     same<&Default::grow_new_emergent_jungle_tree>},
};

// Replaces a sapling with a plan. `corner` is the plan's lowest corner, relative to the sapling. The sapling is removed
// first, because the plan only fills free nodes.
void grow(Default& default_, Pos sapling, const char* plan, Pos corner, Rotation rotation = Rotation::none) {
    Engine& engine = default_.engine;
    engine.map.remove(sapling);
    // With a sapling at (10, 9, 10) and a corner of (-3, -1, -3), the plan begins at (7, 8, 7),
    // one layer below the sapling.
    place_schematic(engine.map, engine.content, engine.random, sapling + corner, *default_.schematic(plan),
                    {.rotation = rotation, .force = false});
}

void grow_sapling(Default& default_, Pos pos) {
    Engine& engine = default_.engine;
    // A sapling in the dark or on poor ground isn't lost. It tries again after 300.
    if (!default_.can_grow(pos)) return engine.map.start_timer(pos, 300);
    for (const Growth& growth : GROWTH) {
        if (engine.map.name(pos) != growth.sapling) continue;
        engine.log.action(fmt::format("{} at {}", growth.event, position_text(pos)));
        // Returning here matters, since growing replaces the sapling and the name at `pos` is then
        // another one.
        return growth.grow(default_, pos, engine.terrain.generator() == "v6");
    }
}

// Plants a sapling only if the grown plant will have room outside of other players' protected
// areas. `room` is relative to the place of the sapling, and `sapling` may differ from the item in
// the hand.
ItemStack place_sapling(Engine& engine, ItemStack stack, Actor placer, const Pointed& pointed,
                        const std::string& sapling, Box room, int interval) {
    if (engine.building.right_click(stack, placer, pointed)) return stack;
    const auto pos = engine.building.target(pointed);
    const std::string player = placer.name();
    if (!pos || engine.rules.refuses(*pos, player)) return stack;
    // Growth happens later and without a player whose rights could be checked, so the whole space
    // is checked now. For a large cactus at (10, 9, 10), the box runs from (8, 8, 8) to (12, 14,
    // 12).
    if (engine.rules.protected_in({*pos + room.min, *pos + room.max}, player, interval)) {
        engine.rules.report_violation(*pos, player);
        engine.chat.send(player, translate("@1 will intersect protection on growth.",
                                           {engine.content.item(stack.name).description}));
        return stack;
    }
    // The stack takes the sapling's name just for the placing, so that this node is what gets
    // placed. What is left then gets its old name back, and an empty stack needs none.
    const std::string held = std::exchange(stack.name, sapling);
    stack = engine.building.place_node(std::move(stack), placer, pointed).stack;
    if (!stack.empty()) stack.name = held;
    return stack;
}

}  // namespace

bool Default::can_grow(Pos pos) const {
    // Light that isn't known counts as 0, so the plant waits until it can be read.
    return engine.map.def(pos.below()).group("soil") != 0 && engine.map.light(pos).value_or(0) >= 13;
}

void Default::grow_new_apple_tree(Pos pos) {
    grow(*this, pos, "apple_tree_from_sapling", {-3, -1, -3}, Rotation::random);
}
void Default::grow_new_jungle_tree(Pos pos) {
    grow(*this, pos, "jungle_tree_from_sapling", {-2, -1, -2}, Rotation::random);
}
void Default::grow_new_emergent_jungle_tree(Pos pos) {
    // This plan reaches five layers below the sapling, where the other trees have one.
    grow(*this, pos, "emergent_jungle_tree_from_sapling", {-3, -5, -3}, Rotation::random);
}
void Default::grow_new_pine_tree(Pos pos) {
    // Draws between a tall and a small plan with about equal chances. Unlike the snowy pines,
    // these aren't rotated.
    grow(*this, pos, engine.random.fraction() > 0.5 ? "pine_tree_from_sapling" : "small_pine_tree_from_sapling",
         {-2, -1, -2});
}
void Default::grow_new_snowy_pine_tree(Pos pos) {
    grow(*this, pos,
         engine.random.fraction() > 0.5 ? "snowy_pine_tree_from_sapling" : "snowy_small_pine_tree_from_sapling",
         {-2, -1, -2}, Rotation::random);
}
void Default::grow_new_acacia_tree(Pos pos) {
    grow(*this, pos, "acacia_tree_from_sapling", {-4, -1, -4}, Rotation::random);
}
void Default::grow_new_aspen_tree(Pos pos) { grow(*this, pos, "aspen_tree_from_sapling", {-2, -1, -2}); }
void Default::grow_bush(Pos pos) { grow(*this, pos, "bush", {-1, -1, -1}); }
// The plan starts level with the sapling, while those of the other bushes start one layer lower.
void Default::grow_blueberry_bush(Pos pos) { grow(*this, pos, "blueberry_bush", {-1, 0, -1}); }
void Default::grow_acacia_bush(Pos pos) { grow(*this, pos, "acacia_bush", {-1, -1, -1}); }
void Default::grow_pine_bush(Pos pos) { grow(*this, pos, "pine_bush", {-1, -1, -1}); }

// Fills in the functions that other modules call through `default_`. The cactus seedling looks
// them up when it is placed or grows, not when it is registered. The lambdas hold references, so
// `default_` and its engine must outlive them.
void register_growth(Default& default_) {
    default_.grow_sapling = {[&default_](Pos pos) { grow_sapling(default_, pos); }};
    default_.grow_large_cactus = {[&default_](Pos pos) {
        grow(default_, pos, "large_cactus", {-2, -1, -2}, Rotation::random);
    }};
    default_.sapling_on_place = {[&engine = default_.engine](ItemStack stack, Actor placer, const Pointed& pointed,
                                                             const std::string& sapling, Box room, int interval) {
        return place_sapling(engine, std::move(stack), placer, pointed, sapling, room, interval);
    }};
}

}  // namespace hearthvale
