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
        int depth = 0;             // place in the list of widths, from 1 on
        int half1 = 0, half2 = 0;  // the widths of its sides
    };
    struct Side {
        int number;  // 1: towards higher x or z
        int o;       // of the plots on it
        int width;
    };

    int width(int depth) const;
    void lay(Road road);
    // Builds along one side, until the village or the free way ends.
    void build(const Road& road, const Side& side, std::vector<Road>& branches);
    bool try_building(const Road& road, const Side& side, Pos cursor);
    // The ground of the road between two places on it.
    GroundArea stretch(const Road& road, Pos from, Pos to) const;
    void prolong(GroundArea& main_road) const;

    bool inside(Pos p) const;
    bool placeable(const VillagePlot& plot) const;
    // How far one can go on towards a place before a building stands across the road.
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
    Pos end_;  // how far the road has to go
};

}  // namespace hearthvale
