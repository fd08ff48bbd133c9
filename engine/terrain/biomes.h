#pragma once

#include <vector>

#include "engine/base/log.h"
#include "engine/content/registry.h"
#include "engine/terrain/land_records.h"

namespace hearthvale {

// A biome in the form in which new land uses it: with node numbers instead of names, and with defaults for all that its
// record leaves open.
struct Biome {
    std::string name;
    std::size_t number = 0;  // its index among all biomes
    // These are IGNORE when the biome has no such node.
    NodeId dust = IGNORE, top = IGNORE, filler = IGNORE, water_top = IGNORE, riverbed = IGNORE;
    NodeId stone, water, river_water;
    NodeId dungeon, dungeon_alt, dungeon_stair;
    std::vector<NodeId> cave_liquids;
    int depth_top = 0, depth_filler = 0, depth_water_top = 0, depth_riverbed = 0;
    int y_min = -WORLD_LIMIT, y_max = WORLD_LIMIT;
    int vertical_blend = 0;
};

// Decides which biome lies where. Biomes with the same heat and humidity form a climate, in which they lie above each
// other. Each place belongs to the climate whose heat and humidity are nearest to its own.
class Biomes {
public:
    // Leaves out records that name unknown nodes, and reports them.
    Biomes(const std::vector<BiomeDef>& defs, Registry& content, Log& log);

    // Returns a table by biome number, with 1 for each biome in `names`, or for all biomes if `names` is empty.
    std::vector<char> table(const std::vector<std::string>& names) const;

    int climate(float heat, float humidity) const;
    // Returns the biome of a climate at height `y`. If the climate has none there, it is the biome of the most similar
    // climate that has one.
    const Biome& at(int climate, int y) const {
        return biomes_[climates_[static_cast<std::size_t>(climate)].layers[layer(y)]];
    }
    // Like `at`, but the lowest nodes of a biome are mixed with the biome below it, as far as the `vertical_blend` of
    // that one reaches. `chance` is a number from 0 to 1 that the caller draws anew for each column.
    const Biome& mixed(int climate, int y, double chance) const;

    struct Stone {
        int y_max;
        NodeId id;
    };
    // Returns the kinds of stone in a climate from below, each with the height up to which it reaches.
    const std::vector<Stone>& stones(int climate) const { return climates_[static_cast<std::size_t>(climate)].stones; }

private:
    struct Climate {
        double heat = 0, humidity = 0;
        // Indices into `biomes_`: the first is for the heights below all `ends_`, then one follows for the heights from
        // each of `ends_` up to the next.
        std::vector<std::size_t> layers;
        std::vector<Stone> stones;
    };
    // `defs` are the records of all `biomes_` but the first, which has none.
    void add_layers(Climate& climate, const std::vector<const BiomeDef*>& defs) const;
    std::size_t layer(int y) const;

    std::vector<Biome> biomes_;  // the first one is used where no registered biome fits
    std::vector<int> ends_;      // the heights at which the biome may change, from below
    std::vector<Climate> climates_;
};

}  // namespace hearthvale
