/*
 * Supplies a small world when no biomes are registered: six kinds of country, each with a land
 * biome and a sea biome, and plants for some of them. `tree` turns a drawing into a decoration
 * record, and `add_country` splits one biome into two by height. All of it goes into the ordinary
 * land records, ahead of any decorations that are already there.
 */
#include "engine/terrain/default_biomes.h"

#include <memory>

#include "engine/terrain/drawing.h"

namespace hearthvale {
namespace {

// The trunk has to stay in the middle of the 5 by 5 square: `tree` asks for centring, which puts
// that column over the chosen ground, whichever way the plan is turned.
constexpr std::string_view TREE = R"(plan tree
T = mapgen_tree
@ = mapgen_leaves
: = mapgen_leaves 60%
o = mapgen_apple 25%

0      1      2?     3      4      5      6
.....  .....  .....  ..o..  :@@@:  .:@:.  .....
.....  .....  .....  .....  @@@@@  :@@@@  .@@:.
..T..  ..T..  ..T..  o.T..  @@T@@  @@T@@  .@@@.
.....  .....  .....  ....o  @@@@@  @@@@:  .:@..
.....  .....  .....  .....  :@@@:  .:@:.  .....
)";

constexpr std::string_view JUNGLE_TREE = R"(plan jungle_tree
T = mapgen_jungletree
@ = mapgen_jungleleaves
: = mapgen_jungleleaves 50%

0      1      2      3?     4?     5      6      7?     8?     9      10     11     12
.....  .....  .....  .....  .....  .....  .....  .....  .....  :...:  :@@@:  .:@:.  .....
.....  .....  .....  .....  .....  ..@..  .:@..  .....  .....  .....  @@@@@  @@@@:  .@@..
..T..  ..T..  ..T..  ..T..  ..T..  .@T@.  .@T:.  ..T..  ..T..  ..T..  @@T@@  @@T@@  :@@@.
.....  .....  .....  .....  .....  ..@..  ..@..  .....  .....  .....  @@@@@  :@@@@  ..@:.
.....  .....  .....  .....  .....  .....  .....  .....  .....  :...:  :@@@:  .:@:.  .....
)";

constexpr std::string_view PINE_TREE = R"(plan pine_tree
T = mapgen_pine_tree
@ = mapgen_pine_needles
: = mapgen_pine_needles 70%

0      1      2      3?     4      5      6      7      8      9
.....  .....  .....  .@@@.  .....  .:@:.  .....  .....  .....  .....
.....  .....  .....  @@@@@  .@@@.  :@@@:  ..@..  .:@:.  .....  .....
..T..  ..T..  ..T..  @@T@@  .@T@.  @@T@@  .@T@.  .@T@.  ..@..  ..@..
.....  .....  .....  @@@@@  .@@@.  :@@@:  ..@..  .:@:.  .....  .....
.....  .....  .....  .@@@.  .....  .:@:.  .....  .....  .....  .....
)";

DecorationDef tree(std::string_view drawing, const std::string& on, NoiseParams density,
                   const std::vector<std::string>& biomes) {
    // The binding holds a copy, so `plan` outlives the temporary that `read_drawing` returns and
    // can be moved from below. The drawing has to contain a plan, since the first entry is taken
    // unchecked.
    auto [name, plan] = *read_drawing(drawing, "A tree").begin();
    DecorationDef def;
    def.name = name;
    def.deco_type = DecorationType::schematic;
    def.place_on = {on};
    def.sidelen = 16;
    def.noise_params = density;
    def.biomes = biomes;
    def.y_min = 2;
    def.flags = "place_center_x, place_center_z";
    // With 0, the lowest layer of the trunk would lie at the height of the ground; 1 sets it on
    // top.
    def.place_offset_y = 1;
    def.plan = std::make_shared<const Schematic>(std::move(plan));
    def.rotation = "random";
    return def;
}

