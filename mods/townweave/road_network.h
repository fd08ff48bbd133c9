#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "mods/townweave/village_store.h"

namespace hearthvale {

// Tells which road of a village branches off which other, and finds ways along them.
class RoadNetwork {
public:
    explicit RoadNetwork(VillageStore& villages) : villages_(villages) {}

    // Returns the plot numbers of a village's roads, by their road numbers. Also stores in each road's plot its
    // direction and the road that it branches off, if that isn't known yet, or again with `force`.
    std::map<int, int> get_road_list(const std::string& village_id, bool force = false);

    // Returns the places at which the way from `pos` to a plot turns. The list is empty when there is no such village
    // or plot. Returns nullopt when `pos` is neither on a road nor beside one.
    std::optional<std::vector<Pos>> get_path_from_pos_to_plot_via_roads(const std::string& village_id, Pos pos,
                                                                        int target_plot_nr);

    // Moves a place along x or z to the edge of a plot.
    static Pos next_step_on_road_path(Pos pos, bool along_x, const GroundArea& plot);

private:
    VillageStore& villages_;
};

}  // namespace hearthvale
