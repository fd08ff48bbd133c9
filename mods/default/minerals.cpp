// Stones, soils and ores.
#include "engine/content/registry.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// The kind reaches the engine only as the flags that `block` derives from it. GROUND is the
// default of a row, so a row that stops before this column can be cut by caves.
enum Kind {
    GROUND,  // caves cut through it
    NATURAL_STONE,
    MADE,   // caves leave it alone
    BRICK,  // made, and always placed with the same facing
};

// One row describes a node that looks the same on every face. The tables fill the fields by
// position, so a new field belongs at the end, and a row that sets a late field has to spell out
// those before it. The sandstone row stops after `drop` and so gets GROUND and stone sounds.
struct MineralRow {
    const char* name;
    const char* description;
    // A `^` lays the second picture over the first: the ores are a mineral drawn over
    // `default_stone.png`.
    const char* texture;
    // Pairs of a group and its rating, parted by commas, which `parse_groups` reads. In "cracky 3,
    // stone 1" the node has rating 3 in `cracky` and 1 in `stone`.
    const char* groups;
    // May carry a count after the name, as in "default:clay_lump 4".
    const char* drop;  // nullptr: the node itself
    Kind kind = GROUND;
    // The function itself, not its result: `block` calls it when the node is registered.
    SoundBuilder sounds = node_sound_stone_defaults;
};

// clang-format off
constexpr MineralRow STONES[] = {
    {"default:stone", "Stone", "default_stone.png", "cracky 3, stone 1", "default:cobble", NATURAL_STONE},
    {"default:cobble", "Cobblestone", "default_cobble.png", "cracky 3, stone 2", nullptr, MADE},
    {"default:stonebrick", "Stone Brick", "default_stone_brick.png", "cracky 2, stone 1", nullptr, BRICK},
    {"default:stone_block", "Stone Block", "default_stone_block.png", "cracky 2, stone 1", nullptr, MADE},
    {"default:mossycobble", "Mossy Cobblestone", "default_mossycobble.png", "cracky 3, stone 1", nullptr, MADE},
    {"default:desert_stone", "Desert Stone", "default_desert_stone.png", "cracky 3, stone 1", "default:desert_cobble", NATURAL_STONE},
    {"default:desert_cobble", "Desert Cobblestone", "default_desert_cobble.png", "cracky 3, stone 2", nullptr, MADE},
    {"default:desert_stonebrick", "Desert Stone Brick", "default_desert_stone_brick.png", "cracky 2, stone 1", nullptr, BRICK},
    {"default:desert_stone_block", "Desert Stone Block", "default_desert_stone_block.png", "cracky 2, stone 1", nullptr, MADE},
    {"default:sandstone", "Sandstone", "default_sandstone.png", "crumbly 1, cracky 3", nullptr},
    {"default:sandstonebrick", "Sandstone Brick", "default_sandstone_brick.png", "cracky 2", nullptr, BRICK},
    {"default:sandstone_block", "Sandstone Block", "default_sandstone_block.png", "cracky 2", nullptr, MADE},
    {"default:desert_sandstone", "Desert Sandstone", "default_desert_sandstone.png", "crumbly 1, cracky 3", nullptr},
    {"default:desert_sandstone_brick", "Desert Sandstone Brick", "default_desert_sandstone_brick.png", "cracky 2", nullptr, BRICK},
    {"default:desert_sandstone_block", "Desert Sandstone Block", "default_desert_sandstone_block.png", "cracky 2", nullptr, MADE},
    {"default:silver_sandstone", "Silver Sandstone", "default_silver_sandstone.png", "crumbly 1, cracky 3", nullptr},
    {"default:silver_sandstone_brick", "Silver Sandstone Brick", "default_silver_sandstone_brick.png", "cracky 2", nullptr, BRICK},
    {"default:silver_sandstone_block", "Silver Sandstone Block", "default_silver_sandstone_block.png", "cracky 2", nullptr, MADE},
    {"default:obsidian", "Obsidian", "default_obsidian.png", "cracky 1, level 2", nullptr},
    {"default:obsidianbrick", "Obsidian Brick", "default_obsidian_brick.png", "cracky 1, level 2", nullptr, BRICK},
    {"default:obsidian_block", "Obsidian Block", "default_obsidian_block.png", "cracky 1, level 2", nullptr, MADE},
};

