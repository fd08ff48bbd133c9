// Ores in the rock, and the names under which the map generator looks up its nodes.
#include "engine/content/registry.h"
#include "engine/terrain/terrain.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// Registered whichever generator is in use.
constexpr std::pair<const char*, const char*> ALIASES[] = {
    {"mapgen_stone", "default:stone"},
    {"mapgen_water_source", "default:water_source"},
    {"mapgen_river_water_source", "default:river_water_source"},
    {"mapgen_lava_source", "default:lava_source"},
    {"mapgen_dirt", "default:dirt"},
    {"mapgen_dirt_with_grass", "default:dirt_with_grass"},
    {"mapgen_sand", "default:sand"},
    {"mapgen_gravel", "default:gravel"},
    {"mapgen_desert_stone", "default:desert_stone"},
    {"mapgen_desert_sand", "default:desert_sand"},
    {"mapgen_dirt_with_snow", "default:dirt_with_snow"},
    {"mapgen_snowblock", "default:snowblock"},
    {"mapgen_snow", "default:snow"},
    {"mapgen_ice", "default:ice"},
    {"mapgen_tree", "default:tree"},
    {"mapgen_leaves", "default:leaves"},
    {"mapgen_apple", "default:apple"},
    {"mapgen_jungletree", "default:jungletree"},
    {"mapgen_jungleleaves", "default:jungleleaves"},
    {"mapgen_junglegrass", "default:junglegrass"},
    {"mapgen_pine_tree", "default:pine_tree"},
    {"mapgen_pine_needles", "default:pine_needles"},
    {"mapgen_cobble", "default:cobble"},
    {"mapgen_stair_cobble", "stairs:stair_cobble"},
    {"mapgen_mossycobble", "default:mossycobble"},
    {"mapgen_stair_desert_stone", "stairs:stair_desert_stone"},
};

// Describes an ore that lies in rounded patches. The lists make the rows `const` instead of
// `constexpr`.
struct BlobRow {
    const char* ore;
    // Only these nodes are replaced by the ore.
    std::vector<std::string> wherein;
    int y_min, y_max;
    // Feeds the noise of the patches. Within a table each ore has its own, so that their shapes
    // differ.
    int seed;
    // Empty means that the biome does not matter.
    std::vector<std::string> biomes;
};

// No row names a biome, because `register_mapgen` registers none for "v6".
const BlobRow OLD_BLOBS[] = {
    {"default:clay", {"default:sand"}, -15, 0, -316, {}},
    {"default:sand", {"default:stone", "default:desert_stone"}, -31, 0, 2316, {}},
    {"default:dirt", {"default:stone"}, -31, 31000, 17676, {}},
    {"default:gravel", {"default:stone"}, -31000, 31000, 766, {}},
};
// clang-format off
const BlobRow BLOBS[] = {
    {"default:clay", {"default:sand"}, -15, 0, -316, {}},
    {"default:silver_sand", {"default:stone"}, -31000, 31000, 2316, {}},
    // Only in biomes whose ground is dirt.
    {"default:dirt", {"default:stone"}, -31, 31000, 17676,
     {"taiga", "snowy_grassland", "grassland", "coniferous_forest", "deciduous_forest", "deciduous_forest_shore", "rainforest", "rainforest_swamp"}},
    {"default:gravel", {"default:stone"}, -31000, 31000, 766, {}},
};
// clang-format on

struct StratumRow {
    const char* ore;
    const char* wherein;
    double noise_offset;  // a height; the layer lies at most 18 nodes above or below it
    int thickness;
    const char* biome;
};
// All layers share the seed and spread of their noise, so they rise and fall together: the pair at
// 28 and 24 stays 4 nodes apart.
constexpr StratumRow STRATA[] = {
    {"default:silver_sandstone", "default:stone", 28, 4, "cold_desert"},
    {"default:silver_sandstone", "default:stone", 24, 2, "cold_desert"},
    {"default:desert_sandstone", "default:desert_stone", 28, 4, "desert"},
    {"default:desert_sandstone", "default:desert_stone", 24, 2, "desert"},
    {"default:sandstone", "default:desert_stone", 21, 2, "desert"},
};

