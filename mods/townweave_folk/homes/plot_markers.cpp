/*
 * Finds out which village plot a marker stands for, and which other markers and workplaces lie
 * near it. A marker's metadata holds only a village id and a plot number; these are looked up in
 * Houses, and the results are passed on as pointers to records that are kept elsewhere. The search
 * for neighbours makes copies instead, so that they can be stored with a marker, and workplaces()
 * joins such a list with the plot's own workplaces.
 */
#include "mods/townweave_folk/homes/plot_markers.h"

namespace hearthvale {

const NodeSet PlotMarkers::NODES{"townweave:plotmarker", "folkmind:plotmarker"};

PlotMarkers::PlotData PlotMarkers::get_townweave_building_data(Pos marker) const {
    PlotData data;
    const NodeMeta* const meta = map_.find_meta(marker);
    if (meta == nullptr) return data;
    data.village_id = meta->text("village_id");
    data.plot_nr = meta->integer("plot_nr");
    const auto found = houses_.get_plot_and_building_data(data.village_id, data.plot_nr);
    // The id and the number are kept even if there is no such plot, so callers have to check the
    // pointers.
    if (!found) return data;
    data.building_pos_data = &found->bpos;
    data.building_data = &found->building_data;
    data.building_type = found->building_data.entry.typ;
    return data;
}

std::optional<std::vector<Neighbour>> PlotMarkers::find_plotmarkers(Pos pos, int radius,
                                                                    bool exclude_current_pos) const {
    const Pos reach{radius, 1, radius};
    const auto found = locations_.find_node_in_area(pos - reach, pos + reach, NODES);
    // This is nullopt, not an empty list: callers must be able to tell unloaded land from land
    // without neighbours.
    if (!found) return {};
    std::vector<Neighbour> markers;
    for (const Pos& place : *found) {
        if (exclude_current_pos && place == pos) continue;
        Neighbour& marker = markers.emplace_back(Neighbour{.pos = place, .name = map_.name(place)});
        // A "folkmind:plotmarker" is listed with its position and name only.
        if (marker.name != "townweave:plotmarker") continue;
        const PlotData data = get_townweave_building_data(place);
        marker.plot_nr = data.plot_nr;
        marker.village_id = data.village_id;
        marker.building_type = data.building_type;
        if (data.building_pos_data == nullptr) continue;
        marker.building_pos_data = *data.building_pos_data;
        // The people of a plot are kept among its unknown entries, and they don't belong in the
        // copies that other markers store.
        marker.building_pos_data->unknown = {};
        marker.workplaces = data.building_pos_data->workplaces;
    }
    return markers;
}

std::vector<WorkplaceEntry> PlotMarkers::workplaces(const std::string& building_type, const Plot& plot,
                                                    const std::vector<Neighbour>& nearby) {
    std::vector<WorkplaceEntry> found;
    const auto add = [&](const std::vector<PlacedNode>& workplaces, const std::string& type, bool near_by) {
        for (const PlacedNode& workplace : workplaces) {
            WorkplaceEntry& entry = found.emplace_back();
            entry.node_pos = workplace.pos;
            entry.workplace = to_value(workplace);
            entry.building_type = type;
            entry.surrounding_workplace = near_by;
        }
    };
    add(plot.workplaces, building_type, false);
    for (const Neighbour& neighbour : nearby) add(neighbour.workplaces, neighbour.building_type, true);
    return found;
}

}  // namespace hearthvale
