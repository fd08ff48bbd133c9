// 43 biomes in twelve climates. The biomes of a climate cover all heights without a gap.
#include "engine/terrain/terrain.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// The nodes that `biome` copies into a definition for its dungeons. Three of the four sets below
// leave `alternative` empty.
struct Dungeon {
    const char* wall;
    const char* alternative;
    const char* stair;
};
constexpr Dungeon COBBLE{"default:cobble", "default:mossycobble", "stairs:stair_cobble"};
constexpr Dungeon DESERT_STONE{"default:desert_stone", "", "stairs:stair_desert_stone"};
constexpr Dungeon SANDSTONE{"default:sandstonebrick", "", "stairs:stair_sandstone_block"};
constexpr Dungeon ICE{"default:ice", "", "stairs:stair_ice"};

// One layer of a climate. Both heights belong to it: "tundra" ends at 46 and "tundra_highland"
// starts at 47. The table fills these fields by position, so a field that is moved or inserted
// shifts the meaning of the rows.
struct BiomeRow {
    const char* name;
    int y_min;
    int y_max;
    const char* dust;
    const char* top;  // one node thick
    const char* filler;
    // Unlike the depths of top and riverbed, this one isn't derived from the node, so a row with
    // an empty filler gives 0 itself, as "tundra_highland" does.
    int depth_filler;
    const char* riverbed;  // two nodes thick
    // From here on, a row may stop early and take the defaults. One that sets a stone must still
    // spell out the blend before it, hence the 0 in the row of "icesheet".
    int vertical_blend = 0;
    const char* stone = "";
    // A reference, so it must name something that lives as long as the row. The constants above
    // do. A row that leaves it out gets cobble dungeons.
    const Dungeon& dungeon = COBBLE;
};

// The biomes of a climate share one point of heat and humidity, so height is what separates them.
struct Climate {
    const char* name;
    double heat;
    double humidity;
    std::vector<BiomeRow> biomes;  // `register_biomes` adds the one that ends in "_under"
};

// The lowest height of the ocean biomes. The layer that `register_biomes` adds below them ends at
// `OCEAN_FLOOR - 1`, which is -256, so the two still meet without gap or overlap when this value
// changes.
constexpr int OCEAN_FLOOR = -255;

// clang-format off
const Climate CLIMATES[] = {
    {"icesheet", 0, 73, {
        {"icesheet", -8, TOP, "default:snowblock", "default:snowblock", "default:snowblock", 3, "default:gravel", 0, "default:cave_ice", ICE},
        {"icesheet_ocean", OCEAN_FLOOR, -9, "default:snowblock", "default:sand", "default:sand", 3, ""}}},
    {"tundra", 0, 40, {
        {"tundra_highland", 47, TOP, "default:snow", "", "", 0, "default:gravel"},
        {"tundra", 2, 46, "", "default:permafrost_with_stones", "default:permafrost", 1, "default:gravel", 4},
        {"tundra_beach", -3, 1, "", "default:gravel", "default:gravel", 2, "default:gravel", 1},
        {"tundra_ocean", OCEAN_FLOOR, -4, "", "default:sand", "default:sand", 3, "default:gravel", 1}}},
    {"taiga", 25, 70, {
        {"taiga", 4, TOP, "default:snow", "default:dirt_with_snow", "default:dirt", 3, "default:sand"},
        {"taiga_ocean", OCEAN_FLOOR, 3, "default:snow", "default:sand", "default:sand", 3, "default:sand", 1}}},
    {"snowy_grassland", 20, 35, {
        {"snowy_grassland", 4, TOP, "default:snow", "default:dirt_with_snow", "default:dirt", 1, "default:sand"},
        {"snowy_grassland_ocean", OCEAN_FLOOR, 3, "default:snow", "default:sand", "default:sand", 3, "default:sand", 1}}},
    {"grassland", 50, 35, {
        {"grassland", 6, TOP, "", "default:dirt_with_grass", "default:dirt", 1, "default:sand"},
        {"grassland_dunes", 4, 5, "", "default:sand", "default:sand", 2, "default:sand", 1},
        {"grassland_ocean", OCEAN_FLOOR, 3, "", "default:sand", "default:sand", 3, "default:sand"}}},
    {"coniferous_forest", 45, 70, {
        {"coniferous_forest", 6, TOP, "", "default:dirt_with_coniferous_litter", "default:dirt", 3, "default:sand"},
        {"coniferous_forest_dunes", 4, 5, "", "default:sand", "default:sand", 3, "default:sand", 1},
        {"coniferous_forest_ocean", OCEAN_FLOOR, 3, "", "default:sand", "default:sand", 3, "default:sand"}}},
    {"deciduous_forest", 60, 68, {
        {"deciduous_forest", 1, TOP, "", "default:dirt_with_grass", "default:dirt", 3, "default:sand"},
        {"deciduous_forest_shore", -1, 0, "", "default:dirt", "default:dirt", 3, "default:sand"},
        {"deciduous_forest_ocean", OCEAN_FLOOR, -2, "", "default:sand", "default:sand", 3, "default:sand", 1}}},
    {"desert", 92, 16, {
        {"desert", 4, TOP, "", "default:desert_sand", "default:desert_sand", 1, "default:sand", 0, "default:desert_stone", DESERT_STONE},
        {"desert_ocean", OCEAN_FLOOR, 3, "", "default:sand", "default:sand", 3, "default:sand", 1, "default:desert_stone", DESERT_STONE}}},
    {"sandstone_desert", 60, 0, {
        {"sandstone_desert", 4, TOP, "", "default:sand", "default:sand", 1, "default:sand", 0, "default:sandstone", SANDSTONE},
        {"sandstone_desert_ocean", OCEAN_FLOOR, 3, "", "default:sand", "default:sand", 3, "default:sand", 0, "default:sandstone", SANDSTONE}}},
    {"cold_desert", 40, 0, {
        {"cold_desert", 4, TOP, "", "default:silver_sand", "default:silver_sand", 1, "default:sand"},
        {"cold_desert_ocean", OCEAN_FLOOR, 3, "", "default:sand", "default:sand", 3, "default:sand", 1}}},
    {"savanna", 89, 42, {
        {"savanna", 1, TOP, "", "default:dry_dirt_with_dry_grass", "default:dry_dirt", 1, "default:sand"},
        {"savanna_shore", -1, 0, "", "default:dry_dirt", "default:dry_dirt", 3, "default:sand"},
        {"savanna_ocean", OCEAN_FLOOR, -2, "", "default:sand", "default:sand", 3, "default:sand", 1}}},
    {"rainforest", 86, 65, {
        {"rainforest", 1, TOP, "", "default:dirt_with_rainforest_litter", "default:dirt", 3, "default:sand"},
        {"rainforest_swamp", -1, 0, "", "default:dirt", "default:dirt", 3, "default:sand"},
        {"rainforest_ocean", OCEAN_FLOOR, -2, "", "default:sand", "default:sand", 3, "default:sand", 1}}},
};
// clang-format on

