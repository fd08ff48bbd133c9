/*
 * Answers questions about village houses by going from a village id to its plot, and from the
 * plot's building type to the building record. Cells of the building's plan then become places in
 * the world through `transform_coordinates`, which doors, paths and workplaces share. Nothing is
 * cached here, so each answer follows the present content of the two stores.
 */
#include "mods/townweave/houses.h"

#include <algorithm>

#include "mods/buildplan/rotation.h"

namespace hearthvale {

std::optional<Houses::PlotAndBuilding> Houses::get_plot_and_building_data(const std::string& village_id,
                                                                          int plot_nr) const {
    const Village* village = villages_.find(village_id);
    const VillagePlot* plot = village == nullptr ? nullptr : village->plot(plot_nr);
    const BuildingRecord* building = plot == nullptr ? nullptr : buildings_.find(plot->btype);
    if (building == nullptr) return {};
    // The result refers to the stored records and doesn't copy them, so it is valid only as long
    // as they stay in place.
    return PlotAndBuilding{*plot, *building};
}

BuildingRecord::Bed Houses::transform_coordinates(const VillagePlot& plot, BuildingRecord::Bed cell) const {
    const BuildingRecord& building = *buildings_.find(plot.btype);
    const Orientation orientation(plot.brotate, plot.mirror, building.axis);
    return {plot.pos + Pos{0, building.yoff, 0} + orientation.place_of(cell.pos, building.plan.size),
            rotation_table(ParamType2::facedir, orientation)[static_cast<std::uint8_t>(cell.param2)]};
}

Pos Houses::transform_coordinates(const VillagePlot& plot, Pos cell) const {
    // Goes through the version for beds and drops the `param2`, so that both place a cell alike.
    return transform_coordinates(plot, BuildingRecord::Bed{cell}).pos;
}

std::vector<Pos> Houses::get_front_doors(const VillagePlot& plot) const {
    std::vector<Pos> doors;
    for (const Pos door : buildings_.dwelling(plot.btype).front_door_list)
        doors.push_back(transform_coordinates(plot, door));
    return doors;
}

Houses::Way Houses::get_path_from_bed_to_outside(const std::string& village_id, int plot_nr, int bed_nr,
                                                 int door_nr) const {
    const auto found = get_plot_and_building_data(village_id, plot_nr);
    if (!found) return {};
    const auto& [plot, building] = *found;
    const auto doors = buildings_.path_info.find(building.entry.vxp_path + building.entry.scm);
    // Numbers count from 1. They are checked as signed values before the cast, since 0 less 1
    // would wrap around to a huge index.
    const auto has = [](const auto& list, int nr) { return nr >= 1 && nr <= static_cast<int>(list.size()); };
    if (doors == buildings_.path_info.end() || !has(doors->second, door_nr)) return {};
    const auto& ways = doors->second[static_cast<std::size_t>(door_nr) - 1];
    if (!has(ways, bed_nr)) return {};

    std::vector<Pos> path;
    const auto follow = [&](const std::vector<std::vector<int>>& way) {
        for (const std::vector<int>& place : way) {
            const Pos step = transform_coordinates(plot, PathInfo::cell(place));
            if (path.empty() || path.back() != step) path.push_back(step);  // both ways have the place at the door
        }
    };
    // The last entry is the way from the door to the outside, which the beds share. With three
    // beds there are four entries: bed 2 follows the second and then the fourth, while number 4
    // follows the fourth alone.
    follow(ways[static_cast<std::size_t>(bed_nr) - 1]);
    if (bed_nr < static_cast<int>(ways.size())) follow(ways.back());
    return path;
}

Houses::Way Houses::get_path_from_outside_to_bed(const std::string& village_id, int plot_nr, int bed_nr,
                                                 int door_nr) const {
    Way path = get_path_from_bed_to_outside(village_id, plot_nr, bed_nr, door_nr);
    // An unknown way stays nullopt.
    if (path) std::reverse(path->begin(), path->end());
    return path;
}

const Inhabitant* Houses::get_mob_data(const std::string& village_id, int plot_nr, int bed_nr) const {
    const Village* village = villages_.find(village_id);
    const VillagePlot* plot = village == nullptr ? nullptr : village->plot(plot_nr);
    return plot == nullptr ? nullptr : plot->inhabitant(bed_nr);
}

std::optional<Pos> Houses::get_workplace(const std::string& village_id, const Inhabitant& inhabitant) const {
    // Plots count from 1, so 0 stands for an inhabitant without a plot to work at.
    const auto work = get_plot_and_building_data(village_id, inhabitant.works_at.value_or(0));
    if (!work || !inhabitant.workplace) return {};
    const auto& workplaces = buildings_.dwelling(work->bpos.btype).workplace_list;
    // A workplace number of 0 wraps around to the greatest index here, so the one comparison below
    // rejects it as well as numbers past the end.
    const auto number = static_cast<std::size_t>(*inhabitant.workplace) - 1;
    if (number >= workplaces.size()) return {};
    return transform_coordinates(work->bpos, workplaces[number].pos);
}

}  // namespace hearthvale
