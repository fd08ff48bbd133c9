/*
 * Turns four shapes, each a list of boxes, into nodes for a given material, and decides which way
 * a placed stair or slab lies. The public register calls all end in register_shape(), which builds
 * the node and sends its placing to place_slab() or rotate_and_place(). With the setting for older
 * worlds on, register_shape() also adds a node under the old upside-down name, and a periodic
 * action swaps such nodes for today's. The two steps share replace_name_, which leads from the old
 * node to the new name.
 */
#include <cmath>

#include "engine/base/facing.h"
#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/block_actions.h"
#include "mods/player_api/rest.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {

struct StairShape {
    const char* prefix;  // of the node names
    const char* group;
    std::vector<Cuboid> boxes;
    bool had_upside_down_node = false;  // in older worlds
};

namespace {

// Boxes are measured from the centre of the node, so y from -0.5 to 0 is its lower half. The back
// is towards positive z, the direction of facing 0.
const Cuboid LOWER_HALF{-0.5, -0.5, -0.5, 0.5, 0, 0.5};
const Cuboid UPPER_BACK{-0.5, 0, 0, 0.5, 0.5, 0.5};
const Cuboid UPPER_FRONT_LEFT{-0.5, 0, -0.5, 0, 0.5, 0};
const Cuboid UPPER_BACK_LEFT{-0.5, 0, 0, 0, 0.5, 0.5};

const StairShape STAIR{"stair_", "stair", {LOWER_HALF, UPPER_BACK}, true};
// An inner corner fills three quarters of the upper half, an outer corner only the back left
// quarter.
const StairShape INNER_STAIR{"stair_inner_", "stair", {LOWER_HALF, UPPER_BACK, UPPER_FRONT_LEFT}};
const StairShape OUTER_STAIR{"stair_outer_", "stair", {LOWER_HALF, UPPER_BACK_LEFT}};
const StairShape SLAB{"slab_", "slab", {LOWER_HALF}, true};

// Returns the facing for the same node upside down. The front stays in front, but left and right change places.
int upside_down(int facing) {
    // Facing 0 becomes 20 and 2 becomes 22, but 1 gives 21 and ends as 23, and 3 gives 23 and ends
    // as 21. The argument must be an upright facing from 0 to 3.
    const int turned = facing + 20;
    return turned == 21 ? 23 : turned == 23 ? 21 : turned;
}

}  // namespace

Stairs::Stairs(Engine& engine)
    : engine_(engine),
      replace_name_(engine.content, "replace_name"),
      replaces_old_nodes_(engine.settings.at_start("enable_stairs_replace_abm", false,
                                                   "Upside-down stairs and slabs of older worlds become today's.")) {
    // The setting and replace_name_ are initialised before this call, because register_shape()
    // reads both for each material.
    register_materials();
    ItemField<Rest>(engine.content, "rest").set("stairs:stair_wood", {.on = Rest::On::step, .forward = -0.2});
    engine.content.register_alias("stairs:stair_pinewood", "stairs:stair_pine_wood");
    engine.content.register_alias("stairs:slab_pinewood", "stairs:slab_pine_wood");

    if (replaces_old_nodes_)
        engine.actions.add(PeriodicAction{
            .label = "Slab replace",
            .nodenames = {"group:slabs_replace"},
            .interval = 16,
            .chance = 1,
            .action =
                [this](Pos pos, Node node, int) {
                    // An old node hangs by its name alone and keeps an upright facing in param2,
                    // so the facing has to be turned along with the name.
                    const std::string& name = replace_name_[node.id];
                    engine_.map.set(pos, Node(engine_.content.id(name), upside_down(node.param2)));
                },
        });
}

void Stairs::register_shape(const StairShape& shape, const StairMaterial& material, const std::string& description) {
    Registry& content = engine_.content;
    // The slab is recognised by its address, so callers must pass the constant SLAB itself; a copy
    // of it would be treated as a stair.
    const bool is_slab = &shape == &SLAB;

    ItemDef def;
    def.description = description;
    def.groups = material.groups;
    def.groups[shape.group] = 1;
    def.tiles = material.images;
    for (Tile& tile : def.tiles) {
        if (!is_slab && !tile.backface_culling) tile.backface_culling = true;
        // An alignment that the material has already given to a tile is kept.
        if (material.worldaligntex && !tile.align_style) tile.align_style = "world";
    }
    // The full block must be registered before its stairs, or its alpha setting is not found and
    // the default stays.
    if (const ItemDef* source = content.find(material.recipeitem)) def.use_texture_alpha = source->use_texture_alpha;
    def.drawtype = DrawType::nodebox;
    def.node_box = NodeBox::of(shape.boxes);
    def.paramtype = ParamType::light;
    def.paramtype2 = ParamType2::facedir;
    def.is_ground_content = false;
    def.sounds = material.sounds;
    def.on_place = [this, is_slab](ItemStack stack, Actor placer, const Pointed& pointed) {
        return is_slab ? place_slab(std::move(stack), placer, pointed)
                       : rotate_and_place(std::move(stack), placer, pointed);
    };

    const std::string name = std::string("stairs:") + shape.prefix + material.subname;
    // This has to be asked before register_node(), after which the name would be found every time.
    if (content.is_node(name)) engine_.log.warning("Overwriting stairs node: " + name);
    content.register_node(name, def);

    // Corner stairs stop here even when the setting is on, since only STAIR and SLAB are marked as
    // having had an upside-down node.
    if (!replaces_old_nodes_ || !shape.had_upside_down_node) return;
    ItemDef older;
    replace_name_.set(older, name);
    older.groups = {{"slabs_replace", 1}};
    content.register_node(name + "upside_down", older);
}