// The ores proper name no kind, so they are GROUND like the rock around them. `default:mese` does
// the same although it is a full block, because ores.cpp also scatters it in the rock; the other
// blocks here are MADE.
constexpr MineralRow ORES[] = {
    {"default:stone_with_coal", "Coal Ore", "default_stone.png^default_mineral_coal.png", "cracky 3", "default:coal_lump"},
    {"default:coalblock", "Coal Block", "default_coal_block.png", "cracky 3", nullptr, MADE},
    {"default:stone_with_iron", "Iron Ore", "default_stone.png^default_mineral_iron.png", "cracky 2", "default:iron_lump"},
    {"default:steelblock", "Steel Block", "default_steel_block.png", "cracky 1, level 2", nullptr, MADE, node_sound_metal_defaults},
    {"default:stone_with_copper", "Copper Ore", "default_stone.png^default_mineral_copper.png", "cracky 2", "default:copper_lump"},
    {"default:copperblock", "Copper Block", "default_copper_block.png", "cracky 1, level 2", nullptr, MADE, node_sound_metal_defaults},
    {"default:stone_with_tin", "Tin Ore", "default_stone.png^default_mineral_tin.png", "cracky 2", "default:tin_lump"},
    {"default:tinblock", "Tin Block", "default_tin_block.png", "cracky 1, level 2", nullptr, MADE, node_sound_metal_defaults},
    {"default:bronzeblock", "Bronze Block", "default_bronze_block.png", "cracky 1, level 2", nullptr, MADE, node_sound_metal_defaults},
    {"default:stone_with_mese", "Mese Ore", "default_stone.png^default_mineral_mese.png", "cracky 1", "default:mese_crystal"},
    {"default:mese", "Mese Block", "default_mese_block.png", "cracky 1, level 2", nullptr},
    {"default:stone_with_gold", "Gold Ore", "default_stone.png^default_mineral_gold.png", "cracky 2", "default:gold_lump"},
    {"default:goldblock", "Gold Block", "default_gold_block.png", "cracky 1", nullptr, MADE, node_sound_metal_defaults},
    {"default:stone_with_diamond", "Diamond Ore", "default_stone.png^default_mineral_diamond.png", "cracky 1", "default:diamond"},
    {"default:diamondblock", "Diamond Block", "default_diamond_block.png", "cracky 1, level 3", nullptr, MADE},
};

// Every row names its kind, even GROUND, because the sounds come after it. The two ices share a
// texture and differ in kind: caves leave `default:ice` alone but cut `default:cave_ice`, which
// drops the ordinary ice and is kept out of the creative inventory.
constexpr MineralRow SOFT[] = {
    {"default:dirt", "Dirt", "default_dirt.png", "crumbly 3, soil 1", nullptr, GROUND, node_sound_dirt_defaults},
    {"default:dry_dirt", "Savanna Dirt", "default_dry_dirt.png", "crumbly 3, soil 1", nullptr, GROUND, node_sound_dirt_defaults},
    {"default:permafrost", "Permafrost", "default_permafrost.png", "cracky 3", nullptr, GROUND, node_sound_dirt_defaults},
    {"default:sand", "Sand", "default_sand.png", "crumbly 3, falling_node 1, sand 1", nullptr, GROUND, node_sound_sand_defaults},
    {"default:desert_sand", "Desert Sand", "default_desert_sand.png", "crumbly 3, falling_node 1, sand 1", nullptr, GROUND, node_sound_sand_defaults},
    {"default:silver_sand", "Silver Sand", "default_silver_sand.png", "crumbly 3, falling_node 1, sand 1", nullptr, GROUND, node_sound_sand_defaults},
    {"default:gravel", "Gravel", "default_gravel.png", "crumbly 2, falling_node 1", nullptr, GROUND, node_sound_gravel_defaults},
    {"default:clay", "Clay", "default_clay.png", "crumbly 3", "default:clay_lump 4", GROUND, node_sound_dirt_defaults},
    {"default:snow", "Snow", "default_snow.png", "crumbly 3, falling_node 1, snowy 1", nullptr, GROUND, node_sound_snow_defaults},
    {"default:snowblock", "Snow Block", "default_snow.png", "crumbly 3, cools_lava 1, snowy 1", nullptr, GROUND, node_sound_snow_defaults},
    {"default:ice", "Ice", "default_ice.png", "cracky 3, cools_lava 1, slippery 3", nullptr, MADE, node_sound_ice_defaults},
    {"default:cave_ice", "Cave Ice", "default_ice.png", "cracky 3, cools_lava 1, slippery 3, not_in_creative_inventory 1", "default:ice", GROUND, node_sound_ice_defaults},
};
// clang-format on

