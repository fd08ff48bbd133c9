/*
 * Lists three houses that differ only in their plan.
 */
#include "mods/zudazer_ozarer_urivur/building_list.h"

namespace hearthvale {

std::vector<BuildingEntry> modern_buildings() {
    std::vector<BuildingEntry> buildings;
    // The weight "modern_houses" must match the name of the village type in init.cpp, or these
    // houses wouldn't be tied to it.
    for (const char* plan : {"modern_house_a_5_270", "modern_house_facade_2_90", "modern_house_serenity_1_180"})
        buildings.push_back({.scm = plan,
                             .vxp_path = "zudazer_ozarer_urivur/schems/",
                             .typ = "house",
                             .weight = {{"modern_houses", 1}, {"single", 1}},
                             .inh = 2});
    return buildings;
}

}  // namespace hearthvale
