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
        std::vector<char> place_on, spawn_by;  // 1 for each node that belongs to them, by node number
        std::vector<char> biomes;              // 1 for each biome in which it grows, by the biome's number
        std::optional<Noise> density;
        std::vector<Stamp> stamps;  // for a plan: one for each direction into which it may be turned
        bool force = false;
        bool centre_x = false, centre_z = false;
    };

    void try_at(const Decoration& decoration, NewLand& land, int x, int z, Random& random) const;
    bool has_company(const Decoration& decoration, NewLand& land, Pos ground) const;

    std::vector<Decoration> decorations_;
    // Tables by node number: whether a node is air, whether it is air or a liquid, and whether it lets light through.
    std::vector<char> air_, air_or_liquid_, clear_;
};

}  // namespace hearthvale
