#pragma once

#include <string>
#include <utility>
#include <vector>

#include "mods/buildplan/building_record.h"
#include "mods/default/default.h"

namespace hearthvale {

// What was found in a building that stands in a world, on level ground. Places are cells of its plan.
struct Inspection {
    using Way = std::vector<Pos>;
    // For each front door: the way to it from each bed or workplace, and last the way from the door to the outside.
    using Ways = std::vector<std::vector<Way>>;

    std::vector<BuildingRecord::Bed> beds;
    std::vector<BuildingRecord::Bed> workplaces;
    Ways from_beds, from_workplaces;
    std::vector<std::pair<Pos, std::string>> faults;
};

// Looks for ways and faults in a building whose lowest corner lies at `corner`. It must be neither turned nor mirrored.
Inspection inspect(const Engine& engine, const Default& default_, const BuildingRecord& building, Pos corner);

}  // namespace hearthvale
