// Building materials and decorations of old villages, and the ropes and ladders of their mines.
#include "engine/base/facing.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"
#include "mods/cottages/piece.h"
#include "mods/default/default.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {
namespace {

constexpr const char* LOAM = "cottages_loam.png";
constexpr const char* GLASS = "cottages_glass_pane.png";
constexpr const char* WOOL = "cottages_wool.png";
// The rope is registered under this name, and its check for more rope below compares with it. If
// the two came to differ, a rope could be dug in its middle.
constexpr const char* ROPE = "cottages:rope";

// A sheet on the bottom of its node, 0.0625 nodes thick: from -0.5 to -0.4375 in height.
const Cuboid PLATE{-0.5, -0.5, -0.5, 0.5, -0.4375, 0.5};

void register_blocks(Registry& content) {
    const Piece blocks[] = {
        {.name = "loam",
         .description = "loam",
         .tiles = {LOAM},
         .groups = "crumbly 3",
         .sounds = node_sound_dirt_defaults},
        {.name = "straw_ground",
         .description = "straw ground for animals",
         .tiles = {STRAW, LOAM},
         .groups = "crumbly 3",
         .sounds = node_sound_leaves_defaults},
    };
    register_pieces(content, blocks);

    // If wool:white is there, cottages:wool becomes another name for it and no node of its own.
    // The check sees just what has been registered up to now, so white wool must come before this
    // runs.
    if (content.is_node("wool:white")) return content.register_alias("cottages:wool", "wool:white");
    const Piece wool{.name = "wool",
                     .description = "Wool",
                     .tiles = {WOOL},
                     .groups = "snappy 2, choppy 2, oddly_breakable_by_hand 3, flammable 3, wool 1"};
    register_pieces(content, {&wool, 1});
}

void register_panes_and_plates(Engine& engine) {
    const Piece panes[] = {
        {"glass_pane", "simple glass pane (centered)", {GLASS}, {{-0.5, -0.5, -0.05, 0.5, 0.5, 0.05}}},
        {"glass_pane_side", "simple glass pane", {GLASS}, {{-0.5, -0.5, -0.5, 0.5, 0.5, -0.4}}},
    };
    for (const Piece& pane : panes) {
        // The definition is changed between def() and register_node(). register_pieces() takes the
        // bare pieces and leaves no room for such a step.
        ItemDef def = pane.def();
        def.use_texture_alpha = "clip";
        engine.content.register_node(pane.full_name(), def);
    }

    const Piece plates[] = {
        {"wood_flat", "flat wooden planks", {PLANKS}, {PLATE}},
        {"wool_tent", "wool for tents", {WOOL}, {PLATE}},
    };
    for (const Piece& plate : plates) {
        ItemDef def = plate.def();
        // Keeps a reference to the engine's building rules and runs long after this function has
        // returned, so the engine must outlive it. The result of place_rotated() is handed on as
        // the handler's own.
        def.on_place = [&building = engine.building](ItemStack stack, Actor placer, const Pointed& pointed) {
            return building.place_rotated(std::move(stack), placer, pointed);
        };
        engine.content.register_node(plate.full_name(), def);
    }
}

void register_loam_and_clay_stairs(Stairs& stairs) {
    stairs.register_stair_and_slab({.subname = "loam",
                                    .recipeitem = "cottages:loam",
                                    .groups = parse_groups(LIGHT_WORK),
                                    .images = {LOAM},
                                    .sounds = node_sound_dirt_defaults()},
                                   translate("Loam Stairs"), translate("Loam Slab"));
    stairs.register_stair_and_slab({.subname = "clay",
                                    .recipeitem = "default:clay",
                                    .groups = {{"crumbly", 3}},
                                    .images = {"cottages_clay.png"},
                                    .sounds = node_sound_dirt_defaults()},
                                   translate("Clay Stairs"), translate("Clay Slab"));
}

// ---- Wheels, ladders and ropes

ItemDef hanging(const std::string& description, const char* texture, const char* groups) {
    ItemDef def;
    def.description = description;
    def.tiles = {texture};
    def.paramtype = ParamType::light;
    def.sunlight_propagates = true;
    def.walkable = def.is_ground_content = false;
    def.groups = parse_groups(groups);
    return def;
}

// Turns a definition into a flat picture on a wall. The inventory image is taken from the first
// tile, so `tiles` must be filled before the call; front() of an empty list is undefined.
void on_wall(ItemDef& def) {
    def.inventory_image = def.wield_image = def.tiles.front().name;
    def.drawtype = DrawType::signlike;
    def.paramtype2 = ParamType2::wallmounted;
    def.selection_box = NodeBox{.type = BoxType::wallmounted};
    def.legacy_wallmounted = true;
}

void register_hanging(Engine& engine) {
    ItemDef wheel =
        hanging(translate("wagon wheel"), "cottages_wagonwheel.png", "choppy 2, dig_immediate 2, attached_node 1");
    on_wall(wheel);
    engine.content.register_node("cottages:wagon_wheel", wheel);

    // Carts pass the ladder and the rope as if they were rails.
    ItemDef ladder = hanging("Ladder with rail support", "default_ladder_wood.png",
                             "choppy 2, oddly_breakable_by_hand 3, rail 1, connect_to_raillike 1");
    on_wall(ladder);
    // Must come after on_wall(), which has copied the plain ladder as inventory image by then. The
    // other way round, the item too would show the rail and the rope over the ladder.
    ladder.tiles = {"default_ladder_wood.png^carts_rail_straight.png^cottages_rope.png"};
    ladder.climbable = true;
    ladder.sounds = node_sound_wood_defaults();
    engine.content.register_node("cottages:ladder_with_rope_and_rail", ladder);

    ItemDef rope = hanging("rope for climbing", "cottages_rope.png",
                           "snappy 3, choppy 3, oddly_breakable_by_hand 3, rail 1, connect_to_raillike 1");
    rope.drawtype = DrawType::plantlike;
    rope.climbable = true;
    // Looks just one node down, which is enough: a rope with more rope right below it refuses. A
    // rope from y 10 to 12 can thus be dug at 10, then at 11, then at 12, while digging at 12
    // first gives the message.
    rope.can_dig = [&engine](Pos pos, Actor digger) {
        if (engine.map.name(pos.below()) != ROPE) return true;
        engine.chat.send(digger.name(),
                         translate("The entire rope would be too heavy. Start digging at its lowest end!"));
        return false;
    };
    engine.content.register_node(ROPE, rope);
}

// ---- Small fences: panels along the sides of a node

// Three rails between two posts, along the back.
const std::vector<Cuboid> PANEL{{-0.5, -0.5, 0.46, -0.45, 0.5, 0.5},
                                {0.45, -0.5, 0.46, 0.5, 0.5, 0.5},
                                {-0.45, -0.35, 0.46, 0.45, -0.2, 0.5},
                                {-0.45, 0, 0.46, 0.45, 0.15, 0.5},
                                {-0.45, 0.35, 0.46, 0.45, 0.5, 0.5}};

// Copies the whole panel once per facing, turned to that side, into one list. The five boxes of
// PANEL make 10 for facings 0 and 1, and 15 for 0, 1 and 3.
std::vector<Cuboid> panels(const std::vector<Cuboid>& panel, std::initializer_list<int> facings) {
    std::vector<Cuboid> boxes;
    for (const int facing : facings)
        for (const Cuboid& box : panel) boxes.push_back(turned(box, facing));
    return boxes;
}

void register_fences(Cottages& cottages) {
    // Worked out once, at registration. A later change of fence_collision_extra doesn't reach
    // these fences.
    const double top = 0.5 + cottages.default_.fence_collision_extra;
    // One box across the full width, as deep as the rails (0.04), so that the gaps between them
    // are closed too.
    const std::vector<Cuboid> body{{-0.5, -0.5, 0.46, 0.5, top, 0.5}};  // too high for animals to step over
    const Cuboid side{-0.5, -0.5, 0.4, 0.5, 0.5, 0.5};
    const Piece fences[] = {
        {"fence_small", "small fence", {PLANKS}, panels(PANEL, {0}), side, panels(body, {0})},
        {"fence_corner", "small fence corner", {PLANKS}, panels(PANEL, {0, 1}), FULL_NODE, panels(body, {0, 1})},
        {"fence_end", "small fence end", {PLANKS}, panels(PANEL, {0, 1, 3}), FULL_NODE, panels(body, {0, 1, 3})},
    };
    register_pieces(cottages.engine.content, fences);
}

}  // namespace

// The blocks come before the stairs, whose loam set names cottages:loam as its material. The
// fences get the whole `cottages` because their height depends on a value in `default_`.
void register_building_material(Cottages& cottages) {
    Engine& engine = cottages.engine;
    register_blocks(engine.content);
    register_panes_and_plates(engine);
    register_loam_and_clay_stairs(cottages.stairs);
    register_hanging(engine);
    register_fences(cottages);
}

}  // namespace hearthvale
