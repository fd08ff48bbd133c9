#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/terrain/noise.h"
#include "engine/terrain/schematic.h"

// The records that packages register for new land. The nodes that they name need to exist only when the game starts to
// make land. A record that names an unknown node is then reported and left out.
namespace hearthvale {

// A kind of landscape. It lies where the heat and the humidity are nearest to its own, between the heights `y_min` and
// `y_max`.
struct BiomeDef {
    std::string name;
    std::string node_dust;  // lies on top of the land, such as snow
    std::string node_top;
    int depth_top = 0;
    std::string node_filler;
    int depth_filler = 0;
    std::string node_stone;
    std::string node_water_top;
    int depth_water_top = 0;
    std::string node_water;
    std::string node_river_water;
    std::string node_riverbed;
    int depth_riverbed = 0;
    std::vector<std::string> node_cave_liquid;
    std::string node_dungeon;
    std::string node_dungeon_alt;
    std::string node_dungeon_stair;
    int vertical_blend = 0;  // the number of nodes above `y_max` over which it mixes with the biome above
    int y_min = -WORLD_LIMIT;
    int y_max = WORLD_LIMIT;
    double heat_point = 0;
    double humidity_point = 0;

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("node_dust", r.node_dust);
        field("node_top", r.node_top);
        field("depth_top", r.depth_top);
        field("node_filler", r.node_filler);
        field("depth_filler", r.depth_filler);
        field("node_stone", r.node_stone);
        field("node_water_top", r.node_water_top);
        field("depth_water_top", r.depth_water_top);
        field("node_water", r.node_water);
        field("node_river_water", r.node_river_water);
        field("node_riverbed", r.node_riverbed);
        field("depth_riverbed", r.depth_riverbed);
        field("node_cave_liquid", r.node_cave_liquid);
        field("node_dungeon", r.node_dungeon);
        field("node_dungeon_alt", r.node_dungeon_alt);
        field("node_dungeon_stair", r.node_dungeon_stair);
        field("vertical_blend", r.vertical_blend);
        field("y_min", r.y_min);
        field("y_max", r.y_max);
        field("heat_point", r.heat_point);
        field("humidity_point", r.humidity_point);
    }
};

enum class OreType { scatter, sheet, blob, stratum };
std::string_view enum_name(OreType);

struct OreDef {
    OreType ore_type = OreType::scatter;
    std::string ore;
    std::vector<std::string> wherein;
    int clust_scarcity = 1;  // there is one cluster in this many nodes, on average
    int clust_num_ores = 1;  // the nodes of ore in each cluster of a scatter ore
    int clust_size = 1;      // the length of a cluster's edges
    int y_min = -WORLD_LIMIT;
    int y_max = WORLD_LIMIT;
    double noise_threshold = 0;
    std::optional<NoiseParams> noise_params;  // for all types but scatter; it gives a stratum its height
    int column_height_min = 1;                // the height of the columns of which a sheet consists
    int column_height_max = 16;
    int stratum_thickness = 8;
    std::vector<std::string> biomes;  // empty: everywhere

    static void fields(auto& r, auto&& field) {
        field("ore_type", r.ore_type);
        field("ore", r.ore);
        field("wherein", r.wherein);
        field("clust_scarcity", r.clust_scarcity);
        field("clust_num_ores", r.clust_num_ores);
        field("clust_size", r.clust_size);
        field("y_min", r.y_min);
        field("y_max", r.y_max);
        field("noise_threshold", r.noise_threshold);
        field("noise_params", r.noise_params);
        field("column_height_min", r.column_height_min);
        field("column_height_max", r.column_height_max);
        field("stratum_thickness", r.stratum_thickness);
        field("biomes", r.biomes);
    }
};

enum class DecorationType { simple, schematic };
std::string_view enum_name(DecorationType);

// A plant or something else that is scattered over new land. A simple decoration stands on the top node of the ground;
// the lowest layer of a schematic lies at the height of that node. `place_offset_y` is added to the height of both.
struct DecorationDef {
    std::string name;
    DecorationType deco_type = DecorationType::simple;
    std::vector<std::string> place_on;
    int sidelen = 8;  // the side of the squares for each of which the density is calculated once
    std::optional<double> fill_ratio;
    std::optional<NoiseParams> noise_params;
    std::vector<std::string> biomes;  // empty: everywhere
    int y_min = -WORLD_LIMIT;
    int y_max = WORLD_LIMIT;
    std::vector<std::string> spawn_by;  // if not empty, at least `num_spawn_by` of these nodes have to stand around it
    int num_spawn_by = -1;
    std::string flags;                    // "force_placement", "place_center_x", "place_center_z"
    std::vector<std::string> decoration;  // node names, of which one is drawn each time
    int height = 1;
    int height_max = 0;  // if it is lower than `height`, all have that height; the same holds for `param2`
    int param2 = 0;
    int param2_max = 0;
    int place_offset_y = 0;
    std::string schematic;  // the plan's name or, if `plan` is null, the plan's file, which is read at the start
    std::shared_ptr<const Schematic> plan;
    std::string rotation;  // "0", "90", "180", "270", "random"

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("deco_type", r.deco_type);
        field("place_on", r.place_on);
        field("sidelen", r.sidelen);
        field("fill_ratio", r.fill_ratio);
        field("noise_params", r.noise_params);
        field("biomes", r.biomes);
        field("y_min", r.y_min);
        field("y_max", r.y_max);
        field("spawn_by", r.spawn_by);
        field("num_spawn_by", r.num_spawn_by);
        field("flags", r.flags);
        field("decoration", r.decoration);
        field("height", r.height);
        field("height_max", r.height_max);
        field("param2", r.param2);
        field("param2_max", r.param2_max);
        field("place_offset_y", r.place_offset_y);
        field("schematic", r.schematic);
        field("rotation", r.rotation);
    }
};

struct LandRecords {
    std::vector<BiomeDef> biomes;
    std::vector<OreDef> ores;
    std::vector<DecorationDef> decorations;
};

}  // namespace hearthvale
