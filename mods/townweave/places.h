#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/terrain/noise.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/config.h"
#include "mods/townweave/village.h"
#include "mods/townweave/village_store.h"
#include "mods/townweave/village_types.h"

namespace hearthvale {

// Where villages stand and how far they reach. All of it follows from the world's seed, so that every chunk that a
// village touches sees the same one.
class VillagePlaces {
public:
    VillagePlaces(std::uint64_t world_seed, const VillageConfig& config, const VillageTypes& types,
                  const Buildings& buildings, const VillageStore& villages);

    // Seeds for what has to come out the same whenever a place is made. Height plays no part in the first.
    const int wseed;
    std::uint64_t get_bseed(Pos pos) const;
    std::uint64_t get_bseed2(Pos pos) const;

    // How far out a column lies: the square of its distance from the middle, roughened by noise. Up to CORE stand
    // houses, up to AREA the land is level, and up to BLEND it passes into the land around.
    static constexpr double CORE = 40, AREA = 80, BLEND = 160;
    static double get_vn(int x, int z, double noise, const Village& village);
    double get_vnoise(int x, int z, const Village& village) const { return get_vn(x, z, outline.at(x, z), village); }
    bool inside_village(int x, int z, const Village& village) const { return get_vnoise(x, z, village) <= CORE; }
    bool inside_village_area(int x, int z, const Village& village) const { return get_vnoise(x, z, village) <= AREA; }
    bool inside_village_terrain_blend_area(int x, int z, const Village& village) const {
        return get_vnoise(x, z, village) <= BLEND;
    }
    const Noise outline;

    // The village whose middle lies in the column of the chunk with this lower corner.
    std::optional<Village> villages_at_point(Pos corner) const;
    // Those that may reach into a chunk.
    std::vector<Village> villages_in_mapchunk(Pos corner) const;

private:
    // The middle that a column would have if no other were near; nothing where none is drawn or it lies in water.
    struct Draw {
        int vx, vz;
        Random random;  // for what is drawn next
    };
    std::optional<Draw> draw(Pos corner) const;
    bool is_village_block(Pos corner) const;
    const VillageType* draw_type(Random& random) const;

    const VillageConfig& config_;
    const VillageTypes& types_;
    const Buildings& buildings_;
    const VillageStore& villages_;
    const Noise wild_;  // low where the land is no good to live on
};

}  // namespace hearthvale
