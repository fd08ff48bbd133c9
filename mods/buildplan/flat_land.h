#pragma once

#include <optional>
#include <vector>

#include "engine/terrain/terrain.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {

// Finds level ground for lone buildings in a chunk that has just been made.
class FlatLand {
public:
    FlatLand(Engine& engine, BuildPlan& buildplan, NewChunk chunk)
        : engine_(engine), buildplan_(buildplan), chunk_(std::move(chunk)) {}

    struct Search {
        int sizex = 0, sizez = 0;  // of the building as it is stored
        int min_height = 0, max_height = 0;
        int front = 0, back = 0, right = 0, left = 0;  // free ground around the building
        int rotation = 0;                              // quarter turns of the building in addition to those of its plot
        bool floating = false;                         // for ships: uneven ground under the sea counts as level
    };
    // Heightmap indices of the far corners of level ground, which are those with the largest x and z: `places_x` for
    // ground whose length lies along x, `places_z` along z.
    struct Candidates {
        std::vector<int> places_x, places_z;
    };
    Candidates find_flat_land_get_candidates_fast(int length, int width, const Search& search) const;

    struct Place {
        int i = 0;  // heightmap index of the plot's far corner
        Pos plot_start, plot_end;
        Pos build_start, build_end;
        int plot_rotation = 0, build_rotation = 0;  // degrees
    };
    std::optional<Place> find_flat_land_for_building_with_border(const Search& search) const;
    // Places a building in random materials on level ground and fills its chests. Returns the place, or nullopt when
    // there is no room.
    std::optional<Place> place_schematic_on_flat_land(const Search& search, BuildingRecord building,
                                                      ReplacementList replacements = {});
    // Marks ground as occupied, so that no later search finds it. `i` is the heightmap index of its far corner.
    void mark_flat_land_as_used(int i, int sizex, int sizez);

private:
    int width() const { return chunk_.box.size().x; }
    int height(int i) const {
        return i >= 0 && static_cast<std::size_t>(i) < chunk_.heightmap.size()
                   ? chunk_.heightmap[static_cast<std::size_t>(i)]
                   : 0;
    }
    int height_at(int x, int z) const { return height((z - chunk_.box.min.z) * width() + x - chunk_.box.min.x); }
    // Sets the height of ships, which lie on the water, and of wrecks, which lie on the ground below it.
    void set_height_at_sea(Place& place, const BuildingRecord& building) const;

    Engine& engine_;
    BuildPlan& buildplan_;
    NewChunk chunk_;
};

}  // namespace hearthvale
