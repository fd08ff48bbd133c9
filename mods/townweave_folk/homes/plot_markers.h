#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/folkmind/places/locations.h"
#include "mods/townweave/houses.h"

namespace hearthvale {

// A plot marker near another one, which keeps a list of them in its metadata.
struct Neighbour {
    Pos pos;
    std::string name;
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

// Tells what villages know of the plot on which a marker stands.
class PlotMarkers {
public:
    PlotMarkers(const Map& map, const Locations& locations, const Houses& houses)
        : map_(map), locations_(locations), houses_(houses) {}

    // Null and "" where there is no such village, plot or building any more.
    struct PlotData {
        std::string village_id;
        int plot_nr = 0;
        const VillagePlot* building_pos_data = nullptr;
        const BuildingRecord* building_data = nullptr;
        std::string building_type;
    };
    PlotData get_townweave_building_data(Pos marker) const;

    // All markers within `radius` at about the same height, by their places. Nothing: some of that land isn't in
    // memory.
    std::optional<std::vector<Neighbour>> find_plotmarkers(Pos pos, int radius, bool exclude_current_pos) const;

    // The workplaces of a house: its own, and those of the plots around.
    static std::vector<WorkplaceEntry> workplaces(const std::string& building_type, const Plot& plot,
                                                  const std::vector<Neighbour>& nearby);

    static const NodeSet NODES;

private:
    const Map& map_;
    const Locations& locations_;
    const Houses& houses_;
};

}  // namespace hearthvale
