// Rocks and soils, the nodes that are cut from them, and glass.
#include "engine/content/cube_image.h"
#include "engine/content/registry.h"
#include "engine/engine.h"
#include "mods/default/default.h"
#include "mods/oldstone/oldstone.h"

namespace hearthvale {
namespace {

// Becomes is_ground_content. Rubble isn't uniform here: that of basalt, gneiss and slate is MADE,
// while that of ors and both tuffs is GROUND.
enum Ground { MADE, GROUND };

// How often a node drops what its row says. Otherwise it drops itself.
enum Share { ALWAYS, ONE_IN_THREE, TWO_IN_THREE };

// Has the signature of a SoundBuilder, so that a row can name it like the default builders. The
// parameter goes unused, since register_nodes passes an empty one, and the dirt defaults receive a
// footstep of their own instead.
NodeSoundsPtr silent_dirt(NodeSoundsPtr) { return node_sound_dirt_defaults(node_sounds({.footstep = Sound{""}})); }

// The fields with defaults come last, so short rows can leave them out. A row that sets a later
// one must spell out those before it, which is why rows with their own sounds contain `nullptr,
// ALWAYS`.
struct Row {
    const char* name;  // also used in the name of the texture
    const char* description;
    const char* groups;
    Ground ground;
    // A number after the item's name is the count, as in "oldstone:mud_lump 4".
    const char* drop = nullptr;  // null if the node drops itself
    // A share other than ALWAYS needs a drop, because register_nodes puts the drop into the table
    // without testing it for null.
    Share share = ALWAYS;
    SoundBuilder sounds = node_sound_stone_defaults;
};

// The sheets, lenses, walls, stairs and older names refer to these rows by name, so a renamed row
// must be renamed there too. Nothing marked not_cuttable is listed among the walls or stairs.
constexpr Row NODES[] = {
    {"basalt", "Basalt", "cracky 3, stone 1", GROUND, "oldstone:basalt_rubble", ONE_IN_THREE},
    {"basalt_rubble", "Basalt Rubble", "cracky 3, stone 2", MADE},
    {"basalt_brick", "Basalt Brick", "cracky 2, stone 1", MADE},
    {"basalt_block", "Basalt Block", "cracky 2, stone 1", MADE},
    {"gneiss", "Gneiss", "cracky 3, stone 1", GROUND, "oldstone:gneiss_rubble", ONE_IN_THREE},
    {"gneiss_rubble", "Gneiss Rubble", "cracky 3, stone 2", MADE},
    {"gneiss_brick", "Gneiss Brick", "cracky 2, stone 1", MADE},
    {"gneiss_block", "Gneiss Block", "cracky 2, stone 1", MADE},
    {"ors", "Old Red Sandstone", "cracky 2", GROUND, "oldstone:ors_rubble"},
    {"ors_rubble", "Old Red Sandstone Rubble", "cracky 3, crumbly 2, stone 2", GROUND},
    {"ors_brick", "Old Red Sandstone Brick", "cracky 3, stone 2", MADE},
    {"ors_block", "Old Red Sandstone Block", "cracky 3, stone 2", MADE},
    {"slate", "Slate", "cracky 2", GROUND, "oldstone:slate_rubble"},
    {"slate_rubble", "Slate Rubble", "cracky 2", MADE},
    {"slate_tile", "Slate Tile", "cracky 2", MADE},
    {"slate_block", "Slate Block", "cracky 2", MADE},
    {"slate_brick", "Slate Brick", "cracky 2", MADE},
    {"tuff", "Tuff", "cracky 3, stone 1", GROUND, "oldstone:tuff_rubble", TWO_IN_THREE},
    {"tuff_rubble", "Tuff Rubble", "crumbly 2, falling_node 1", GROUND, nullptr, ALWAYS, node_sound_gravel_defaults},
    {"tuff_bricks", "Tuff Bricks", "cracky 2", MADE},
    {"old_tuff_bricks", "Old Tuff Bricks", "cracky 3", MADE},
    {"rhyolitic_tuff", "Rhyolitic Tuff", "cracky 3, stone 1", GROUND, "oldstone:rhyolitic_tuff_rubble", TWO_IN_THREE},
    {"rhyolitic_tuff_rubble", "Rhyolitic Tuff Rubble", "crumbly 2, falling_node 1", GROUND, nullptr, ALWAYS,
     node_sound_gravel_defaults},
    {"rhyolitic_tuff_bricks", "Rhyolitic Tuff Bricks", "cracky 2", MADE},
    {"marble", "Marble", "cracky 3, stone 1", GROUND},
    {"marble_tile", "Marble Tile", "cracky 2", MADE},
    {"serpentine", "Serpentine", "cracky 3", GROUND},
    {"shale", "Shale", "crumbly 2, cracky 2", GROUND},
    {"schist", "Schist", "cracky 3", GROUND},
    {"chalk", "Chalk", "crumbly 2, cracky 2, not_cuttable 1", GROUND, "oldstone:chalk_powder 2"},
    {"chalked_bricks", "Chalked Brick", "cracky 2, stone 1", MADE},
    {"stone_brick", "Stone Brick", "cracky 3", MADE},

    {"adobe", "Adobe", "crumbly 3", GROUND, nullptr, ALWAYS, node_sound_sand_defaults},
    {"mud", "Mud", "crumbly 3", GROUND, "oldstone:mud_lump 4", ALWAYS, silent_dirt},
    {"silt", "Silt", "crumbly 3", GROUND, "oldstone:silt_lump 4", ALWAYS, silent_dirt},
    {"darkdirt", "Dark Dirt", "crumbly 2, not_cuttable 1", MADE, nullptr, ALWAYS, node_sound_dirt_defaults},
    {"desert_stone_with_iron", "Desert Iron Ore", "cracky 3, not_cuttable 1", GROUND, "default:iron_lump"},
    {"cobble_with_plaster", "Cobblestone with Plaster", "cracky 3, not_cuttable 1", MADE, "default:cobble"},
    {"chalked_bricks_with_plaster", "Chalked Bricks with Plaster", "cracky 3, not_cuttable 1", MADE, "default:cobble"},
    {"dry_leaves", "Dry Leaves", "snappy 3, flammable 2", MADE, nullptr, ALWAYS, node_sound_leaves_defaults},
    {"straw_bale", "Straw Bale", "snappy 2, flammable 2", MADE, "farming:straw 4", ALWAYS, node_sound_leaves_defaults},
};

// Returns the tiles of a node. Some have different faces or the texture of another package.
std::vector<Tile> tiles(const std::string& name) {
    // Where a list is shorter than six, its last tile covers the remaining faces. Mud thus has a
    // top of its own and one texture elsewhere, and shale and slate share one texture between top
    // and bottom and have another on the sides.
    const std::string own = "oldstone_" + name + ".png";
    if (name == "mud") return {"oldstone_mud_up.png", own};
    if (name == "shale" || name == "slate") return {own, own, "oldstone_" + name + "_side.png"};
    if (name == "desert_stone_with_iron") return {"default_desert_stone.png^default_mineral_iron.png"};
    return {own};
}

// Returns the tiles of a wall with a plastered front and a bare back. The plaster frays on the faces between.
std::vector<Tile> plastered(const std::string& wall) {
    const std::string plaster = "oldstone_chalk.png";
    // The parentheses confine the mask to the wall texture, so that the masked wall lies over
    // whole plaster. For cobble and "D" the result is
    // oldstone_chalk.png^(default_cobble.png^[mask:oldstone_plaster_mask_D.png).
    const auto frayed = [&](const char* mask) {
        return plaster + "^(" + wall + "^[mask:oldstone_plaster_mask_" + mask + ".png)";
    };
    // The four faces between come first, then the bare back and the plastered front. The order of
    // the masks belongs to the order of the faces, so the letters can't be swapped freely.
    return {frayed("D"), frayed("B"), frayed("C"), frayed("A"), wall, plaster};
}

// One row makes two nodes: "glass" gives oldstone:glass and oldstone:glow_glass. The last field
// describes the second.
struct GlassRow {
    const char* name;
    const char* description;
    const char* glowing;
};
constexpr GlassRow GLASS[] = {
    {"glass", "Clean Medieval Glass", "Medieval Glow Glass"},
    {"glass_round", "Round Glass", "Medieval Round Glow Glass"},
    {"glass_square", "Square Glass", "Medieval Square Glow Glass"},
};

}  // namespace

// Works in two passes. The table gives the nodes what they have in common, then overrides add what
// a Row has no field for.
void Oldstone::register_nodes() {
    Registry& content = engine_.content;
    for (const Row& row : NODES) {
        const std::string name = std::string("oldstone:") + row.name;
        ItemDef def;
        def.description = row.description;
        def.tiles = tiles(row.name);
        def.groups = parse_groups(row.groups);
        def.is_ground_content = row.ground == GROUND;
        def.sounds = row.sounds({});
        // With neither a drop nor a share, def.drop stays unset and the node drops itself.
        if (row.drop && row.share == ALWAYS) def.drop = row.drop;
        // The limit of 1 ends the draw at the first entry that hits, so the second entry, which
        // has no rarity, is the fallback. Basalt gives rubble one time in three and otherwise
        // itself. For two in three the entries trade places: tuff gives itself one time in three,
        // which leaves rubble for the other two.
        if (row.share == ONE_IN_THREE) def.drop = DropTable{1, {{{row.drop}, 3}, {{name}, {}}}};
        if (row.share == TWO_IN_THREE) def.drop = DropTable{1, {{{name}, 3}, {{row.drop}, {}}}};
        content.register_node(name, def);
    }
    for (const char* tuff : {"oldstone:tuff", "oldstone:rhyolitic_tuff"})
        content.override_item(tuff, [](ItemDef& def) { def.legacy_mineral = true; });
    // Replaces the single tile that tiles() gave these two nodes. The type facedir stores the
    // direction in param2, so that the plastered front can face different ways.
    for (const auto& [name, wall] : {std::pair{"oldstone:cobble_with_plaster", "default_cobble.png"},
                                     std::pair{"oldstone:chalked_bricks_with_plaster", "oldstone_chalked_bricks.png"}})
        content.override_item(name, [wall](ItemDef& def) {
            def.tiles = plastered(wall);
            def.paramtype2 = ParamType2::facedir;
        });
}

// The same definition serves twice. The plain glass must be registered before the changes below,
// or it would glow as well.
void Oldstone::register_glass() {
    for (const GlassRow& row : GLASS) {
        const std::string name = row.name;
        ItemDef def;
        def.description = row.description;
        def.drawtype = DrawType::glasslike;
        def.use_texture_alpha = "clip";
        def.tiles = {"oldstone_" + name + ".png"};
        def.paramtype = ParamType::light;
        def.sunlight_propagates = true;
        def.groups = parse_groups("cracky 3, oddly_breakable_by_hand 3, not_cuttable 1");
        def.sounds = node_sound_glass_defaults();
        engine_.content.register_node("oldstone:" + name, def);

        // The glowing glass keeps the tiles, groups and sounds of the plain one. It differs in its
        // description, its inventory image and its light.
        const std::string glow = "oldstone_glow_" + name + ".png";
        def.description = row.glowing;
        def.inventory_image = cube_image(glow, glow, glow);
        def.light_source = Default::LIGHT_MAX - 3;
        engine_.content.register_node("oldstone:glow_" + name, def);
    }
}

}  // namespace hearthvale