// A range of heights in which an ore is scattered: on average, one cluster in each cube with this `side`.
struct Band {
    int y_min, y_max;
    int side;
    // The number of ore nodes in a cluster, which is a cube with the edge `size`. For 8 and 3,
    // that is 8 of 27 places.
    int num_ores;
    int size;
};
struct ScatterRow {
    const char* ore;
    std::vector<Band> bands;
};
// Every ore has a band from here to the top of the world, so high mountains are rich in ore again.
constexpr int HIGH = 1025;

// Bands may overlap and then add up: below 0, coal comes from both the band up to 64 and the one
// with large clusters.
const ScatterRow OLD_SCATTERED[] = {
    {"default:stone_with_coal", {{HIGH, TOP, 8, 9, 3}, {BOTTOM, 64, 8, 8, 3}, {BOTTOM, 0, 24, 27, 6}}},
    {"default:stone_with_iron", {{HIGH, TOP, 9, 12, 3}, {BOTTOM, 0, 7, 5, 3}, {BOTTOM, -64, 24, 27, 6}}},
    {"default:stone_with_copper", {{HIGH, TOP, 9, 5, 3}, {-63, -16, 12, 4, 3}, {BOTTOM, -64, 9, 5, 3}}},
    {"default:stone_with_tin", {{HIGH, TOP, 10, 5, 3}, {-127, -32, 13, 4, 3}, {BOTTOM, -128, 10, 5, 3}}},
    {"default:stone_with_gold", {{HIGH, TOP, 13, 5, 3}, {-255, -64, 15, 3, 2}, {BOTTOM, -256, 13, 5, 3}}},
    {"default:stone_with_mese", {{HIGH, TOP, 14, 5, 3}, {-255, -64, 18, 3, 2}, {BOTTOM, -256, 14, 5, 3}}},
    {"default:stone_with_diamond", {{HIGH, TOP, 15, 4, 3}, {-255, -128, 17, 4, 3}, {BOTTOM, -256, 15, 4, 3}}},
    {"default:mese", {{HIGH, TOP, 36, 3, 2}, {BOTTOM, -1024, 36, 3, 2}}},
};
// The bands of an ore do not overlap here, and between the second band and HIGH there is none: no
// coal lies from 65 to 1024. To move a border, change both bands that meet there, such as -127 and
// -128.
const ScatterRow SCATTERED[] = {
    {"default:stone_with_coal", {{HIGH, TOP, 8, 9, 3}, {-127, 64, 8, 8, 3}, {BOTTOM, -128, 12, 30, 5}}},
    {"default:stone_with_tin", {{HIGH, TOP, 10, 5, 3}, {-127, -64, 13, 4, 3}, {BOTTOM, -128, 10, 5, 3}}},
    {"default:stone_with_copper", {{HIGH, TOP, 9, 5, 3}, {-127, -64, 12, 4, 3}, {BOTTOM, -128, 9, 5, 3}}},
    {"default:stone_with_iron", {{HIGH, TOP, 9, 12, 3}, {-255, -128, 7, 5, 3}, {BOTTOM, -256, 12, 29, 5}}},
    {"default:stone_with_gold", {{HIGH, TOP, 13, 5, 3}, {-511, -256, 15, 3, 2}, {BOTTOM, -512, 13, 5, 3}}},
    {"default:stone_with_mese", {{HIGH, TOP, 14, 5, 3}, {-1023, -512, 18, 3, 2}, {BOTTOM, -1024, 14, 5, 3}}},
    {"default:stone_with_diamond", {{HIGH, TOP, 15, 4, 3}, {-2047, -1024, 17, 4, 3}, {BOTTOM, -2048, 15, 4, 3}}},
    {"default:mese", {{HIGH, TOP, 36, 3, 2}, {-4095, -2048, 36, 3, 2}, {BOTTOM, -4096, 28, 5, 3}}},
};

