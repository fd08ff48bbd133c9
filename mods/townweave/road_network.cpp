/*
 * Works out how the roads of a village hang together and leads along them. The result is kept in
 * the village's plots: the main road gets 0 as its parent, which also tells later calls that the
 * work is done. For a way, the parents are followed up from the starting road and from the
 * target's road until both lines meet. The joined list of roads is then turned into places by
 * moving along x and z, one axis at a time.
 */
#include "mods/townweave/road_network.h"

#include <algorithm>

namespace hearthvale {
namespace {

using Plots = std::vector<VillagePlot>;

// Plot numbers count from 1. The range isn't checked here, so a caller must rule out 0 and numbers
// past the end.
const VillagePlot& plot_at(const Plots& plots, int number) { return plots[static_cast<std::size_t>(number) - 1]; }
VillagePlot& plot_at(Plots& plots, int number) { return plots[static_cast<std::size_t>(number) - 1]; }

// Whether the first range begins or ends in the other one or right beside it: roads that only end beside each other are
// connected too.
bool touches(int from, int size, int other_from, int other_size) {
    // Both ends count. Another range from 10 with size 3 covers 10 to 12, and a road that starts
    // at 13 still touches it, as does one that covers 5 to 9.
    const auto within = [&](int c) { return c >= other_from && c <= other_from + other_size; };
    return within(from) || within(from + size);
}

void mark_roads_that_branch_off(Plots& plots, const std::map<int, int>& roads, int parent) {
    const VillagePlot& from = plot_at(plots, parent);
    for (const auto& [_, number] : roads) {
        VillagePlot& road = plot_at(plots, number);
        // A road that has a parent keeps it, so the first road to claim it wins, and the 0 of the
        // main road is never overwritten. Parallel roads don't branch off each other.
        if (!road.parent_road_plot && road.xdir != from.xdir &&
            touches(road.pos.x, road.bsizex, from.pos.x, from.bsizex) &&
            touches(road.pos.z, road.bsizez, from.pos.z, from.bsizez))
            road.parent_road_plot = parent;
    }
}

// Returns the plot numbers of the roads on the way from this road to the main road, both included.
std::vector<int> way_up(const Plots& plots, int road) {
    std::vector<int> way;
    // Ends after the main road, whose parent is 0. An unknown parent counts as 0 too, and a start
    // at 0 gives an empty way.
    while (road >= 1 && road <= static_cast<int>(plots.size()) && plot_at(plots, road).is_road()) {
        way.push_back(road);
        road = plot_at(plots, road).parent_road_plot.value_or(0);
    }
    return way;
}

}  // namespace

std::map<int, int> RoadNetwork::get_road_list(const std::string& village_id, bool force) {
    const Village* stored = villages_.find(village_id);
    if (stored == nullptr) return {};
    std::map<int, int> roads;
    const Plots& known = stored->to_add_data.bpos;
    for (std::size_t i = 0; i < known.size(); ++i)
        if (known[i].is_road()) roads[known[i].road_nr] = static_cast<int>(i) + 1;
    // Road number 1 is the main road, from which all parents are derived.
    if (!roads.contains(1)) return {};
    if (!force && plot_at(known, roads[1]).parent_road_plot == 0) return roads;

    Plots& plots = villages_.change(village_id)->to_add_data.bpos;
    for (const auto& [_, number] : roads) {
        VillagePlot& road = plot_at(plots, number);
        // A square road counts as running along x.
        road.xdir = road.bsizex >= road.bsizez;
    }
    // Has to come before the loop, which spreads only from roads that already have a parent.
    plot_at(plots, roads[1]).parent_road_plot = 0;
    // One pass is enough when a road has a higher number than the one it branches off, as `Roads`
    // numbers them.
    for (const auto& [_, number] : roads)
        if (plot_at(plots, number).parent_road_plot) mark_roads_that_branch_off(plots, roads, number);
    return roads;
}

Pos RoadNetwork::next_step_on_road_path(Pos pos, bool along_x, const GroundArea& plot) {
    // For a plot from x 10 with size 3, 7 moves to 10 and 20 moves to 12. A place already inside,
    // such as 11, goes to the far edge, 12.
    if (along_x)
        pos.x = pos.x < plot.pos.x ? plot.pos.x : plot.pos.x + plot.bsizex - 1;
    else
        pos.z = pos.z < plot.pos.z ? plot.pos.z : plot.pos.z + plot.bsizez - 1;
    return pos;
}

std::optional<std::vector<Pos>> RoadNetwork::get_path_from_pos_to_plot_via_roads(const std::string& village_id, Pos pos,
                                                                                 int target_plot_nr) {
    // Comes first, as it fills in the parents and directions that are read below.
    std::map<int, int> roads = get_road_list(village_id);
    const Village* village = villages_.find(village_id);
    if (village == nullptr || target_plot_nr < 1 || target_plot_nr > static_cast<int>(village->to_add_data.bpos.size()))
        return std::vector<Pos>{};
    const Plots& plots = village->to_add_data.bpos;
    const VillagePlot& target = plot_at(plots, target_plot_nr);

    int standing_on = 0;
    for (const auto& [_, number] : roads) {
        const VillagePlot& road = plot_at(plots, number);
        // Also reaches past the road's edges and four nodes up and down. Where several roads fit,
        // the one with the highest number is taken.
        const Box near{road.pos - Pos{1, 4, 1}, road.pos + Pos{road.bsizex + 1, 4, road.bsizez + 1}};
        if (road.parent_road_plot && near.contains(pos)) standing_on = number;
    }
    // This gives nullopt, unlike the empty list above.
    if (standing_on == 0) return {};

    // The way goes from each road to its parent, up to the first road that is on the way to the target too, and from
    // there down to the target.
    std::vector<int> way = way_up(plots, standing_on);
    std::vector<int> down;
    // With the ways 5, 3, 1 and 4, 3, 1, the roads meet at 3 and the result is 5, 3, 4. When the
    // target has no known road, the way runs up to the main road.
    for (const int number : way_up(plots, roads.contains(target.road_nr) ? roads[target.road_nr] : 0)) {
        const auto meeting = std::find(way.begin(), way.end(), number);
        if (meeting != way.end()) {
            way.erase(meeting + 1, way.end());
            break;
        }
        down.push_back(number);
    }
    way.insert(way.end(), down.rbegin(), down.rend());

    const VillagePlot& first = plot_at(plots, way.front());
    Pos p{pos.x, first.pos.y + 1, pos.z};
    // First goes across the road to one of its edges, then along each road up to the next one.
    p = next_step_on_road_path(p, !*first.xdir, first);
    std::vector<Pos> turns{p};
    for (std::size_t i = 0; i + 1 < way.size(); ++i) {
        p = next_step_on_road_path(p, *plot_at(plots, way[i]).xdir, plot_at(plots, way[i + 1]));
        turns.push_back(p);
    }

    const VillagePlot& last = plot_at(plots, way.back());
    GroundArea middle;
    // For a plot from x -20 with size 8 this covers -16 and -15, so the way stops at whichever
    // comes first.
    middle.pos = target.pos + Pos{target.bsizex / 2, 0, target.bsizez / 2};
    middle.bsizex = middle.bsizez = 2;
    p = next_step_on_road_path(p, *last.xdir, middle);
    turns.push_back(p);
    // The way ends at the side of the road, in front of the plot.
    p = next_step_on_road_path(p, !*last.xdir, middle);
    // The last step led across to the middle of the plot, so the place is drawn back to just off
    // the road.
    if (p.x < last.pos.x)
        p.x = last.pos.x - 1;
    else if (p.x >= last.pos.x + last.bsizex)
        p.x = last.pos.x + last.bsizex + 1;
    else if (p.z < last.pos.z)
        p.z = last.pos.z - 1;
    else if (p.z >= last.pos.z + last.bsizez)
        p.z = last.pos.z + last.bsizez + 1;
    turns.push_back(p);
    return turns;
}

}  // namespace hearthvale
