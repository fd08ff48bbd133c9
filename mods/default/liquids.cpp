// Water, river water and lava, and the corals that live in the sea.
#include "engine/base/log.h"
#include "engine/content/registry.h"
#include "engine/play/building.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// One row describes a liquid and becomes two nodes, the source and the flowing one.
struct LiquidRow {
    const char* name;  // of both nodes and their textures
    const char* source_description;
    const char* flowing_description;
    const char* groups;
    int viscosity;
    // Empty: the default of `ItemDef` stays.
    std::optional<int> range;
    bool renewable;
    int damage;
    int light;
    std::array<int, 4> effect;  // alpha, red, green, blue
    double source_cycle;        // seconds
    double flowing_cycle;
};

// clang-format off
const LiquidRow LIQUIDS[] = {
    {"water", "Water Source", "Flowing Water", "water 3, liquid 3, cools_lava 1", 1, {}, true, 0, 0, {103, 30, 60, 90}, 2.0, 0.5},
    {"river_water", "River Water Source", "Flowing River Water", "water 3, liquid 3, cools_lava 1", 1, 2, false, 0, 0, {103, 30, 76, 90}, 2.0, 0.5},
    {"lava", "Lava Source", "Flowing Lava", "lava 3, liquid 2, igniter 1", 7, {}, false, 8, Default::LIGHT_MAX - 1, {191, 255, 64, 0}, 3.0, 3.3},
};
// clang-format on

// Returns the tiles of a liquid as seen from outside and from inside.
std::vector<Tile> animated(const std::string& texture, double cycle) {
    // Both tiles show the same animation and differ only in culling: the first is drawn from
    // either side, the second only from its front.
    Tile outside(texture), inside(texture);
    outside.animation = inside.animation = {16, 16, cycle};
    outside.backface_culling = false;
    inside.backface_culling = true;
    return {outside, inside};
}

// Collects in `common` what both nodes share and then copies it for each of them. Changes to
// `common` must come before the copies, or they are lost.
void register_liquid(Registry& content, const LiquidRow& row) {
    const std::string name = row.name;
    ItemDef common;
    common.groups = parse_groups(row.groups);
    common.paramtype = ParamType::light;
    common.walkable = common.pointable = common.diggable = common.is_ground_content = false;
    // Lets a node be placed straight into the liquid, which couldn't be pointed at or dug away
    // first.
    common.buildable_to = true;
    common.drop = "";
    common.drowning = 1;
    // Both nodes carry both names, so each can find its counterpart. The names also serve for the
    // registration below: "water" gives "default:water_source", the name that `place_coral` looks
    // for.
    common.liquid_alternative_source = "default:" + name + "_source";
    common.liquid_alternative_flowing = "default:" + name + "_flowing";
    common.liquid_viscosity = row.viscosity;
    common.liquid_renewable = row.renewable;
    if (row.range) common.liquid_range = *row.range;
    common.damage_per_second = row.damage;
    common.light_source = row.light;
    common.post_effect_color = row.effect;
    // Decided by the group in the row, so it holds for river water too, but not for lava.
    if (common.group("water") != 0) {
        common.sounds = node_sound_water_defaults();
        common.use_texture_alpha = "blend";
    }
    // Compares the name and not the group: river water stays still.
    if (name == "water") common.waving = 3;

    ItemDef source = common;
    source.description = translate(row.source_description);
    source.drawtype = DrawType::liquid;
    source.liquidtype = LiquidType::source;
    source.tiles = animated("default_" + name + "_source_animated.png", row.source_cycle);
    content.register_node(common.liquid_alternative_source, source);

    ItemDef flowing = common;
    flowing.description = translate(row.flowing_description);
    // Added to the copy only, so the source remains in the creative inventory.
    flowing.groups["not_in_creative_inventory"] = 1;
    flowing.drawtype = DrawType::flowingliquid;
    flowing.liquidtype = LiquidType::flowing;
    flowing.paramtype2 = ParamType2::flowingliquid;
    flowing.tiles = {"default_" + name + ".png"};
    flowing.special_tiles = animated("default_" + name + "_flowing_animated.png", row.flowing_cycle);
    content.register_node(common.liquid_alternative_flowing, flowing);
}