// A template, so that it takes tables of different lengths.
template <class Rows>
void add_blobs(Terrain& terrain, const Rows& rows) {
    // One patch is tried for each 16 * 16 * 16 = 4096 nodes. Apart from the ore, its surroundings,
    // heights, seed and biomes, all patches are alike.
    for (const BlobRow& row : rows)
        terrain.add(OreDef{
            .ore_type = OreType::blob,
            .ore = row.ore,
            .wherein = row.wherein,
            .clust_scarcity = 16 * 16 * 16,
            .clust_size = 5,
            .y_min = row.y_min,
            .y_max = row.y_max,
            .noise_threshold = 0.0,
            .noise_params =
                NoiseParams{
                    .offset = 0.5, .scale = 0.2, .spread = {5, 5, 5}, .seed = row.seed, .octaves = 1, .persist = 0.0},
            .biomes = row.biomes,
        });
}

// Each band becomes a definition of its own. A side of 8 gives one cluster in 512 nodes, so a
// smaller side means more ore. Only `default:stone` is replaced, so desert stone holds none of
// these ores.
template <class Rows>
void add_scattered(Terrain& terrain, const Rows& rows) {
    for (const ScatterRow& row : rows)
        for (const Band& band : row.bands)
            terrain.add(OreDef{
                .ore_type = OreType::scatter,
                .ore = row.ore,
                .wherein = {"default:stone"},
                .clust_scarcity = band.side * band.side * band.side,
                .clust_num_ores = band.num_ores,
                .clust_size = band.size,
                .y_min = band.y_min,
                .y_max = band.y_max,
            });
}

// The bounds follow from the middle height: 28 gives 10 to 46. They leave room for the noise,
// whose scale is 16, and for the thickness of the layer; a larger scale needs wider bounds, or
// they would cut the layer off.
void add_strata(Terrain& terrain) {
    for (const StratumRow& row : STRATA)
        terrain.add(OreDef{
            .ore_type = OreType::stratum,
            .ore = row.ore,
            .wherein = {row.wherein},
            .clust_scarcity = 1,
            .y_min = static_cast<int>(row.noise_offset) - 18,
            .y_max = static_cast<int>(row.noise_offset) + 18,
            .noise_params =
                NoiseParams{
                    .offset = row.noise_offset, .scale = 16, .spread = {128, 128, 128}, .seed = 90122, .octaves = 1},
            .stratum_thickness = row.thickness,
            .biomes = {row.biome},
        });
}

}  // namespace

void register_mgv6_ores(Default& default_) {
    add_blobs(default_.engine.terrain, OLD_BLOBS);
    add_scattered(default_.engine.terrain, OLD_SCATTERED);
}

// The layers and the dirt patches name biomes, so `register_biomes` has to run first.
void register_ores(Default& default_) {
    add_strata(default_.engine.terrain);
    add_blobs(default_.engine.terrain, BLOBS);
    add_scattered(default_.engine.terrain, SCATTERED);
}

// Fills the generator anew. The clearing has to come before the registrations below, which it
// would otherwise wipe out.
void register_mapgen(Default& default_) {
    Terrain& terrain = default_.engine.terrain;
    for (const auto& [alias, node] : ALIASES) default_.engine.content.register_alias(alias, node);
    terrain.clear_biomes();
    terrain.clear_ores();
    terrain.clear_decorations();
    // "v6" gets ores and decorations of its own and no biomes; every other generator takes the
    // second branch.
    if (terrain.generator() == "v6") {
        register_mgv6_ores(default_);
        register_mgv6_decorations(default_);
    } else {
        register_biomes(default_);
        register_ores(default_);
        register_decorations(default_);
    }
}

}  // namespace hearthvale