// A soil under a cover such as grass. The cover is the texture on top, and its edge lies over the soil at the sides.
struct CoveredRow {
    const char* name;
    const char* description;
    // May itself be a stack of pictures, as with the footprint over the grass.
    const char* top;
    // Shown whole on the underside, and beneath `edge` at the sides.
    const char* soil;
    const char* edge;
    const char* groups;
    const char* drop;
    const char* footstep;  // nullptr: that of `sounds`
    // The loudness of `footstep`. It is not read when `footstep` is nullptr.
    double gain = 0;
    bool edge_repeats = false;  // the side texture also repeats vertically
    // Supplies the sounds that the row does not set itself. Permafrost with stones is the one row
    // that changes it, and it has no footstep of its own.
    SoundBuilder sounds = node_sound_dirt_defaults;
};

// clang-format off
constexpr CoveredRow COVERED[] = {
    {"default:dirt_with_grass", "Dirt with Grass", "default_grass.png", "default_dirt.png", "default_grass_side.png",
     "crumbly 3, soil 1, spreading_dirt_type 1", "default:dirt", "default_grass_footstep", 0.25},
    {"default:dirt_with_grass_footsteps", "Dirt with Grass and Footsteps", "default_grass.png^default_footprint.png", "default_dirt.png", "default_grass_side.png",
     "crumbly 3, soil 1, not_in_creative_inventory 1", "default:dirt", "default_grass_footstep", 0.25},
    {"default:dirt_with_dry_grass", "Dirt with Savanna Grass", "default_dry_grass.png", "default_dirt.png", "default_dry_grass_side.png",
     "crumbly 3, soil 1, spreading_dirt_type 1", "default:dirt", "default_grass_footstep", 0.4},
    {"default:dirt_with_snow", "Dirt with Snow", "default_snow.png", "default_dirt.png", "default_snow_side.png",
     "crumbly 3, soil 1, spreading_dirt_type 1, snowy 1", "default:dirt", "default_snow_footstep", 0.2},
    {"default:dirt_with_rainforest_litter", "Dirt with Rainforest Litter", "default_rainforest_litter.png", "default_dirt.png", "default_rainforest_litter_side.png",
     "crumbly 3, soil 1, spreading_dirt_type 1", "default:dirt", "default_grass_footstep", 0.4},
    {"default:dirt_with_coniferous_litter", "Dirt with Coniferous Litter", "default_coniferous_litter.png", "default_dirt.png", "default_coniferous_litter_side.png",
     "crumbly 3, soil 1, spreading_dirt_type 1", "default:dirt", "default_grass_footstep", 0.4},
    {"default:dry_dirt_with_dry_grass", "Savanna Dirt with Savanna Grass", "default_dry_grass.png", "default_dry_dirt.png", "default_dry_grass_side.png",
     "crumbly 3, soil 1", "default:dry_dirt", "default_grass_footstep", 0.4},
    {"default:permafrost_with_stones", "Permafrost with Stones", "default_permafrost.png^default_stones.png", "default_permafrost.png", "default_stones_side.png",
     "cracky 3", nullptr, nullptr, 0, true, node_sound_gravel_defaults},
    {"default:permafrost_with_moss", "Permafrost with Moss", "default_moss.png", "default_permafrost.png", "default_moss_side.png",
     "cracky 3", nullptr, "default_grass_footstep", 0.25},
};
// clang-format on

ItemDef block(const MineralRow& row) {
    // Turns a row into a definition and registers nothing, so `register_minerals` can use it for
    // three tables. What the columns can't express, such as light or a drop with chances, is added
    // there by overrides.
    ItemDef def;
    def.description = translate(row.description);
    def.tiles = {row.texture};
    def.groups = parse_groups(row.groups);
    // Without a drop in the row the field keeps its default, under which the node drops itself.
    // The test also keeps a null pointer from being used as a text.
    if (row.drop) def.drop = row.drop;
    def.sounds = row.sounds({});
    def.legacy_mineral = row.kind == NATURAL_STONE;
    // Natural stone is ground as well, so caves cut both kinds. MADE and BRICK are left whole.
    def.is_ground_content = row.kind == GROUND || row.kind == NATURAL_STONE;
    if (row.kind == BRICK) {
        // The node can store a facing, but the fixed `place_param2` of 0 gives each placed brick
        // the same one, so the pattern of a wall lines up.
        def.paramtype2 = ParamType2::facedir;
        def.place_param2 = 0;
    }
    return def;
}

