#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/terrain/terrain.h"
#include "mods/townweave/area.h"
#include "mods/townweave/crowns.h"
#include "mods/townweave/ground.h"
#include "mods/townweave/trees.h"

namespace hearthvale {

class TownWeave;

// Puts villages into new land, chunk by chunk: finds the villages that reach into a chunk, fits the ground to them,
// builds their houses and roads, and plants what grows around them.
class VillageMapgen {
public:
    VillageMapgen(Engine& engine, BuildPlan& buildplan, Default& default_, TownWeave& townweave);

    void generate(const NewChunk& chunk);

private:
    void place_villages(const NewChunk& chunk, const VillageArea& area, const std::vector<const Village*>& villages);

    // Returns all villages that may reach into the chunk with this lower corner. New ones are planned and stored.
    std::vector<const Village*> find_villages(Pos corner);
    // Returns the stored village, after adding it if it is new. Returns nullptr when a village can't stand there: in
    // the sea, without room for a home (except for the first village and lone houses), or, for a lone house, on a steep
    // slope or in a river.
    const Village* find_or_store(Village candidate);
    std::optional<int> choose_height(const Village& village) const;
    std::optional<int> village_area_get_height(const Village& village) const;
    static void change_village_height(Village& village, int height);

    // Whether villages use anything at the heights of this chunk.
    bool villages_reach(const NewChunk& chunk, const VillageArea& area,
                        const std::vector<const Village*>& villages) const;
    int height_of(const VillageArea::Column& column, int old_height, const Village& village) const;
    void flatten_village_area(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area,
                              const std::vector<const Village*>& villages) const;
    void village_area_fill_with_plants(VoxelBuffer& buffer, const Box& chunk, const VillageArea& area,
                                       const std::vector<const Village*>& villages) const;
    ExtraCalls build(VoxelBuffer& buffer, const Box& chunk, Village& village) const;

    bool has_room(const VillageArea& area, Pos tree) const;
    // Grows a tree whose shape follows from its place, so that it is the same in all chunks into which it reaches.
    void grow(VoxelBuffer& buffer, Pos pos, NodeId sapling, bool snow) const;
    // Grows the trees in the gardens of houses, including those beside the chunk whose crowns reach into it.
    void grow_gardens(VoxelBuffer& buffer, const Box& chunk, const Village& village,
                      const ReplacementTable& materials) const;
    // Restores the plots beside the chunk in the buffer, so that writing it back doesn't change their houses.
    void spare_plots(VoxelBuffer& buffer, const Box& chunk, const VillageArea& area) const;
    void time_elapsed(const char* label);

    Engine& engine_;
    BuildPlan& buildplan_;
    TownWeave& townweave_;
    VillageGround ground_;
    VillageTrees trees_;
    VillageCrowns crowns_;
    VoxelBuffer buffer_;             // kept from chunk to chunk, since allocating it each time is slow
    std::set<std::string> refused_;  // ids of the villages that can't stand at their place
    const Noise roughness_;          // varies the edge of the land around lone houses
    struct Sapling {
        Pos cell;
        std::string name;
    };
    std::map<int, std::vector<Sapling>> gardens_;  // by the number of their building
    std::chrono::steady_clock::time_point t_now_;
};

}  // namespace hearthvale
