/*
 * Ties a registry, a clock, a map, settings and a terrain generator together for tests. The
 * constructor registers the nodes; start() must come after it, because it closes the registry
 * before it starts the terrain. After that, the other methods translate between node numbers and
 * names when land is checked.
 */
#pragma once

#include "engine/terrain/terrain.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {

// A world that has only the nodes of which new land is made, registered as "mapgen_...".
struct TestWorld {
    explicit TestWorld(const std::string& generator, int cores = 1, std::uint64_t seed = 7)
        : settings(log, {{"terrain_cores", std::to_string(cores)}}),
          terrain(map, content, settings, log, seed, generator) {
        for (const char* name : {"stone", "dirt", "dirt_with_grass", "sand", "gravel", "desert_stone", "desert_sand",
                                 "dirt_with_snow", "snowblock", "tree", "jungletree", "pine_tree", "cobble",
                                 "mossycobble", "stair_cobble", "stair_desert_stone"})
            content.register_node(prefix + name, {});
        for (const char* name : {"snow", "ice", "leaves", "apple", "jungleleaves", "junglegrass", "pine_needles"}) {
            ItemDef def;
            def.paramtype = ParamType::light;
            // The std::string makes this compare the text; two plain char pointers would compare
            // addresses.
            def.walkable = std::string(name) != "junglegrass";
            def.is_ground_content = false;
            content.register_node(prefix + name, def);
        }
        for (const char* name : {"water_source", "river_water_source", "lava_source"}) {
            ItemDef def;
            def.paramtype = ParamType::light;
            def.walkable = false;
            def.buildable_to = true;
            def.liquidtype = LiquidType::source;
            content.register_node(prefix + name, def);
        }
    }
    void start() {
        content.close();
        terrain.start();
    }
    NodeId id(const std::string& name) { return content.id(prefix + name); }
    // Cuts off the prefix, so "mapgen_stone" gives "stone". A name without it comes back whole.
    std::string short_name(Pos p) const {
        const std::string& name = map.name(p);
        return name.starts_with(prefix) ? name.substr(prefix.size()) : name;
    }
    // The keys are full names such as "mapgen_stone", unlike the results of short_name.
    std::map<std::string, int> count(Box box) const {
        std::map<std::string, int> counts;
        for (const auto& [id, number] : map.count_in(box)) counts[content.name(id)] = number;
        return counts;
    }

    // Members are built in this order, whatever the constructor's list says. The terrain takes
    // references or values from those above it, so it must stay last.
    const std::string prefix = "mapgen_";
    Log log;
    Registry content{log};
    Clock clock;
    Map map{content, clock};
    Settings settings;
    Terrain terrain;
};

}  // namespace hearthvale
