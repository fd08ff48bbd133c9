#pragma once

#include <vector>

#include "engine/base/log.h"
#include "engine/content/registry.h"
#include "engine/terrain/records.h"

namespace hearthvale {

// A biome as new land uses it: nodes by their numbers, and filled in what its record leaves open.
struct Biome {
    std::string name;
    std::size_t number = 0;  // its place among all
    // IGNORE where it has none.
    NodeId dust = IGNORE, top = IGNORE, filler = IGNORE, water_top = IGNORE, riverbed = IGNORE;
    NodeId stone, water, river_water;
    NodeId dungeon, dungeon_alt, dungeon_stair;
    std::vector<NodeId> cave_liquids;
    int depth_top = 0, depth_filler = 0, depth_water_top = 0, depth_riverbed = 0;
    int y_min = -WORLD_LIMIT, y_max = WORLD_LIMIT;
    int vertical_blend = 0;
};

// Which biome lies where. Those of one heat and humidity make a climate and lie above each other; a
// place belongs to the climate nearest to its own heat and humidity.
class Biomes {
public:
    // Leaves out records that name unknown nodes, and reports them.
    Biomes(const std::vector<BiomeDef>& defs, Registry& content, Log& log);

    // For a record that holds in some biomes: 1 for the number of each. All, if it names none.
    std::vector<char> table(const std::vector<std::string>& names) const;

    int climate(float heat, float humidity) const;
    // Where a climate has no biome at a height, that of the most similar one stands in.
    const Biome& at(int climate, int y) const {
        return biomes_[climates_[static_cast<std::size_t>(climate)].layers[layer(y)]];
    }
    // The same, but near its lower end a biome is mixed with the one below. `chance`, from 0 to 1, is
    // another one for each column.
    const Biome& mixed(int climate, int y, double chance) const;

    struct Stone {
        int y_max;
        NodeId id;
    };
    // The stone of a climate's biomes from below, where it changes.
    const std::vector<Stone>& stones(int climate) const { return climates_[static_cast<std::size_t>(climate)].stones; }

private:
    struct Climate {
        double heat = 0, humidity = 0;
        std::vector<std::size_t> layers;  // the biome above each of `ends_`
        std::vector<Stone> stones;
    };
    // `defs`: those of all biomes but the first.
    void add_layers(Climate& climate, const std::vector<const BiomeDef*>& defs) const;
    std::size_t layer(int y) const;

    std::vector<Biome> biomes_;  // the first one is for land without any
    std::vector<int> ends_;      // the heights at which biomes begin and end, from below
    std::vector<Climate> climates_;
};

}  // namespace hearthvale
