#pragma once

#include <queue>
#include <vector>

#include "mods/townweave/layout.h"

namespace hearthvale {

// Lays the roads of one village, with buildings on both sides. The main road crosses the village from low to high x.
// The other roads branch off at right angles, and are laid in the order in which they were planned.
class Roads {
public:
    Roads(const VillageLayout& layout, const Village& village, const VillageType& type, Random& random);

    std::vector<VillagePlot> lay();

private:
    struct Road {
        Pos start;
        Pos dir;
        int depth = 0;               // index in the list of widths, from 1 on
        int width1 = 0, width2 = 0;  // of its two halves
    };
    struct Side {
        int number;  // 1: towards higher x or z, 2: towards lower
        int o;       // `Plot::o` of the plots on this side
        int width;
    };

    int width(int depth) const;
    void lay(Road road);
    // Places buildings along one side of the road, until the village ends or a building blocks the way. Roads that are
    // to branch off there are added to `branches`.
    void build(const Road& road, const Side& side, std::vector<Road>& branches);
    bool try_building(const Road& road, const Side& side, Pos cursor);
    // Returns the ground that the road covers between two places on it.
    GroundArea stretch(const Road& road, Pos from, Pos to) const;
    void prolong(GroundArea& main_road) const;

    bool inside(Pos p) const;
    bool placeable(const VillagePlot& plot) const;
    // Returns the last place on the way from `from` to `to` that can be reached before a building stands across the
    // road.
    Pos free_way(const Road& road, Pos from, Pos to) const;
    void reach(const Road& road, Pos place);

    const VillageLayout& layout_;
    const Village& village_;
    const VillageType& type_;
    Random& random_;
    std::vector<int> widths_;
    std::vector<VillagePlot> plots_;
    std::queue<Road> pending_;
    int road_nr_ = 0;
    Pos farthest_;  // the farthest place that the current road has to reach
};

}  // namespace hearthvale
