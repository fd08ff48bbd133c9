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

// Tells where villages stand and how far they reach. Both follow from the world's seed, so that all chunks that a
// village touches agree on it.
class VillagePlaces {
public:
    VillagePlaces(std::uint64_t world_seed, const VillageConfig& config, const VillageTypes& types,
                  const Buildings& buildings, const VillageStore& villages);

    // Seeds for whatever has to come out the same each time a place is made. `get_bseed` doesn't depend on the height,
    // `get_bseed2` does.
    const int wseed;
    std::uint64_t get_bseed(Pos pos) const;
    std::uint64_t get_bseed2(Pos pos) const;

    // Houses stand where `get_vnoise` is up to CORE. The land is level up to AREA, and passes into the land around up
    // to BLEND.
    static constexpr double CORE = 40, AREA = 80, BLEND = 160;
    // These return how far out a column lies in a village: the square of its distance from the middle, relative to the
    // size of the village and roughened by noise. `noise` is the value of `outline` there.
    static double get_vn(int x, int z, double noise, const Village& village);
    double get_vnoise(int x, int z, const Village& village) const { return get_vn(x, z, outline.at(x, z), village); }
    bool inside_village(int x, int z, const Village& village) const { return get_vnoise(x, z, village) <= CORE; }
    bool inside_village_area(int x, int z, const Village& village) const { return get_vnoise(x, z, village) <= AREA; }
    bool inside_village_terrain_blend_area(int x, int z, const Village& village) const {
        return get_vnoise(x, z, village) <= BLEND;
    }
    const Noise outline;

    // Returns the village whose middle lies in the column of the chunk with this lower corner, if there is one.
    std::optional<Village> villages_at_point(Pos corner) const;
    // Returns all villages that may reach into the chunk with this lower corner.
    std::vector<Village> villages_in_mapchunk(Pos corner) const;

private:
    // The middle of the village that a column of chunks would have if there were no others near it. `draw` returns
    // nullopt when the column gets no village or when the middle would lie in deep water or in mountains.
    struct Draw {
        int vx, vz;
        Random random;  // for drawing the rest of the village
    };
    std::optional<Draw> draw(Pos corner) const;
    // Whether `VILLAGE_CHECK_COUNT` allows a village in the column of the chunk with this lower corner.
    bool is_village_block(Pos corner) const;
    const VillageType* draw_type(Random& random, const std::string& id) const;

    const VillageConfig& config_;
    const VillageTypes& types_;
    const Buildings& buildings_;
    const VillageStore& villages_;
    const Noise wild_;  // the same noise as `wild` in engine/terrain/relief.cpp: low in deep water and mountains
};

}  // namespace hearthvale