// The counterpart of `block` for soils whose top, bottom and sides differ.
ItemDef covered_soil(const CoveredRow& row) {
    ItemDef def;
    def.description = translate(row.description);
    // The `std::string` is needed because two plain character pointers can't be joined with `+`.
    // Dirt with grass gets "default_dirt.png^default_grass_side.png".
    Tile side(std::string(row.soil) + "^" + row.edge);
    // The edge belongs at the upper rim of the side, so the picture must not be repeated downwards
    // unless the row allows it. Only permafrost with stones does.
    if (!row.edge_repeats) side.tileable_vertical = false;
    // The order is fixed: top, bottom, then the sides.
    def.tiles = {row.top, row.soil, side};
    def.groups = parse_groups(row.groups);
    if (row.drop) def.drop = row.drop;
    // Only the footstep is ever set here. It goes through the row's builder, which supplies the
    // other sounds, so grass sounds like dirt except underfoot, where it plays
    // `default_grass_footstep` at 0.25.
    NodeSounds own;
    if (row.footstep) own.footstep = Sound{row.footstep, row.gain};
    def.sounds = row.sounds(node_sounds(own));
    return def;
}

}  // namespace

// Registers the rows of all four tables first and then adjusts single nodes. The overrides and the
// two ids looked up below name nodes from these tables, so they have to stay after the loops.
void register_minerals(Default& default_) {
    Registry& content = default_.engine.content;
    Map& map = default_.engine.map;

    for (const MineralRow& row : STONES) content.register_node(row.name, block(row));
    for (const MineralRow& row : SOFT) content.register_node(row.name, block(row));
    for (const CoveredRow& row : COVERED) content.register_node(row.name, covered_soil(row));
    for (const MineralRow& row : ORES) content.register_node(row.name, block(row));

    // Replaces the plain drop of the row. The limit of 1 lets one entry drop: flint has a rarity
    // of 16 and is listed first, and gravel has no rarity, so it is what falls when flint does
    // not. With gravel in front, flint would not get its turn.
    content.override_item("default:gravel", [](ItemDef& def) {
        def.drop = DropTable{1, {{{"default:flint"}, 16}, {{"default:gravel"}, {}}}};
    });
    // Rows have no column for the param type, so both ices get theirs here and keep light in it.
    for (const char* ice : {"default:ice", "default:cave_ice"})
        content.override_item(ice, [](ItemDef& def) { def.paramtype = ParamType::light; });
    // Mese glows faintly, with a light of 3.
    content.override_item("default:mese", [](ItemDef& def) {
        def.paramtype = ParamType::light;
        def.light_source = 3;
    });

    // Snow that is placed on grass covers it.
    const NodeId grass = content.id("default:dirt_with_grass"), snowy = content.id("default:dirt_with_snow");
    // Shared by the snow layer and the snow block. The ids are captured by value because the
    // function is called long after `register_minerals` has returned. Only
    // `default:dirt_with_grass` is changed; dirt with savanna grass or litter under the snow stays
    // as it is.
    const auto cover_grass = [&map, grass, snowy](Pos pos) {
        if (map.get(pos.below()).id == grass) map.set(pos.below(), snowy);
    };
    content.override_item("default:snowblock", [&](ItemDef& def) { def.on_construct = cover_grass; });
    content.override_item("default:snow", [&](ItemDef& def) {
        def.on_construct = cover_grass;
        // In the hand and the inventory the layer is shown as a snowball instead of a thin slab.
        def.inventory_image = def.wield_image = "default_snowball.png";
        def.drawtype = DrawType::nodebox;
        def.paramtype = ParamType::light;
        // Another node can be placed into the layer without digging it first, and liquids may flow
        // into it.
        def.buildable_to = def.floodable = true;
        // The drawn layer reaches from -0.5 to -0.25, a quarter of a node.
        def.node_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, -0.25, 0.5}});
        // The top for collisions is -6/16 = -0.375, so the solid part is an eighth of a node high
        // and whoever walks on it sinks an eighth into the visible snow.
        def.collision_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, -6.0 / 16, 0.5}});
    });
}

}  // namespace hearthvale
