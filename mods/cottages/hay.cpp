// The pitchfork, and the hay that it makes of grass.
#include "engine/base/random.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/falling.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"

namespace hearthvale {
namespace {

// The tool in the hand and the fork in the ground are two separate items. `stand_up` leads from
// the first to the second.
constexpr const char *PITCHFORK = "cottages:pitchfork", *STANDING = "cottages:pitchfork_placed";
constexpr const char* HAY_MAT = "cottages:hay_mat";

// The height of a mat of hay, in 64ths of a node, and the seconds until fresh hay has rotted away.
constexpr int LOWEST = 2, HIGHEST = 25;
constexpr int ROTS_AFTER = 60, ROTS_BEFORE = 300;

// The second value is the height, which the mat's node box reads as its level: 16 would be 16/64,
// a quarter of a node.
Node hay_mat(Engine& engine) { return {engine.content.id(HAY_MAT), engine.random.between(LOWEST, HIGHEST)}; }

// ---- The pitchfork

// Sticks the pitchfork into the ground. It keeps its wear.
std::optional<ItemStack> stand_up(Engine& engine, const ItemStack& pitchfork, Actor placer, const Pointed& pointed) {
    // An empty result means that nothing was placed. An empty stack means that the fork now stands
    // in the ground and has left the hand.
    const auto target = engine.building.target(pointed);
    if (!placer || !target || engine.map.get(*target).id != AIR) return {};
    if (engine.rules.is_protected(*target, placer.name())) return {};
    ItemStack standing(STANDING);
    // The wear passes from the tool to this stack, from there to the metadata in
    // `after_place_node`, and back to the dropped item in `preserve_metadata`. A break in this
    // chain would make a worn fork new again.
    standing.wear = pitchfork.wear;
    engine.building.place_rotated(standing, placer, pointed);
    // The map decides whether the placing worked. If the node isn't there, the player keeps the
    // fork.
    if (engine.map.name(*target) != STANDING) return {};
    return ItemStack();
}

void register_pitchfork(Engine& engine) {
    ItemDef tool;
    tool.description = translate("pitchfork (dig dirt with grass to get hay, place with long tap)");
    tool.inventory_image = "cottages_pitchfork.png";
    tool.wield_image = "cottages_pitchfork.png^[transformFYR180";
    tool.wield_scale = {1.5, 1.5, 0.5};
    tool.sound.breaks = "default_tool_breaks";
    // The times are in seconds, by the rating of the node in the group. A node of rating 3 takes
    // 0.4 in "snappy", but 0.1 in "hay".
    const GroupCap quick{.times = {{2, 0.8}, {3, 0.4}}, .uses = 500, .maxlevel = 1};
    const GroupCap at_once{.times = {{2, 0.1}, {3, 0.1}}, .uses = 500, .maxlevel = 1};
    tool.tool_capabilities = {.full_punch_interval = 1,
                              .max_drop_level = 1,
                              .groupcaps = {{"fleshy", quick}, {"snappy", quick}, {"hay", at_once}},
                              .damage_groups = {{"fleshy", 5}}};
    tool.on_place = [&engine](const ItemStack& stack, Actor placer, const Pointed& pointed) {
        return stand_up(engine, stack, placer, pointed);
    };
    engine.content.register_tool(PITCHFORK, tool);

    constexpr double U = 1.0 / 32;
    // The tines reach down to -22/32 = -0.6875, so they stick almost a fifth of a node into the
    // ground below. The handle ends at 1, half a node above the top of this one.
    const Piece standing{.name = "pitchfork_placed",
                         .description = "pitchfork (for hay and straw)",
                         .tiles = {"default_wood.png^[transformR90"},
                         .boxes = {{-U, -22 * U, -U, U, 1, U},
                                   {-7 * U, -8 * U, -U, 7 * U, -4 * U, U},
                                   {-7 * U, -22 * U, -U, -5 * U, -8 * U, U},
                                   {5 * U, -22 * U, -U, 7 * U, -8 * U, U}},
                         .outline = Cuboid{-0.3, -0.5, -0.1, 0.3, 1, 0.1},
                         .groups = "snappy 2, dig_immediate 3, falling_node 1, attached_node 1",
                         .sounds = node_sound_wood_defaults,
                         .state_of = "pitchfork"};
    ItemDef node = standing.def();
    node.after_place_node = [&engine](Pos pos, Actor, const ItemStack& pitchfork, const Pointed&) {
        NodeMeta& meta = engine.map.meta(pos);
        meta.set("wear", pitchfork.wear);
        // The description is looked up when a fork is placed. By then the node is registered,
        // which it isn't yet at this point of the setup.
        meta.set("infotext", engine.content.item(STANDING).description);
        return false;
    };
    node.preserve_metadata = [](Pos, Node, const NodeMeta& old_meta, std::vector<ItemStack>& drops) {
        // The fork is expected to be the first drop. A dig that yields no drops has nothing to
        // carry the wear.
        if (!drops.empty()) drops.front().wear = old_meta.integer("wear");
    };
    engine.content.register_node(STANDING, node);

    // Rating 3 lets the pitchfork dig this straw in 0.1 seconds. Nodes that are registered after
    // this loop has run don't get the group.
    for (const char* straw : {"farming:straw", "oldstone:straw_bale"})
        if (engine.content.is_node(straw))
            engine.content.override_item(straw, [](ItemDef& def) { def.groups["hay"] = 3; });
}

// ---- Hay

// Leaves dirt with hay on it where grass was dug with a pitchfork, unless the node above is taken or protected.
void make_hay(Engine& engine, Pos grass, Actor digger) {
    const Pos above = grass.above();
    // The tool is recognized by what the digger holds after the dig. Any other tool leaves the
    // normal result of digging grass.
    if (digger.wielded().name != PITCHFORK || engine.map.get(above).id != AIR) return;
    if (engine.rules.is_protected(above, digger.name())) return;
    // The dirt goes back first, so that the mat has ground under it. The timer is started last, on
    // the mat that is already in place.
    engine.map.swap(grass, engine.content.id("default:dirt"));
    engine.map.set(above, hay_mat(engine));
    engine.map.start_timer(above, engine.random.between(ROTS_AFTER, ROTS_BEFORE));
}

void register_hay_nodes(Engine& engine) {
    const std::string tinted = "^[multiply:#88BB88";
    const Piece hay[] = {
        {.name = "hay",
         .description = "Hay",
         .tiles = {STRAW + tinted},
         .groups = HAY,
         .sounds = node_sound_leaves_defaults},
        {.name = "hay_bale",
         .description = "Hay bale",
         .tiles = {BALE + tinted},
         .boxes = {BALE_BOX},
         .groups = HAY,
         .sounds = node_sound_leaves_defaults,
         .turns = false},
    };
    register_pieces(engine.content, hay);

    // The mat takes its tiles, groups and sounds from the first entry, so "hay" has to stay at the
    // front of the array.
    ItemDef mat = hay[0].def();
    mat.description = translate("Some hay");
    mat.drawtype = DrawType::nodebox;
    mat.paramtype2 = ParamType2::leveled;
    // The level replaces the top of the full box. With 2 to 25 of 64, a mat is about 0.03 to 0.39
    // of a node high.
    mat.node_box = NodeBox{.type = BoxType::leveled, .fixed = {FULL_NODE}};
    // Hay that a player lays down has no timer, so it doesn't rot.
    mat.after_place_node = [&engine](Pos pos, Actor, const ItemStack&, const Pointed&) {
        // A placed mat gets a random height here, like one made by digging.
        engine.map.swap(pos, hay_mat(engine));
        return false;
    };
    mat.on_timer = [&engine](Pos pos, double) {
        engine.map.remove(pos);
        // The check comes after the removal, so that nodes that rested on the mat find nothing
        // below them and can fall.
        engine.falling.check_around(pos);
        return false;
    };
    engine.content.register_node(HAY_MAT, mat);
}

}  // namespace

void register_hay(Cottages& cottages) {
    Engine& engine = cottages.engine;
    register_pitchfork(engine);
    register_hay_nodes(engine);
    // Dirt with grass has to be registered before this runs. The assignment replaces a handler
    // that the node may already have for this event.
    engine.content.override_item("default:dirt_with_grass", [&engine](ItemDef& def) {
        def.after_dig_node = [&engine](Pos pos, Node, const NodeMeta&, Actor digger) { make_hay(engine, pos, digger); };
    });
}

}  // namespace hearthvale
