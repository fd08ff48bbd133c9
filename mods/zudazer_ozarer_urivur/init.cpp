/*
 * Adds a type of village with steel and coal as its look, and the houses that belong to it.
 */
#include "mods/zudazer_ozarer_urivur/building_list.h"
#include "mods/zudazer_ozarer_urivur/zudazer_ozarer_urivur.h"

namespace hearthvale {

ZudazerOzarerUrivur::ZudazerOzarerUrivur(Engine&, TownWeave& townweave) : townweave_(townweave) {
    // The replacement function holds `this`, so the object must stay in place while villages can
    // still be built.
    townweave.types.add_village_type({
        .name = "modern_houses",
        .min = 15,
        .max = 30,
        .texture = "default_steelblock.png",
        .roadsize_list = std::vector<int>(5, 6),
        .road_materials = std::vector<std::string>(7, "default:coalblock"),
        .replacement_function = [this](Random& random,
                                       ReplacementList& list) { replacements_modern_houses(random, list); },
    });
    for (const BuildingEntry& building : modern_buildings()) townweave.buildings.add_building(building);
}

void ZudazerOzarerUrivur::replacements_modern_houses(Random& random, ReplacementList& list) const {
    // The choices include default:wood itself beside junglewood, so plain wood remains one of the
    // outcomes.
    townweave_.materials.replace_materials(list, random, {"default:wood"}, {""}, {"default:wood", "default:junglewood"},
                                           "default:wood");
}

}  // namespace hearthvale
