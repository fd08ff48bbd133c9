#pragma once

#include <queue>
#include <vector>

#include "mods/townweave/layout.h"

namespace hearthvale {

// Lays the roads of one village, with the buildings on both sides. A main road crosses it from low to high x; others
// branch off at right angles, in the order in which they were met.
class Roads {
public:
    Roads(const VillageLayout& layout, const Village& village, const VillageType& type, Random& random);

    std::vector<VillagePlot> lay();

private:
    struct Road {
        Pos start;
        Pos dir;
        int depth;  // place in the list of widths, from 1 on
    };
    // One side of a road while it is built on.
    struct Side {
        int number;  // 1: towards higher x or z
        int o;       // of the plots on it
        int width;   // of its half of the road
    };

    int width(int depth) const;
    void lay(const Road& road);
    // Builds along one side. Answers where it ended.
    Pos build(const Road& road, const Side& side, std::vector<Road>& branches);
    bool try_building(const Road& road, const Side& side, Pos cursor);
    VillagePlot road_plot(const Road& road, Pos end, int width1, int width2) const;

    bool inside(Pos p) const;
    // Whether a building stands across the road at a place.
    bool blocked(const Road& road, Pos cursor, int width) const;
    bool placeable(const VillagePlot& plot) const;
    void reach(const Road& road, Pos place);

    const VillageLayout& layout_;
    const Village& village_;
    const VillageType& type_;
    Random& random_;
    std::vector<int> widths_;
    std::vector<VillagePlot> plots_;
    std::queue<Road> pending_;
    int road_nr_ = 0;
    Pos end_;  // how far the road has to go
};

}  // namespace hearthvale