void Stairs::register_stair(const StairMaterial& material, const std::string& description) {
    register_shape(STAIR, material, description);
}
void Stairs::register_slab(const StairMaterial& material, const std::string& description) {
    register_shape(SLAB, material, description);
}
void Stairs::register_stair_inner(const StairMaterial& material, const std::string& description,
                                  std::optional<std::string> full_description) {
    register_shape(INNER_STAIR, material, full_description.value_or("Inner " + description));
}
void Stairs::register_stair_outer(const StairMaterial& material, const std::string& description,
                                  std::optional<std::string> full_description) {
    register_shape(OUTER_STAIR, material, full_description.value_or("Outer " + description));
}
// The corner stairs get desc_stair as their fallback, so without a text of their own they become
// "Inner " or "Outer " plus desc_stair.
void Stairs::register_stair_and_slab(const StairMaterial& material, const std::string& desc_stair,
                                     const std::string& desc_slab, std::optional<std::string> desc_stair_inner,
                                     std::optional<std::string> desc_stair_outer) {
    register_stair(material, desc_stair);
    register_stair_inner(material, desc_stair, std::move(desc_stair_inner));
    register_stair_outer(material, desc_stair, std::move(desc_stair_outer));
    register_slab(material, desc_slab);
}

std::optional<ItemStack> Stairs::rotate_and_place(ItemStack stack, Actor placer, const Pointed& pointed) {
    if (!pointed.is_node()) return stack;
    int param2 = 0;
    if (placer) {
        const Pointed face = engine_.building.resting_face(pointed);
        // The direction runs from the placer to the new node, so the raised back of a stair ends
        // up on the far side. Without a placer, param2 stays 0.
        param2 = dir_to_facing(Vec(face.above) - placer.position());
        // A stair or a slab hangs upside down when the placer points at a bottom face or at the upper half of a side.
        const double height = face.point ? face.point->y : face.above.y;
        // Nodes are centred on whole heights, so a fraction between 0 and 0.5 is an upper half:
        // 11.2 gives 0.2 and hangs, 10.8 gives 0.8 and does not. Rounding down keeps this right
        // below zero, where -2.8 also gives 0.2. Without an exact point the height is whole, and
        // only a bottom face makes the node hang.
        const double part = height - std::floor(height);
        if (face.above == face.under.below() || (part > 0 && part < 0.5)) param2 = upside_down(param2);
    }
    return engine_.building.place_item(std::move(stack), placer, pointed, param2);
}

std::optional<ItemStack> Stairs::place_slab(ItemStack stack, Actor placer, const Pointed& pointed) {
    const Pointed face = engine_.building.resting_face(pointed);
    const Node under = face.is_node() ? engine_.map.get(face.under) : Node();
    if (!engine_.content.name(under.id).starts_with("stairs:slab_"))
        return rotate_and_place(std::move(stack), placer, pointed);

    // The new slab lies like the one that is pointed at, but is turned the other way up where that makes the two touch.
    int param2 = under.param2;
    // On top of a hanging slab, 22 becomes 2; below an upright one, 1 becomes 21. This is plain
    // addition, unlike upside_down(), which would make 23 of 1. On the other faces the value of
    // the pointed slab is taken over as it is.
    if (param2 >= 20 && face.above == face.under.above())
        param2 -= 20;
    else if (param2 <= 3 && face.above == face.under.below())
        param2 += 20;
    // A stack of one is placed, and the real stack pays for it only if a node was set and the
    // placer is not in creative mode.
    const Placed placed = engine_.building.place_node(ItemStack(stack.name, 1), placer, pointed, param2);
    if (placed.pos && !engine_.rules.is_creative(placer.name())) stack.take();
    return stack;
}

}  // namespace hearthvale
