/*
 * Registers the built-in materials when the constructor of Stairs calls register_materials(). Most
 * of them are rows of a table with one texture for the whole shape, and each row yields a stair,
 * two corner stairs and a slab through register_stair_and_slab(). The two kinds of glass follow
 * separately, because each of their shapes needs its own list of images. In both cases the subname
 * serves twice: it ends the names of the new nodes and, after "default:", names the full block
 * they are derived from.
 */
#include "mods/default/sounds.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {
namespace {

// Gives the bare true at the end of a row a readable name.
constexpr bool WORLD_ALIGNED = true;

// The rows are filled by position. One that needs worldaligntex must therefore spell out its
// sounds too, even if they are the stone default, while a row such as "stonebrick" can leave both
// out.
struct Row {
    const char* subname;
    const char* groups;
    const char* texture;
    const char* description;  // followed by " Stair" or " Slab"
    SoundBuilder sounds = node_sound_stone_defaults;
    bool worldaligntex = false;
};

// Group lists that several rows share, in the text form that parse_groups() reads. A row with its
// own mix writes it out, as "goldblock" does, which has cracky 1 without the level of METAL.
constexpr const char* WOOD = "choppy 2, oddly_breakable_by_hand 2, flammable 2";
constexpr const char* SOFT_WOOD = "choppy 3, oddly_breakable_by_hand 2, flammable 3";
constexpr const char* METAL = "cracky 1, level 2";

// clang-format off
constexpr Row MATERIALS[] = {
    {"wood", WOOD, "default_wood.png", "Wooden", node_sound_wood_defaults},
    {"junglewood", WOOD, "default_junglewood.png", "Jungle Wood", node_sound_wood_defaults},
    {"pine_wood", SOFT_WOOD, "default_pine_wood.png", "Pine Wood", node_sound_wood_defaults},
    {"acacia_wood", WOOD, "default_acacia_wood.png", "Acacia Wood", node_sound_wood_defaults},
    {"aspen_wood", SOFT_WOOD, "default_aspen_wood.png", "Aspen Wood", node_sound_wood_defaults},
    {"stone", "cracky 3", "default_stone.png", "Stone", node_sound_stone_defaults, WORLD_ALIGNED},
    {"cobble", "cracky 3", "default_cobble.png", "Cobblestone", node_sound_stone_defaults, WORLD_ALIGNED},
    {"mossycobble", "cracky 3", "default_mossycobble.png", "Mossy Cobblestone", node_sound_stone_defaults, WORLD_ALIGNED},
    {"stonebrick", "cracky 2", "default_stone_brick.png", "Stone Brick"},
    {"stone_block", "cracky 2", "default_stone_block.png", "Stone Block", node_sound_stone_defaults, WORLD_ALIGNED},
    {"desert_stone", "cracky 3", "default_desert_stone.png", "Desert Stone", node_sound_stone_defaults, WORLD_ALIGNED},
    {"desert_cobble", "cracky 3", "default_desert_cobble.png", "Desert Cobblestone", node_sound_stone_defaults, WORLD_ALIGNED},
    {"desert_stonebrick", "cracky 2", "default_desert_stone_brick.png", "Desert Stone Brick"},
    {"desert_stone_block", "cracky 2", "default_desert_stone_block.png", "Desert Stone Block", node_sound_stone_defaults, WORLD_ALIGNED},
    {"sandstone", "crumbly 1, cracky 3", "default_sandstone.png", "Sandstone", node_sound_stone_defaults, WORLD_ALIGNED},
    {"sandstonebrick", "cracky 2", "default_sandstone_brick.png", "Sandstone Brick"},
    {"sandstone_block", "cracky 2", "default_sandstone_block.png", "Sandstone Block", node_sound_stone_defaults, WORLD_ALIGNED},
    {"desert_sandstone", "crumbly 1, cracky 3", "default_desert_sandstone.png", "Desert Sandstone", node_sound_stone_defaults, WORLD_ALIGNED},
    {"desert_sandstone_brick", "cracky 2", "default_desert_sandstone_brick.png", "Desert Sandstone Brick"},
    {"desert_sandstone_block", "cracky 2", "default_desert_sandstone_block.png", "Desert Sandstone Block", node_sound_stone_defaults, WORLD_ALIGNED},
    {"silver_sandstone", "crumbly 1, cracky 3", "default_silver_sandstone.png", "Silver Sandstone", node_sound_stone_defaults, WORLD_ALIGNED},
    {"silver_sandstone_brick", "cracky 2", "default_silver_sandstone_brick.png", "Silver Sandstone Brick"},
    {"silver_sandstone_block", "cracky 2", "default_silver_sandstone_block.png", "Silver Sandstone Block", node_sound_stone_defaults, WORLD_ALIGNED},
    {"obsidian", METAL, "default_obsidian.png", "Obsidian", node_sound_stone_defaults, WORLD_ALIGNED},
    {"obsidianbrick", METAL, "default_obsidian_brick.png", "Obsidian Brick"},
    {"obsidian_block", METAL, "default_obsidian_block.png", "Obsidian Block", node_sound_stone_defaults, WORLD_ALIGNED},
    {"brick", "cracky 3", "default_brick.png", "Brick"},
    {"steelblock", METAL, "default_steel_block.png", "Steel Block", node_sound_metal_defaults, WORLD_ALIGNED},
    {"tinblock", METAL, "default_tin_block.png", "Tin Block", node_sound_metal_defaults, WORLD_ALIGNED},
    {"copperblock", METAL, "default_copper_block.png", "Copper Block", node_sound_metal_defaults, WORLD_ALIGNED},
    {"bronzeblock", METAL, "default_bronze_block.png", "Bronze Block", node_sound_metal_defaults, WORLD_ALIGNED},
    {"goldblock", "cracky 1", "default_gold_block.png", "Gold Block", node_sound_metal_defaults, WORLD_ALIGNED},
    {"ice", "cracky 3, cools_lava 1, slippery 3", "default_ice.png", "Ice", node_sound_ice_defaults, WORLD_ALIGNED},
    {"snowblock", "crumbly 3, cools_lava 1, snowy 1", "default_snow.png", "Snow Block", node_sound_snow_defaults, WORLD_ALIGNED},
};
// clang-format on

}  // namespace

