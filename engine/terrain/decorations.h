#pragma once

#include <optional>
#include <vector>

#include "engine/terrain/new_land.h"
#include "engine/terrain/stamp.h"

namespace hearthvale {

// Scatters the registered decorations over new land, in the order of their registration.
class Decorations {
public:
    // Leaves out records that name unknown nodes or plans, and reports them.
    Decorations(const std::vector<DecorationDef>& defs, const Biomes& biomes, std::uint64_t world_seed,
                Registry& content, Log& log);

    void place(NewLand& land, std::uint32_t chunk_seed) const;

private:
    struct Decoration {
        DecorationDef def;
        std::vector<NodeId> nodes;
        std::vector<char> place_on, spawn_by;  // by node number
        std::vector<char> biomes;              // by the number of the biome on the ground
        std::optional<Noise> density;
        std::vector<Stamp> stamps;  // of a plan: the ways in which it may be turned
        bool force = false;
        bool centre_x = false, centre_y = false, centre_z = false;
    };

    void try_at(const Decoration& decoration, NewLand& land, int x, int z, Random& random) const;
    bool has_company(const Decoration& decoration, NewLand& land, Pos ground) const;

    std::vector<Decoration> decorations_;
    // By node number: what simple decorations may stand in, and plans; what light passes through.
    std::vector<char> air_, air_or_liquid_, clear_;
};

}  // namespace hearthvale
