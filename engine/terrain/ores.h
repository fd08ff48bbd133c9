#pragma once

#include <vector>

#include "engine/base/random.h"
#include "engine/terrain/new_land.h"

namespace hearthvale {

// Puts the registered ores into new land, in the order of their registration.
class Ores {
public:
    // Leaves out records that name unknown nodes, and reports them.
    Ores(const std::vector<OreDef>& defs, const Biomes& biomes, std::uint64_t world_seed, Registry& content, Log& log);

    void place(NewLand& land, std::uint32_t chunk_seed) const;

private:
    struct Ore {
        OreDef def;
        NodeId node;
        std::vector<char> wherein;  // 1 for each node that the ore may replace, by node number
        std::vector<char> biomes;   // 1 for each biome in which it lies, by the biome's number
        Noise noise;
        std::uint64_t level_seed;
        bool falls;

        void replace(NewLand& land, Pos p) const;
        void place_scatter(NewLand& land, Box cluster, Random& random) const;
        void place_blob(NewLand& land, Box cluster) const;
        void place_stratum(NewLand& land, Box part) const;
        void place_sheet(NewLand& land, Box part, Random& random) const;
    };

    std::vector<Ore> ores_;
};

}  // namespace hearthvale