// Turns a coral skeleton into a coral when the sea is in front of the face that the placer points at.
std::optional<ItemStack> place_coral(Engine& engine, ItemStack stack, Actor placer, const Pointed& pointed) {
    // Runs through the conditions from the cheapest to the protection check and returns the stack
    // unchanged as soon as one fails. The skeleton is replaced, not built upon: the coral goes to
    // `under`, while `above` only has to be sea.
    Map& map = engine.map;
    // The order matters: the right click needs a node and a placer, and if it has run, nothing may
    // be placed as well.
    if (!pointed.is_node() || !placer || engine.building.right_click(stack, placer, pointed)) return stack;
    if (map.name(pointed.under) != "default:coral_skeleton") return stack;
    // Only the source of sea water counts, neither flowing water nor river water.
    if (map.name(pointed.above) != "default:water_source") return stack;

    const std::string name = placer.name();
    // Both positions are checked, since the coral stands in the lower node but its plant reaches
    // into the upper one.
    if (engine.rules.is_protected(pointed.under, name) || engine.rules.is_protected(pointed.above, name)) {
        // The name comes from the player and is escaped before it goes into the log.
        engine.log.action(escape_log(name) + " tried to place " + stack.name + " at protected position " +
                          position_text(pointed.under));
        engine.rules.report_violation(pointed.under, name);
        return stack;
    }
    // Keeps the `param2` of the skeleton.
    map.set(pointed.under, Node(engine.content.id(stack.name), map.get(pointed.under).param2));
    if (!engine.rules.is_creative(name)) stack.take();
    return stack;
}

void register_corals(Engine& engine) {
    Registry& content = engine.content;
    Map& map = engine.map;
    // The skeleton itself is registered only in the second loop, so this relies on `id` giving a
    // name its number beforehand.
    const NodeId skeleton = content.id("default:coral_skeleton");

    // The soft corals: each is a skeleton with a plant rooted on it, made by `place_coral` and
    // turned back into a bare skeleton when it is destroyed.
    for (const auto& [colour, description] :
         {std::pair{"green", "Green Coral"}, {"pink", "Pink Coral"}, {"cyan", "Cyan Coral"}}) {
        const std::string name = std::string("default:coral_") + colour;
        const std::string texture = std::string("default_coral_") + colour + ".png";
        Tile plant(texture);
        plant.tileable_vertical = true;
        ItemDef def;
        def.description = translate(description);
        def.groups = {{"snappy", 3}};
        def.inventory_image = texture;
        def.drawtype = DrawType::plantlike_rooted;
        def.tiles = {"default_coral_skeleton.png"};
        def.special_tiles = {plant};
        def.waving = 1;
        def.paramtype = ParamType::light;
        // The full node of the skeleton, and on top of it a box half a node wide for the plant,
        // from 0.5 to 1.5, which is the height of the node above.
        def.selection_box = NodeBox::of({FULL_NODE, {-4.0 / 16, 0.5, -4.0 / 16, 4.0 / 16, 1.5, 4.0 / 16}});
        // Must agree with `after_destruct` below, or the player would briefly see a different node
        // after digging.
        def.node_dig_prediction = "default:coral_skeleton";
        def.node_placement_prediction = "";
        def.sounds = node_sound_stone_defaults(
            node_sounds({.dig = Sound{"default_dig_snappy", 0.2}, .dug = Sound{"default_grass_footstep", 0.25}}));
        def.on_place = [&engine](ItemStack stack, Actor placer, const Pointed& pointed) {
            return place_coral(engine, std::move(stack), placer, pointed);
        };
        // Puts the skeleton back where the coral was, so digging takes only the plant.
        def.after_destruct = [&map, skeleton](Pos pos, Node) { map.set(pos, skeleton); };
        content.register_node(name, def);
    }

    // The hard corals are plain cubes without a plant. The living ones drop the skeleton when dug.
    for (const auto& [kind, description] :
         {std::pair{"brown", "Brown Coral"}, {"orange", "Orange Coral"}, {"skeleton", "Coral Skeleton"}}) {
        ItemDef def;
        def.description = translate(description);
        def.groups = {{"cracky", 3}};
        def.tiles = {std::string("default_coral_") + kind + ".png"};
        // `kind` is a plain character pointer; without the `std::string`, this would compare
        // addresses instead of text.
        if (kind != std::string("skeleton")) def.drop = "default:coral_skeleton";
        def.sounds = node_sound_stone_defaults();
        content.register_node(std::string("default:coral_") + kind, def);
    }
}

}  // namespace

void register_liquids(Default& default_) {
    for (const LiquidRow& row : LIQUIDS) register_liquid(default_.engine.content, row);
    register_corals(default_.engine);
}

}  // namespace hearthvale
