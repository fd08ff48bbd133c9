#pragma once

#include <string>

#include "mods/townweave/townweave.h"
#include "mods/townweave_folk/homes/plot_markers.h"
#include "mods/townweave_folk/homes/spawner.h"

namespace hearthvale {

// The corners of a house, which its plot marker keeps so that villagers can find what is in it.
struct HouseArea {
    std::optional<Pos> pos1, pos2;
    static void fields(auto& r, auto&& field) {
        field("folkmind:area_pos1", r.pos1);
        field("folkmind:area_pos2", r.pos2);
    }
};

// What a plot marker keeps in its metadata about the house on its plot.
struct HouseRecord : HouseArea {
    bool replaced = false;  // the other fields have been filled in
    std::string building_type;
    VillagePlot plot_info, building_pos_data;  // both are copies of the village's record of the plot
    std::vector<Neighbour> nearby_plotmarkers;
    std::optional<Entrance> entrance;
    NodeData node_data;
    int npc_count = 0;  // how many villagers may live there

    static void fields(auto& r, auto&& field) {
        HouseArea::fields(r, field);
        field("replaced", r.replaced);
        field("building_type", r.building_type);
        field("plot_info", r.plot_info);
        field("building_pos_data", r.building_pos_data);
        field("nearby_plotmarkers", r.nearby_plotmarkers);
        field("entrance", r.entrance);
        field("node_data", r.node_data);
        field("npc_count", r.npc_count);
    }
};

// The settling of people in the villages. Each plot marker finds out once what its house offers to villagers, and then
// creates the people who live there, one by one. Those who have come are listed in the village's record of the plot,
// not in the marker, because a marker may be removed and placed again.
class Settlement {
public:
    // `npc` is the type of the villagers.
    Settlement(FolkMind& folkmind, TownWeave& townweave, Spawner& spawner, std::string npc);

    // Returns all plot markers around a position that have air above them.
    std::vector<Pos> markers_around(const Vec& place, double radius) const;
    // Makes a marker forget its house and its people. It then looks at the house again and creates new people.
    void restore(Pos marker);

private:
    // Whether a marker may do its work in this step. Many markers may be loaded at once, but a step only has time for a
    // few. The others are called again by their timers.
    bool has_turn(Pos marker);

    bool is_adapted(Pos marker) const;
    void adapt_townweave_plotmarker(Pos marker);
    std::optional<Entrance> find_entrance(const PlotMarkers::PlotData& plot) const;
    void start_timer(Pos marker);

    std::vector<VillagerEntry> people_of(const PlotMarkers::PlotData& plot) const;
    void set_people(const PlotMarkers::PlotData& plot, const std::vector<VillagerEntry>& people);
    // Moves the list of people from the marker, where older worlds have it, to the village's record of the plot.
    void take_over_people(Pos marker);

    void spawn_npc_on_plotmarker(Pos marker);
    // Chooses the next person whom the village has planned for the house, or a stranger when all of them have come.
    Spawner::Settler choose_npc(const PlotMarkers::PlotData& plot, const Home& home) const;
    void find_work(Npc& self, Pos marker, const PlotMarkers::PlotData& plot, const Inhabitant* inhabitant) const;
    void find_neighbour(Npc& self, Pos marker) const;
    bool can_walk_both_ways(Npc& self, Pos from, const Place& place) const;

    FolkMind& folkmind_;
    Engine& engine_;
    TownWeave& townweave_;
    Spawner& spawner_;
    const PlotMarkers markers_;
    const std::string npc_;
    WorkLimiter work_limiter_{engine_.clock, 2};
};

}  // namespace hearthvale
