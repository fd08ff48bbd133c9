#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/folkmind/places/locations.h"
#include "mods/townweave/houses.h"

namespace hearthvale {

// A plot marker near another one. Each marker keeps a list of those near it in its metadata.
struct Neighbour {
    Pos pos;
    std::string name;  // of the marker's node
    int plot_nr = 0;
    std::string village_id, building_type;
    std::optional<VillagePlot> building_pos_data;
    std::vector<PlacedNode> workplaces;

    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("name", r.name);
        field("plot_nr", r.plot_nr);
        field("village_id", r.village_id);
        field("building_type", r.building_type);
        field("building_pos_data", r.building_pos_data);
        field("workplaces", r.workplaces);
    }
};

// The plot markers of villages, and what the villages know about their plots.
class PlotMarkers {
public:
    PlotMarkers(const Map& map, const Locations& locations, const Houses& houses)
        : map_(map), locations_(locations), houses_(houses) {}

    // What a marker stands for. Without such a plot or building, the pointers are null and the type is empty.
    struct PlotData {
        std::string village_id;
        int plot_nr = 0;
        const VillagePlot* building_pos_data = nullptr;
        const BuildingRecord* building_data = nullptr;
        std::string building_type;
    };
    PlotData get_townweave_building_data(Pos marker) const;

    // Returns all markers within `radius`, at most one node higher or lower, sorted by their positions. Returns nullopt
    // when a part of that land isn't in memory.
    std::optional<std::vector<Neighbour>> find_plotmarkers(Pos pos, int radius, bool exclude_current_pos) const;

    // Returns the workplaces of a house and of the plots near it.
    static std::vector<WorkplaceEntry> workplaces(const std::string& building_type, const Plot& plot,
                                                  const std::vector<Neighbour>& nearby);

    // The nodes that count as plot markers: "townweave:plotmarker", and "folkmind:plotmarker", which no package of the
    // game registers.
    static const NodeSet NODES;

private:
    const Map& map_;
    const Locations& locations_;
    const Houses& houses_;
};

}  // namespace hearthvale
