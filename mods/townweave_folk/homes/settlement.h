#pragma once

#include <string>

#include "mods/townweave/townweave.h"
#include "mods/townweave_folk/homes/plot_markers.h"
#include "mods/townweave_folk/homes/spawner.h"

namespace hearthvale {

// The corners of a house, by which villagers find what is theirs.
struct HouseArea {
    std::optional<Pos> pos1, pos2;
    static void fields(auto& r, auto&& field) {
        field("folkmind:area_pos1", r.pos1);
        field("folkmind:area_pos2", r.pos2);
    }
};

// What a plot marker keeps in its metadata of the house on its plot.
struct HouseRecord : HouseArea {
    bool replaced = false;  // the rest has been found out
    std::string building_type;
    VillagePlot plot_info, building_pos_data;
    std::vector<Neighbour> nearby_plotmarkers;
    std::optional<Entrance> entrance;
    NodeData node_data;
    int npc_count = 0;  // villagers for whom there is room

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

// The people of the villages. Each plot marker looks once at what its house has for people, and then brings those who
// live there, one by one. Who has come stands in the record of the village's plot: a marker may be lost and put back.
class Settlement {
public:
    // `npc` is the type of the villagers.
    Settlement(FolkMind& folkmind, TownWeave& townweave, Spawner& spawner, std::string npc);

    // All markers within `radius` of a place under the open sky.
    std::vector<Pos> markers_around(const Vec& place, double radius) const;
    // A marker forgets its house and its people. It looks at the house anew, and brings a new set of people.
    void restore(Pos marker);

private:
    // Much of a village comes into the land at once, but a step has time for few markers. False: the marker's timer
    // brings it back when it has its turn.
    bool has_turn(Pos marker);

    bool is_adapted(Pos marker) const;
    void adapt_townweave_plotmarker(Pos marker);
    std::optional<Entrance> find_entrance(const PlotMarkers::PlotData& plot) const;
    void start_timer(Pos marker);

    std::vector<VillagerEntry> people_of(const PlotMarkers::PlotData& plot) const;
    void set_people(const PlotMarkers::PlotData& plot, const std::vector<VillagerEntry>& people);
    // In older worlds the markers themselves know who has come.
    void take_over_people(Pos marker);

    void spawn_npc_on_plotmarker(Pos marker);
    // The next one of those whom the village has written down for the house; a stranger when all of them are there.
    Spawner::Settler choose_npc(const PlotMarkers::PlotData& plot, const Home& home) const;
    void find_work(Npc& self, Pos marker, const PlotMarkers::PlotData& plot, const Inhabitant* inhabitant) const;
    void find_neighbour(Npc& self, Pos marker) const;
    bool goes_to(Npc& self, Pos from, const Place& place) const;

    FolkMind& folkmind_;
    Engine& engine_;
    TownWeave& townweave_;
    Spawner& spawner_;
    const PlotMarkers markers_;
    const std::string npc_;
    Turns turns_{engine_.clock, 2};
};

}  // namespace hearthvale