// Adds the biome `land` from the sea's surface upwards and, below it, a biome for the shore and the sea, whose ground
// consists of `shore`.
void add_country(std::vector<BiomeDef>& biomes, BiomeDef land, const std::string& shore) {
    land.depth_top = 1;
    land.depth_filler = 3;
    land.node_riverbed = "mapgen_gravel";
    land.depth_riverbed = 2;
    land.y_min = 1;
    // The copy is made after the settings above, so that the sea shares them. It also takes over
    // heat and humidity, which puts both biomes into one climate.
    BiomeDef sea = land;
    sea.name += "_sea";
    sea.node_top = sea.node_filler = shore;
    // Only the sea biome, which ends at height 0, names cave liquids, so halls with a higher
    // centre stay dry.
    sea.node_cave_liquid = {"mapgen_water_source", "mapgen_lava_source"};
    sea.y_min = -WORLD_LIMIT;
    sea.y_max = 0;
    // This lets the shore's ground climb to heights 1 and 2 in some columns, although the land
    // biome begins at 1.
    sea.vertical_blend = 2;
    biomes.push_back(std::move(land));
    biomes.push_back(std::move(sea));
}

}  // namespace

void add_default_biomes(LandRecords& records) {
    std::vector<BiomeDef>& biomes = records.biomes;
    if (!biomes.empty()) return;
    // The heat and humidity points divide the world between the countries. A place with heat 70
    // and humidity 60 has a squared distance of 800 to the meadow, 325 to the wood and 549 to the
    // jungle, so it becomes wood.
    add_country(biomes,
                {.name = "meadow",
                 .node_top = "mapgen_dirt_with_grass",
                 .node_filler = "mapgen_dirt",
                 .heat_point = 50,
                 .humidity_point = 40},
                "mapgen_sand");
    add_country(biomes,
                {.name = "wood",
                 .node_top = "mapgen_dirt_with_grass",
                 .node_filler = "mapgen_dirt",
                 .heat_point = 55,
                 .humidity_point = 70},
                "mapgen_dirt");
    add_country(biomes,
                {.name = "jungle",
                 .node_top = "mapgen_dirt_with_grass",
                 .node_filler = "mapgen_dirt",
                 .heat_point = 88,
                 .humidity_point = 75},
                "mapgen_dirt");
    add_country(biomes,
                {.name = "desert",
                 .node_top = "mapgen_desert_sand",
                 .node_filler = "mapgen_desert_sand",
                 .node_stone = "mapgen_desert_stone",
                 .node_dungeon = "mapgen_desert_stone",
                 .node_dungeon_stair = "mapgen_stair_desert_stone",
                 .heat_point = 88,
                 .humidity_point = 15},
                "mapgen_desert_sand");
    add_country(biomes,
                {.name = "snow",
                 .node_dust = "mapgen_snow",
                 .node_top = "mapgen_dirt_with_snow",
                 .node_filler = "mapgen_dirt",
                 .node_water_top = "mapgen_ice",
                 .depth_water_top = 1,
                 .heat_point = 18,
                 .humidity_point = 55},
                "mapgen_sand");
    add_country(biomes,
                {.name = "ice",
                 .node_top = "mapgen_snowblock",
                 .node_filler = "mapgen_snowblock",
                 .node_water_top = "mapgen_ice",
                 .depth_water_top = 3,
                 .node_river_water = "mapgen_ice",
                 .heat_point = 0,
                 .humidity_point = 85},
                "mapgen_gravel");

    // A square of 16 by 16 has 256 columns. Where the noise is 0, the wood's 0.016 gives about 4
    // tries in it, and the meadow's 0.001 gives one try in roughly four squares.
    const auto density = [](double least, double more) {
        return NoiseParams{
            .offset = least, .scale = more, .spread = {250, 250, 250}, .seed = 2, .octaves = 3, .persist = 0.66};
    };
    // Only land biomes are named, so none of these plants grows in a `_sea` biome. Jungle grass
    // follows the trees and fills only air, so it doesn't replace a trunk.
    const DecorationDef plants[] = {tree(TREE, "mapgen_dirt_with_grass", density(0.001, 0.004), {"meadow"}),
                                    tree(TREE, "mapgen_dirt_with_grass", density(0.016, 0.01), {"wood"}),
                                    tree(JUNGLE_TREE, "mapgen_dirt_with_grass", density(0.06, 0.03), {"jungle"}),
                                    tree(PINE_TREE, "mapgen_dirt_with_snow", density(0.008, 0.016), {"snow"}),
                                    {.name = "junglegrass",
                                     .place_on = {"mapgen_dirt_with_grass"},
                                     .fill_ratio = 0.1,
                                     .biomes = {"jungle"},
                                     .decoration = {"mapgen_junglegrass"}}};
    // These plants come first, since registered decorations may have to stand beside a tree (`spawn_by`).
    records.decorations.insert(records.decorations.begin(), std::begin(plants), std::end(plants));
}

}  // namespace hearthvale
