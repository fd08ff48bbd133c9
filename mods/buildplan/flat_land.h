#pragma once

#include <optional>
#include <vector>

#include "engine/terrain/terrain.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {

// Finds level ground in a chunk that has just been made, for single buildings without a village.
class FlatLand {
public:
    FlatLand(Engine& engine, BuildPlan& buildplan, NewChunk chunk)
        : engine_(engine), buildplan_(buildplan), chunk_(std::move(chunk)) {}

    struct Search {
        int sizex = 0, sizez = 0;  // of the building as it is stored
        int min_height = 0, max_height = 0;
        int front = 0, back = 0, right = 0, left = 0;  // free ground around it
        int rotation = 0;                              // quarter turns that it has anyway
        bool floating = false;                         // the sea's floor counts as level
    };
    // Places in the heightmap: the far corners of level ground that is as long along x as asked for, or along z.
    struct Candidates {
        std::vector<int> places_x, places_z;
    };
    Candidates find_flat_land_get_candidates_fast(int length, int width, const Search& search) const;

    struct Place {
        int i = 0;  // the far corner's place in the heightmap
        Pos plot_start, plot_end;
        Pos build_start, build_end;
        int plot_rotation = 0, build_rotation = 0;  // degrees
    };
    std::optional<Place> find_flat_land_for_building_with_border(const Search& search) const;
    // Places a building of random materials on such ground, with goods in its chests. Answers where; nothing when
    // there is no room.
    std::optional<Place> place_schematic_on_flat_land(const Search& search, BuildingRecord building,
                                                      ReplacementList replacements = {});
    // No later search finds the ground whose far corner lies there.
    void mark_flat_land_as_used(int i, int sizex, int sizez);

private:
    int width() const { return chunk_.box.size().x; }
    int height(int i) const {
        return i >= 0 && static_cast<std::size_t>(i) < chunk_.heightmap.size()
                   ? chunk_.heightmap[static_cast<std::size_t>(i)]
                   : 0;
    }
    int height_at(int x, int z) const { return height((z - chunk_.box.min.z) * width() + x - chunk_.box.min.x); }
    // Ships lie on the water, wrecks on its ground.
    void settle(Place& place, const BuildingRecord& building) const;

    Engine& engine_;
    BuildPlan& buildplan_;
    NewChunk chunk_;
};

}  // namespace hearthvale
