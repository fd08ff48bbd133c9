#pragma once

#include <string>
#include <utility>
#include <vector>

#include "mods/buildplan/building_record.h"
#include "mods/default/default.h"

namespace hearthvale {

// What comes out when somebody walks through a building that stands in a world, on level ground. Places are cells of
// its plan.
struct Inspection {
    using Way = std::vector<Pos>;
    // By front door: the ways that lead there from each bed or workplace, and last the one from there to the outside.
    using Ways = std::vector<std::vector<Way>>;

    std::vector<BuildingRecord::Bed> beds;
    std::vector<BuildingRecord::Bed> workplaces;
    Ways from_beds, from_workplaces;
    std::vector<std::pair<Pos, std::string>> faults;
};

// `corner` is where the plan's lowest corner lies; the building is neither turned nor mirrored.
Inspection inspect(const Engine& engine, const Default& default_, const BuildingRecord& building, Pos corner);

}  // namespace hearthvale
