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

// Puts villages into new land, chunk by chunk: finds those that reach into it, fits the ground to them, builds their
// houses and roads, and plants what grows around.
class VillageMapgen {
public:
    VillageMapgen(Engine& engine, BuildPlan& buildplan, Default& default_, TownWeave& townweave);

    void generate(const NewChunk& chunk);

private:
    void place_villages(const NewChunk& chunk, const VillageArea& area, const std::vector<const Village*>& villages);

    // All villages that may reach into a chunk. New ones are planned and stored.
    std::vector<const Village*> find_villages(Pos corner);
    // Null for what would stand in the sea, a lone house on a cliff or in a river, and a village without room for a
    // home.
    const Village* find_or_store(Village candidate);
    std::optional<int> choose_height(const Village& village) const;
    std::optional<int> village_area_get_height(const Village& village) const;
    static void change_village_height(Village& village, int height);

    // Whether anything of a village lies at the heights of this chunk.
    bool reaches(const NewChunk& chunk, const VillageArea& area, const std::vector<const Village*>& villages) const;
    int height_of(const VillageArea::Column& column, int old_height, const Village& village) const;
    void flatten_village_area(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area,
                              const std::vector<const Village*>& villages) const;
    void village_area_fill_with_plants(VoxelBuffer& buffer, const Box& chunk, const VillageArea& area,
                                       const std::vector<const Village*>& villages) const;
    ExtraCalls build(VoxelBuffer& buffer, const Box& chunk, Village& village) const;

    bool has_room(const VillageArea& area, Pos tree) const;
    // A tree has the same shape for all chunks over which it stands.
    void grow(VoxelBuffer& buffer, Pos pos, NodeId sapling, bool snow) const;
    // Trees that belong to houses; also those beside the chunk, whose crowns hang into it.
    void grow_gardens(VoxelBuffer& buffer, const Box& chunk, const Village& village,
                      const ReplacementTable& materials) const;
    // Houses beside the chunk stay as they are.
    void spare_plots(VoxelBuffer& buffer, const Box& chunk, const VillageArea& area) const;
    void time_elapsed(const char* label);

    Engine& engine_;
    BuildPlan& buildplan_;
    TownWeave& townweave_;
    VillageGround ground_;
    VillageTrees trees_;
    VillageCrowns crowns_;
    VoxelBuffer buffer_;             // of the chunk at hand: to take new memory each time is slow
    std::set<std::string> refused_;  // ids of those without a place
    const Noise roughness_;          // of the land around lone houses
    struct Sapling {
        Pos cell;
        std::string name;
    };
    std::map<int, std::vector<Sapling>> gardens_;  // by building
    std::chrono::steady_clock::time_point t_now_;
};

}  // namespace hearthvale