BiomeDef biome(const Climate& climate, const BiomeRow& row) {
    BiomeDef def;
    def.name = row.name;
    def.node_dust = row.dust;
    def.node_top = row.top;
    // The depth follows from the node: "tundra_highland" has no top and gets 0, while "tundra"
    // gets 1.
    def.depth_top = def.node_top.empty() ? 0 : 1;
    def.node_filler = row.filler;
    def.depth_filler = row.depth_filler;
    def.node_stone = row.stone;
    def.node_riverbed = row.riverbed;
    // Likewise, "icesheet_ocean" has no riverbed and gets 0, the other rows of the table get 2.
    def.depth_riverbed = def.node_riverbed.empty() ? 0 : 2;
    def.node_dungeon = row.dungeon.wall;
    def.node_dungeon_alt = row.dungeon.alternative;
    def.node_dungeon_stair = row.dungeon.stair;
    def.vertical_blend = row.vertical_blend;
    def.y_min = row.y_min;
    def.y_max = row.y_max;
    def.heat_point = climate.heat;
    def.humidity_point = climate.humidity;
    // This goes by the ending of the name, so it takes in "tundra_ocean" but not "tundra_beach".
    // Renaming a row can change what fills its caves.
    if (def.name.ends_with("_ocean")) def.node_cave_liquid = {"default:water_source"};
    // The beginning of the name also matches "icesheet_ocean" and the added "icesheet_under", for
    // which `register_biomes` has to undo this.
    if (def.name.starts_with("icesheet")) {
        def.node_water_top = "default:ice";
        def.depth_water_top = 10;
    }
    // Here the whole name must match, so the rivers of "icesheet_ocean" keep the default.
    if (def.name == "icesheet") def.node_river_water = "default:ice";
    return def;
}

}  // namespace

void register_biomes(Default& default_) {
    for (const Climate& climate : CLIMATES) {
        for (const BiomeRow& row : climate.biomes) default_.engine.terrain.add(biome(climate, row));
        // The row below holds a bare pointer into this string, so it needs a variable that lives
        // until the biome has been added.
        const std::string name = std::string(climate.name) + "_under";
        // For "tundra" this gives "tundra_under" from `BOTTOM` to -256, with the heat and humidity
        // of its climate. The empty nodes make the depths of top, filler and riverbed 0, and the
        // dungeon falls back to cobble, even below a desert.
        BiomeDef under = biome(climate, {name.c_str(), BOTTOM, OCEAN_FLOOR - 1, "", "", "", 0, ""});
        under.node_cave_liquid = {"default:water_source", "default:lava_source"};
        // Takes back the ice that `biome` gives to names starting with "icesheet". For the other
        // climates this changes nothing.
        under.node_water_top.clear();
        under.depth_water_top = 0;
        default_.engine.terrain.add(under);
    }
}

}  // namespace hearthvale
