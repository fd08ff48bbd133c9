#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "mods/townweave/village_store.h"

namespace hearthvale {

// Which road of a village leaves which, and the way along them.
class RoadNetwork {
public:
    explicit RoadNetwork(VillageStore& villages) : villages_(villages) {}

    // Plot numbers of the roads by their road numbers. Tells each road plot its direction and which road it leaves;
    // that is worked out once, or again with `force`.
    std::map<int, int> get_road_list(const std::string& village_id, bool force = false);

    // The turns of the way from a place on a road, or beside it, to a plot. Empty for a village or a plot that doesn't
    // exist, nothing for a place that lies at no road.
    std::optional<std::vector<Pos>> get_path_from_pos_to_plot_via_roads(const std::string& village_id, Pos pos,
                                                                        int target_plot_nr);

    // Moves a place along x or z onto the edge of a plot.
    static Pos next_step_on_road_path(Pos pos, bool along_x, const GroundArea& plot);

private:
    VillageStore& villages_;
};

}  // namespace hearthvale
