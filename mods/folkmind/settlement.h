#pragma once

#include <string>

#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/plot_markers.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {

// The people of the villages. Each plot marker looks once at what its building has for them, and then brings those who
// live there, one by one.
class Settlement {
public:
    // `npc` is their type.
    Settlement(FolkMind& folkmind, TownWeave& townweave, std::string npc);

private:
    // Much of a village comes into the land at once, but a step has time for few markers. False: its timer brings it
    // back when it has its turn.
    bool has_turn(Pos marker);

    bool is_adapted(Pos marker) const;
    void adapt_townweave_plotmarker(Pos marker);
    std::optional<Entrance> find_entrance(const PlotMarkers::PlotData& plot) const;
    void calculate_npc_spawning_on_plotmarker(Pos marker, std::size_t beds);
    void start_timer(Pos marker);

    void spawn_npc_on_plotmarker(Pos marker);
    // Who comes next of those whom the village has written down; a stranger when all are there.
    NpcInfo choose_npc(const PlotMarkers::PlotData& plot, const Home& home) const;
    void find_work(Npc& self, Pos marker, const PlotMarkers::PlotData& plot, const Inhabitant* inhabitant) const;
    void find_neighbour(Npc& self, Pos marker) const;
    bool goes_to(Npc& self, Pos from, const Place& place) const;

    void register_restore_plotmarkers();
    void restore(Pos marker);

    FolkMind& folkmind_;
    Engine& engine_;
    TownWeave& townweave_;
    const PlotMarkers markers_;
    const std::string npc_;
    Turns turns_{engine_.clock, 2};
};

}  // namespace hearthvale
