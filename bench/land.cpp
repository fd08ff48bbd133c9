/*
 * Fills a terrain with biomes, ores and plants from constant tables, then registers simple nodes
 * for the names that these use and the registry lacks. add_biomes, add_ores and add_plants turn
 * table rows into definitions and hand them to the terrain. register_land then reads the
 * definitions back, gathers their node names in a set and passes these to add_node, which derives
 * a node's properties from parts of its name. The tables are tied together by names alone: a
 * plant's biome has to match a name that add_biomes builds.
 */
#include "bench/land.h"

#include <algorithm>
#include <set>

#include "engine/terrain/schematic.h"

namespace hearthvale {
namespace {

using Names = std::vector<std::string>;
constexpr int TOP = 31000, BOTTOM = -31000;

// A climate: its ground, and how high its shore and its sea reach.
struct Climate {
    const char* name;
    double heat, humidity;
    // An empty shore_name means that the land meets the sea without a shore, and an empty dust
    // that nothing covers the ground.
    const char *top, *filler, *shore_name, *shore, *stone, *dust;
    // The shore gets the heights between these two. A row without a shore must keep land_min =
    // sea_max + 1, or heights without a biome would open up between sea and land.
    int sea_max, land_min;
};
constexpr Climate CLIMATES[] = {
    {"icesheet", 0, 73, "snowblock", "snowblock", "", "", "cave_ice", "snowblock", -9, -8},
    {"tundra", 0, 40, "permafrost_with_stones", "permafrost", "_beach", "gravel", "stone", "", -4, 2},
    {"taiga", 25, 70, "dirt_with_snow", "dirt", "", "", "stone", "snow", 3, 4},
    {"snowy_grassland", 20, 35, "dirt_with_snow", "dirt", "", "", "stone", "snow", 3, 4},
    {"grassland", 50, 35, "dirt_with_grass", "dirt", "_dunes", "sand", "stone", "", 3, 6},
    {"coniferous_forest", 45, 70, "dirt_with_coniferous_litter", "dirt", "_dunes", "sand", "stone", "", 3, 6},
    {"deciduous_forest", 60, 68, "dirt_with_grass", "dirt", "_shore", "dirt", "stone", "", -2, 1},
    {"desert", 92, 16, "desert_sand", "desert_sand", "", "", "desert_stone", "", 3, 4},
    {"sandstone_desert", 60, 0, "sand", "sand", "", "", "sandstone", "", 3, 4},
    {"cold_desert", 40, 0, "silver_sand", "silver_sand", "", "", "stone", "", 3, 4},
    {"savanna", 89, 42, "dry_dirt_with_dry_grass", "dry_dirt", "_shore", "dry_dirt", "stone", "", -2, 1},
    {"rainforest", 86, 65, "dirt_with_rainforest_litter", "dirt", "_swamp", "dirt", "stone", "", -2, 1},
};

struct Scattered {
    const char* ore;
    struct {
        // side is the edge of a cube whose volume becomes clust_scarcity: 8 gives 8 * 8 * 8 = 512.
        int y_min, y_max, side, num_ores, size;
    } bands[3];
};
// The bands of a row do not overlap, so a height takes its ore from one band at most. The lower
// two adjoin, while a stretch below 1025 stays empty: coal has no band from 65 to 1024.
constexpr Scattered SCATTERED[] = {
    {"stone_with_coal", {{1025, TOP, 8, 9, 3}, {-127, 64, 8, 8, 3}, {BOTTOM, -128, 12, 30, 5}}},
    {"stone_with_tin", {{1025, TOP, 10, 5, 3}, {-127, -64, 13, 4, 3}, {BOTTOM, -128, 10, 5, 3}}},
    {"stone_with_copper", {{1025, TOP, 9, 5, 3}, {-127, -64, 12, 4, 3}, {BOTTOM, -128, 9, 5, 3}}},
    {"stone_with_iron", {{1025, TOP, 9, 12, 3}, {-255, -128, 7, 5, 3}, {BOTTOM, -256, 12, 29, 5}}},
    {"stone_with_gold", {{1025, TOP, 13, 5, 3}, {-511, -256, 15, 3, 2}, {BOTTOM, -512, 13, 5, 3}}},
    {"stone_with_mese", {{1025, TOP, 14, 5, 3}, {-1023, -512, 18, 3, 2}, {BOTTOM, -1024, 14, 5, 3}}},
    {"stone_with_diamond", {{1025, TOP, 15, 4, 3}, {-2047, -1024, 17, 4, 3}, {BOTTOM, -2048, 15, 4, 3}}},
    {"mese", {{1025, TOP, 36, 3, 2}, {-4095, -2048, 36, 3, 2}, {BOTTOM, -4096, 28, 5, 3}}},
};

// A plant: its density is a noise, or a fixed share where the spread is 0.
struct Plant {
    const char *name, *on, *biome;
    // With a spread of 0, offset is the share itself, and scale and seed go unused: 0.1, 0, 0, 0
    // gives a fill_ratio of 0.1.
    double offset, scale, spread;
    int seed;
    // Rows may leave out these defaults only from the end, so apple_log spells out 1, TOP and 16
    // to reach its lift of 1.
    int y_min = 1, y_max = TOP;
    int sidelen = 16;
    int lift = 0;
};
// Rows with the same seed and spread share one noise, and the sign of scale decides which side of
// it they grow on. Where that noise is 0.5, pine_tree gets 0.01 + 0.048 * 0.5 = 0.034 and
// small_pine_tree 0.01 - 0.024 = -0.014, so tall and small pines form separate stands.
constexpr Plant PLANS[] = {
    {"apple_tree", "dirt_with_grass", "deciduous_forest", 0.024, 0.015, 250, 2},
    {"apple_log", "dirt_with_grass", "deciduous_forest", 0.0012, 0.0007, 250, 2, 1, TOP, 16, 1},
    {"emergent_jungle_tree", "dirt_with_rainforest_litter", "rainforest", 0, 0.0025, 250, 2685, 1, 32, 80, -4},
    {"jungle_tree", "dirt_with_rainforest_litter", "rainforest", 0.1, 0, 0, 0, 1, TOP, 80},
    {"jungle_tree", "dirt", "rainforest_swamp", 0, -0.1, 200, 354, -1, 0},
    {"jungle_log", "dirt_with_rainforest_litter", "rainforest", 0.005, 0, 0, 0, 1, TOP, 80, 1},
    {"pine_tree", "dirt_with_snow", "taiga", 0.01, 0.048, 250, 2, 4},
    {"pine_tree", "dirt_with_coniferous_litter", "coniferous_forest", 0.01, 0.048, 250, 2, 4},
    {"small_pine_tree", "dirt_with_snow", "taiga", 0.01, -0.048, 250, 2, 4},
    {"small_pine_tree", "dirt_with_coniferous_litter", "coniferous_forest", 0.01, -0.048, 250, 2, 4},
    {"pine_log", "dirt_with_coniferous_litter", "coniferous_forest", 0.0018, 0, 0, 0, 4, TOP, 80, 1},
    {"acacia_tree", "dry_dirt_with_dry_grass", "savanna", 0, 0.002, 250, 2},
    {"acacia_log", "dry_dirt_with_dry_grass", "savanna", 0, 0.001, 250, 2, 1, TOP, 16, 1},
    {"aspen_tree", "dirt_with_grass", "deciduous_forest", 0, -0.015, 250, 2},
    {"aspen_log", "dirt_with_grass", "deciduous_forest", 0, -0.0008, 250, 2, 1, TOP, 16, 1},
    {"large_cactus", "desert_sand", "desert", -0.0003, 0.0009, 200, 230, 4},
    {"papyrus_on_dirt", "dirt", "rainforest_swamp", -0.3, 0.7, 200, 354, 0, 0},
    {"papyrus_on_dry_dirt", "dry_dirt", "savanna_shore", -0.3, 0.7, 200, 354, 0, 0},
    {"bush", "dirt_with_grass", "grassland", -0.004, 0.01, 100, 137},
    {"blueberry_bush", "dirt_with_grass", "grassland", -0.004, 0.01, 100, 697, 1, TOP, 16, 1},
    {"acacia_bush", "dry_dirt_with_dry_grass", "savanna", -0.004, 0.01, 100, 90155},
    {"pine_bush", "dirt_with_snow", "snowy_grassland", -0.004, 0.01, 100, 137, 4},
};
// The sizes of grass share a noise too, and their offset and scale add up to 0.06. Where the noise
// is 1 all are equally dense; where it is 0, grass_5 has -0.03 and grass_1 has 0.03, so short
// grass reaches farther out than tall grass.
constexpr Plant SIMPLE[] = {
    {"dry_dirt", "dry_dirt_with_dry_grass", "savanna", -1.5, -1.5, 200, 329, 1, TOP, 4, -1},
    {"cactus", "desert_sand", "desert", -0.0003, 0.0009, 200, 230, 4},
    {"grass_5", "dirt_with_grass", "grassland", -0.03, 0.09, 200, 329},
    {"grass_4", "dirt_with_grass", "grassland", -0.015, 0.075, 200, 329},
    {"grass_3", "dirt_with_grass", "deciduous_forest", 0, 0.06, 200, 329},
    {"grass_2", "dirt_with_grass", "deciduous_forest", 0.015, 0.045, 200, 329},
    {"grass_1", "dirt_with_grass", "grassland", 0.03, 0.03, 200, 329},
    {"dry_grass_5", "dry_dirt_with_dry_grass", "savanna", 0.01, 0.05, 200, 329},
    {"dry_grass_4", "dry_dirt_with_dry_grass", "savanna", 0.03, 0.03, 200, 329},
    {"dry_grass_3", "dry_dirt_with_dry_grass", "savanna", 0.05, 0.01, 200, 329},
    {"dry_grass_2", "dry_dirt_with_dry_grass", "savanna", 0.07, -0.01, 200, 329},
    {"dry_grass_1", "dry_dirt_with_dry_grass", "savanna", 0.09, -0.03, 200, 329},
    {"fern_3", "dirt_with_coniferous_litter", "coniferous_forest", 0, 0.2, 100, 14936, 6},
    {"fern_2", "dirt_with_coniferous_litter", "coniferous_forest", 0, 0.2, 100, 801, 6},
    {"fern_1", "dirt_with_coniferous_litter", "coniferous_forest", 0, 0.2, 100, 5, 6},
    {"junglegrass", "dirt_with_rainforest_litter", "rainforest", 0.1, 0, 0, 0, 1, TOP, 80},
    {"dry_shrub", "desert_sand", "desert", 0, 0.02, 200, 329, 2},
    {"marram_grass_1", "sand", "grassland_dunes", -0.7, 4, 16, 513337, 4, 6, 4},
    {"permafrost_with_moss", "permafrost_with_stones", "tundra", -0.8, 2, 100, 53995, 2, 50, 4, -1},
    {"snow", "permafrost_with_stones", "tundra", 0, 1, 100, 172555, 1, 50, 4},
    {"coral_green", "sand", "savanna_ocean", -4, 4, 50, 7013, -8, -2, 4, -1},
    {"sand_with_kelp", "sand", "grassland_ocean", -0.04, 0.1, 200, 87112, -10, -5, 16, -1},
    {"rose", "dirt_with_grass", "grassland", -0.02, 0.04, 200, 436},
    {"tulip", "dirt_with_grass", "grassland", -0.02, 0.04, 200, 19822},
    {"dandelion_yellow", "dirt_with_grass", "deciduous_forest", -0.02, 0.04, 200, 1220999},
    {"chrysanthemum_green", "dirt_with_grass", "grassland", -0.02, 0.04, 200, 800081},
    {"geranium", "dirt_with_grass", "deciduous_forest", -0.02, 0.04, 200, 36662},
    {"viola", "dirt_with_grass", "grassland", -0.02, 0.04, 200, 1133},
    {"mushroom_red", "dirt_with_grass", "deciduous_forest", 0, 0.006, 250, 2},
    {"cotton_wild", "dry_dirt_with_dry_grass", "savanna", -0.1, 0.1, 50, 4242},
    {"waterlily", "dirt", "deciduous_forest_shore", -0.12, 0.3, 200, 33, 0, 0, 16, 1},
};

// The plants use the default octaves and persist, while the ores ask for a single octave.
NoiseParams noise(double offset, double scale, double spread, int seed, int octaves = 3, double persist = 0.66) {
    return {.offset = offset,
            .scale = scale,
            .spread = {spread, spread, spread},
            .seed = seed,
            .octaves = octaves,
            .persist = persist};
}

// Makes three or four biomes of each climate. All of them keep the heat and humidity of the land,
// so only their heights tell them apart.
void add_biomes(Terrain& terrain) {
    for (const Climate& c : CLIMATES) {
        const std::string name = c.name;
        BiomeDef land{.name = name,
                      .node_dust = c.dust,
                      .node_top = c.top,
                      .depth_top = 1,
                      .node_filler = c.filler,
                      .depth_filler = 3,
                      .node_stone = c.stone,
                      .node_riverbed = "gravel",
                      .depth_riverbed = 2,
                      .node_dungeon = "cobble",
                      .node_dungeon_alt = "mossycobble",
                      .node_dungeon_stair = "stair_cobble",
                      .y_min = c.land_min,
                      .heat_point = c.heat,
                      .humidity_point = c.humidity};
        // Each further biome is a changed copy, so the order counts: under and shore are copied
        // from sea after its changes and take over its vertical_blend, and shore its cave liquid
        // as well.
        BiomeDef sea = land;
        sea.name += "_ocean";
        sea.node_top = sea.node_filler = "sand";
        sea.node_cave_liquid = {"water_source"};
        sea.vertical_blend = 1;
        sea.y_min = -255;
        sea.y_max = c.sea_max;
        BiomeDef under = sea;
        under.name = name + "_under";
        under.node_cave_liquid = {"water_source", "lava_source"};
        under.y_min = BOTTOM;
        // Ends right below the -255 of the sea, without a gap or an overlap.
        under.y_max = -256;
        BiomeDef shore = sea;
        shore.name = name + c.shore_name;
        shore.node_top = shore.node_filler = c.shore;
        // For grassland, with 3 and 6, this gives 4 to 5. For taiga, with 3 and 4, it gives 4 to
        // 3, which is empty.
        shore.y_min = c.sea_max + 1;
        shore.y_max = c.land_min - 1;
        terrain.add(land);
        // Without a shore_name the shore would bear the name of the land itself. Six of the twelve
        // climates have one, which makes 12 * 3 + 6 = 42 biomes.
        if (shore.name != name) terrain.add(shore);
        terrain.add(sea);
        terrain.add(under);
    }
}

void add_ores(Terrain& terrain) {
    // Both kinds of stone are listed below because the two biomes differ: desert is made of
    // desert_stone, cold_desert of stone.
    for (const char* stone : {"silver_sandstone", "desert_sandstone", "sandstone"})
        terrain.add(OreDef{.ore_type = OreType::stratum,
                           .ore = stone,
                           .wherein = {"stone", "desert_stone"},
                           .y_min = 6,
                           .y_max = 46,
                           .noise_params = noise(28, 16, 128, 90122, 1),
                           .stratum_thickness = 4,
                           .biomes = {"desert", "cold_desert"}});
    // Clay replaces the sand that the seas and dunes bring; the others lie in stone. The first
    // pair is spelled out because the type of the whole list is deduced from it.
    for (const auto& [ore, wherein] :
         {std::pair{"clay", "sand"}, {"silver_sand", "stone"}, {"dirt", "stone"}, {"gravel", "stone"}})
        terrain.add(OreDef{.ore_type = OreType::blob,
                           .ore = ore,
                           .wherein = {wherein},
                           .clust_scarcity = 16 * 16 * 16,
                           .clust_size = 5,
                           .noise_params = noise(0.5, 0.2, 5, 766, 1, 0)});
    // Gives 8 * 3 = 24 definitions, bound to no biome. They replace only stone, so the
    // desert_stone and cave_ice of other climates hold none of these ores.
    for (const Scattered& row : SCATTERED)
        for (const auto& band : row.bands)
            terrain.add(OreDef{.ore = row.ore,
                               .wherein = {"stone"},
                               .clust_scarcity = band.side * band.side * band.side,
                               .clust_num_ores = band.num_ores,
                               .clust_size = band.size,
                               .y_min = band.y_min,
                               .y_max = band.y_max});
}

void add_plants(Terrain& terrain) {
    // One function serves both tables, since they differ only in what is placed: a plan of many
    // nodes, or a single node.
    const auto add = [&](const Plant& row, bool plan) {
        DecorationDef def{.name = row.name,
                          .place_on = {row.on},
                          .sidelen = row.sidelen,
                          .biomes = {row.biome},
                          .y_min = row.y_min,
                          .y_max = row.y_max};
        // Comparing for equality works because the rows hold a literal 0. Just one of the two
        // densities is set; the other keeps its default.
        if (row.spread == 0)
            def.fill_ratio = row.offset;
        else
            def.noise_params = noise(row.offset, row.scale, row.spread, row.seed);
        def.place_offset_y = row.lift;
        if (plan) {
            def.deco_type = DecorationType::schematic;
            // The name of the row is also that of the file: apple_tree reads apple_tree.vxp. A
            // plan that two rows name, such as pine_tree, is read twice.
            def.plan = std::make_shared<const Schematic>(
                Schematic::read(std::string(PACKAGE_FILES "/default/schematics/") + row.name + ".vxp"));
            def.flags = "place_center_x, place_center_z";
            def.rotation = "random";
        } else {
            def.decoration = {row.name};
            // With a lift of -1 the node goes into the ground instead of on top of it, as
            // permafrost_with_moss does, so it has to replace a node that is already there.
            if (row.lift < 0) def.flags = "force_placement";
        }
        terrain.add(def);
    };
    for (const Plant& row : PLANS) add(row, true);
    for (const Plant& row : SIMPLE) add(row, false);
}

// A node type that light, caves and plants treat as the game's node of that name.
void add_node(Registry& content, const std::string& name) {
    // Finds a part anywhere in the name, not just as a whole word: "grass" is in junglegrass and
    // also in dirt_with_grass.
    const auto has = [&](std::initializer_list<const char*> parts) {
        return std::any_of(parts.begin(), parts.end(), [&](const char* part) { return name.find(part) != name.npos; });
    };
    // Empty names come from fields left blank, such as the dust of the desert. A node that content
    // already has keeps its own definition.
    if (name == "air" || name.empty() || content.is_node(name)) return;
    ItemDef def;
    if (has({"source"})) def.liquidtype = LiquidType::source;
    // The endings _1 to _5 catch the sizes of ferns and grasses. Names with "dirt" are kept out,
    // or dirt_with_grass would match "grass" and become ground that creatures fall through.
    if (has({"source", "leaves", "needles", "_1", "_2", "_3", "_4", "_5", "grass", "shrub", "papyrus"}) &&
        !has({"dirt"})) {
        def.paramtype = ParamType::light;
        def.walkable = has({"leaves", "needles"});
        // So fern_1 lets sunlight through, leaves do not but can be stood on, and water_source
        // does neither.
        def.sunlight_propagates = !def.walkable && !has({"source"});
    }
    // Keeps caves from cutting into trees and dungeons; mossycobble and stair_cobble match
    // "cobble" as well.
    def.is_ground_content = !has({"tree", "leaves", "needles", "cobble"});
    content.register_node(name, def);
}

}  // namespace

// The terrain is filled by name before the nodes exist, and the nodes follow from what it then
// holds. A new table row thus needs no registration of its own, but content must still accept new
// nodes here.
void register_land(Terrain& terrain, Registry& content) {
    add_biomes(terrain);
    add_ores(terrain);
    add_plants(terrain);

    // Merges the many repeated names, and makes the order of registration follow the names instead
    // of the tables.
    std::set<std::string> names;
    const auto take = [&](const Names& more) { names.insert(more.begin(), more.end()); };
    for (const BiomeDef& biome : terrain.biomes()) {
        take({biome.node_dust, biome.node_top, biome.node_filler, biome.node_stone, biome.node_riverbed});
        take({biome.node_dungeon, biome.node_dungeon_alt, biome.node_dungeon_stair});
        take(biome.node_cave_liquid);
    }
    for (const OreDef& ore : terrain.ores()) take({ore.ore}), take(ore.wherein);
    for (const DecorationDef& plant : terrain.decorations()) {
        // A plant with a plan has an empty decoration, and one without has a null plan, so each
        // brings its nodes in one of the two ways.
        take(plant.place_on), take(plant.decoration);
        if (plant.plan) take(plant.plan->names);
    }
    for (const std::string& name : names) add_node(content, name);
    // Makes mapgen_stone another name for stone, and likewise for the two liquids.
    for (const char* name : {"stone", "water_source", "river_water_source"})
        content.register_alias(std::string("mapgen_") + name, name);
}

}  // namespace hearthvale