void Stairs::register_materials() {
    for (const Row& row : MATERIALS) {
        // The row with "Wooden" gives "Wooden Stair" and "Wooden Slab".
        const std::string stair = std::string(row.description) + " Stair",
                          slab = std::string(row.description) + " Slab";
        // For the subname "wood" the full block is "default:wood". A subname that matches no such
        // block would leave register_shape() without a source for the alpha setting. The single
        // image covers all six faces, since the last tile of a list is used for the faces that
        // remain.
        const StairMaterial material{.subname = row.subname,
                                     .recipeitem = std::string("default:") + row.subname,
                                     .groups = parse_groups(row.groups),
                                     .images = {row.texture},
                                     .sounds = row.sounds({}),
                                     .worldaligntex = row.worldaligntex};
        // All four texts are translated as whole phrases. Leaving out the last two would put an
        // English "Inner " or "Outer " in front of a stair name that is already translated.
        register_stair_and_slab(material, translate(stair), translate(slab), translate("Inner " + stair),
                                translate("Outer " + stair));
    }

    // Textures of glass show the edges of the pane, so the faces of each shape need different ones.
    const auto glass = [this](const std::string& subname, const char* groups, const std::string& word) {
        // For "obsidian_glass" these are "default_obsidian_glass.png" and
        // "stairs_obsidian_glass_split.png". The other names below are built in the same way, so a
        // new kind of glass needs all of these textures.
        const std::string full = "default_" + subname + ".png", split = "stairs_" + subname + "_split.png";
        const std::string side = "stairs_" + subname + "_stairside.png";
        const std::string outer = "stairs_" + subname + "_outer_stairside.png";
        // Captures by reference, which holds because it is used only while the outer call runs.
        const auto material = [&](std::vector<Tile> images) {
            return StairMaterial{subname, "default:" + subname, parse_groups(groups), std::move(images),
                                 node_sound_glass_defaults()};
        };
        const std::string stair = word + " Stair";
        // Images go in the order top, bottom, right, left, back, front. The back of a stair is a
        // full square, its top and front are split by the step, and the right side is the left one
        // mirrored.
        register_stair(material({split, full, side + "^[transformFX", side, full, split}), translate(stair));
        // Three images are enough: the third, split one serves all four sides, while top and
        // bottom are full squares.
        register_slab(material({full, full, split}), translate(word + " Slab"));
        // An inner corner is closed at the left and the back, so those faces are full like the
        // bottom, and the step shows on the right and the front. The empty description is not
        // used, because a full one is given.
        register_stair_inner(material({side + "^[transformR270", full, side + "^[transformFX", full, full, side}), "",
                             translate("Inner " + stair));
        // No side of an outer corner is a full square, so only the bottom has the plain texture.
        // The right and front sides, from which the raised quarter is set back, share the outer
        // image.
        register_stair_outer(material({side + "^[transformR90", full, outer, side, side + "^[transformR90", outer}), "",
                             translate("Outer " + stair));
    };
    glass("glass", "cracky 3, oddly_breakable_by_hand 3", "Glass");
    glass("obsidian_glass", "cracky 3", "Obsidian Glass");
}

}  // namespace hearthvale
