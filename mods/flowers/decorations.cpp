// Where flowers, mushrooms and waterlilies grow on new land.
#include "engine/engine.h"
#include "engine/terrain/terrain.h"
#include "mods/flowers/flowers.h"

namespace hearthvale {
namespace {

using Names = std::vector<std::string>;

// The noise decides where a plant is dense, thin or missing. What all plants share is filled in by
// plant().
struct Row {
    const char* name;
    double offset, scale, spread;  // of the noise, which has three octaves
    int seed;
    double persist;
};

constexpr Row OLD_FLOWERS[] = {
    // All these flowers have the same seed, so they grow in the same places.
    {"flowers:rose", 0, 0.006, 100, 436, 0.6},
    {"flowers:tulip", 0, 0.006, 100, 436, 0.6},
    {"flowers:dandelion_yellow", 0, 0.006, 100, 436, 0.6},
    {"flowers:geranium", 0, 0.006, 100, 436, 0.6},
    {"flowers:viola", 0, 0.006, 100, 436, 0.6},
    {"flowers:dandelion_white", 0, 0.006, 100, 436, 0.6},
};
constexpr Row OLD_MUSHROOMS[] = {
    {"flowers:mushroom_brown", 0, 0.04, 100, 7133, 0.6},
    {"flowers:mushroom_red", 0, 0.04, 100, 7133, 0.6},
};
constexpr Row OLD_WATERLILY = {"flowers:waterlily", -0.12, 0.3, 100, 33, 0.7};

// Unlike the old flowers, each kind has its own seed, so their patches lie in different places.
// The negative offset leaves gaps: with -0.02 and 0.04, the noise has to exceed 0.5 before the
// density rises above zero.
constexpr Row FLOWERS[] = {
    {"flowers:rose", -0.02, 0.04, 200, 436, 0.6},
    {"flowers:tulip", -0.02, 0.04, 200, 19822, 0.6},
    {"flowers:dandelion_yellow", -0.02, 0.04, 200, 1220999, 0.6},
    {"flowers:chrysanthemum_green", -0.02, 0.04, 200, 800081, 0.6},
    {"flowers:geranium", -0.02, 0.04, 200, 36662, 0.6},
    {"flowers:viola", -0.02, 0.04, 200, 1133, 0.6},
    {"flowers:dandelion_white", -0.02, 0.04, 200, 73133, 0.6},
    {"flowers:tulip_black", -0.02, 0.04, 200, 42, 0.6},
};
// Both rows have the same noise, so brown and red mushrooms share their places.
constexpr Row MUSHROOMS[] = {
    {"flowers:mushroom_brown", 0, 0.006, 250, 2, 0.66},
    {"flowers:mushroom_red", 0, 0.006, 250, 2, 0.66},
};
constexpr Row WATERLILY = {"flowers:waterlily", -0.12, 0.3, 200, 33, 0.7};

// Turns a row into a decoration on the given ground and between the given heights, both included.
// An empty list of biomes sets no limit, as for the older generator, which passes none.
DecorationDef plant(const Row& row, Names place_on, Names biomes, int y_min, int y_max) {
    return {
        .name = row.name,
        .place_on = std::move(place_on),
        .sidelen = 16,
        .noise_params =
            NoiseParams{row.offset, row.scale, {row.spread, row.spread, row.spread}, row.seed, 3, row.persist, ""},
        .biomes = std::move(biomes),
        .y_min = y_min,
        .y_max = y_max,
        .decoration = {row.name},
    };
}

// Returns the decoration that places waterlilies, turned at random, where the water is one node deep.
DecorationDef waterlily(const Row& row, Names biomes) {
    // Only dirt at height 0 counts, which is the ground under shallow water.
    DecorationDef def = plant(row, {"default:dirt"}, std::move(biomes), 0, 0);
    // The decoration keeps the name from its row, but the node it places is the waving kind.
    def.decoration = {"flowers:waterlily_waving"};
    def.param2_max = 3;
    // A decoration would stand right on the dirt, at height 1 and thus in the water. One node
    // higher, at 2, it lies on the surface.
    def.place_offset_y = 1;
    return def;
}

}  // namespace

// Places plants by ground and height alone, up to height 30, without naming biomes.
void Flowers::register_mgv6_decorations() {
    Terrain& terrain = engine_.terrain;
    for (const Row& row : OLD_FLOWERS) terrain.add(plant(row, {"default:dirt_with_grass"}, {}, 1, 30));
    for (const Row& row : OLD_MUSHROOMS) {
        DecorationDef def = plant(row, {"default:dirt_with_grass"}, {}, 1, 30);
        // Mushrooms need at least one tree trunk beside them, which stands in for the forest
        // biomes that register_decorations names.
        def.spawn_by = {"default:tree"};
        def.num_spawn_by = 1;
        terrain.add(def);
    }
    terrain.add(waterlily(OLD_WATERLILY, {}));
}

// Here biomes decide where plants grow, and the upper height of 31000 hardly limits them.
void Flowers::register_decorations() {
    Terrain& terrain = engine_.terrain;
    for (const Row& row : FLOWERS)
        terrain.add(plant(row, {"default:dirt_with_grass"}, {"grassland", "deciduous_forest"}, 1, 31000));
    for (const Row& row : MUSHROOMS)
        terrain.add(plant(row, {"default:dirt_with_grass", "default:dirt_with_coniferous_litter"},
                          {"deciduous_forest", "coniferous_forest"}, 1, 31000));
    terrain.add(waterlily(WATERLILY, {"rainforest_swamp", "savanna_shore", "deciduous_forest_shore"}));
}

}  // namespace hearthvale
