#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/world/voxel_buffer.h"
#include "mods/buildplan/building_record.h"
#include "mods/buildplan/plot.h"
#include "mods/buildplan/replacements.h"
#include "mods/buildplan/save_restore.h"

namespace hearthvale {

class Engine;

// Reads building plans, and places them in other materials, turned and mirrored.
//
// Who makes villages adds his buildings once, and places them chunk by chunk:
//
//     if (auto record = buildplan.analyze_file(entry)) buildplan.buildings[number] = *record;
//
//     VoxelBuffer buffer = chunk.buffer(map);
//     ExtraCalls calls = buildplan.place_buildings(buffer, buffer.area(), village, plots);
//     map.write(buffer);
//     buildplan.spare_used(calls);  // of all villages, before the others
//     buildplan.call_on_construct(calls);
//     buildplan.call_door_setup(calls);
//     for (const ExtraCalls::Chest& chest : calls.chests) buildplan.fill_chest_random(chest, random);
class BuildPlan {
public:
    explicit BuildPlan(Engine& engine);

    SaveRestore save_restore;
    Replacements replacements;
    CidTable cid;  // with nothing replaced; from the moment when all packages have loaded

    // ---- Plans.

    // By their numbers, from 1 on.
    std::map<int, BuildingRecord> buildings;

    // Reads the plan that an entry names: its binary file, else its text file, of which a binary copy
    // is kept beside it when `store_as_vxp` is set. Nothing, and a line in the log, when neither reads.
    std::optional<BuildingRecord> analyze_file(const BuildingEntry& entry, bool store_as_vxp = false);

    // ---- Into a buffer.

    // What all plots of a village share.
    struct Village {
        std::string id;
        ReplacementTable replacements;
        NodeId road_node = AIR;
        bool roads = true;  // small villages have none
    };
    // Writes all plots, as far as they lie inside `bounds`. Their places in the list, from 1 on, are the
    // plot numbers that markers and spawners name. Plots are of any type derived from Plot.
    template <class Plots>
    ExtraCalls place_buildings(VoxelBuffer& buffer, Box bounds, const Village& village, Plots& plots) {
        std::vector<Plot*> all;
        for (Plot& plot : plots) all.push_back(&plot);
        return place_plots(buffer, bounds, village, all);
    }
    // A way of one material, with two nodes of air above it.
    static void place_road(VoxelBuffer& buffer, Box bounds, const GroundArea& road, NodeId material);

    // ---- After the buffer is in the map.

    // Leaves out of the following calls what somebody may live in already, since parts of a building are
    // written again with every chunk near them: each place that has metadata.
    void spare_used(ExtraCalls& calls) const;
    void call_on_construct(const ExtraCalls& calls) const;
    void call_door_setup(const ExtraCalls& calls) const;
    // The same random numbers give the same goods.
    void fill_chest_random(const ExtraCalls::Chest& chest, Random& random) const;

    // ---- In the world.

    // Air above the ground, earth below it.
    void clear_area(Box box, int ground_level, const ReplacementTable& replacements = {}) const;

private:
    ExtraCalls place_plots(VoxelBuffer& buffer, Box bounds, const Village& village, const std::vector<Plot*>& plots);

    Engine& engine_;
};

}  // namespace hearthvale
