#pragma once

#include <optional>
#include <string>
#include <vector>

#include "mods/buildplan/replacements.h"
#include "mods/townweave/buildings.h"
#include "mods/townweave/materials.h"
#include "mods/townweave/places.h"
#include "mods/townweave/village.h"

namespace hearthvale {

// Whether two pieces of ground share a place. Those that only touch don't; one without width is a line.
bool collide(const GroundArea& a, const GroundArea& b);

// Plans villages: their names, roads and plots, what they are built of and what grows around.
class VillageLayout {
public:
    VillageLayout(const VillageConfig& config, const VillageLog& log, const VillageTypes& types,
                  const Buildings& buildings, const VillagePlaces& places, const Materials& materials,
                  const Replacements& replacements, const Registry& content);

    // Names a village and plans it, unless it is planned already. A lone house has its plot from the beginning.
    void generate_village(Village& village) const;

    // How a building of a type stands at a road on its side `o`. Plots that exist already keep out what would come
    // too often. Nothing when no building fits.
    std::optional<VillagePlot> choose_building_rotated(const std::vector<VillagePlot>& plots, Pos pos, Random& random,
                                                       int o, const std::string& village_type) const;

    // How many buildings have somebody who lives or works in them.
    int count_inhabitated_buildings(const Village& village) const;

private:
    std::string generate_village_name_with_prefix(Random& random, const Village& village) const;
    std::optional<int> choose_building(const std::vector<VillagePlot>& plots, Random& random,
                                       const std::string& village_type) const;
    std::vector<DirtRoad> generate_dirt_roads(const Village& village) const;
    std::vector<VillagePlant> plants(const Village& village, const VillageType& type) const;

    friend class Roads;

    const VillageConfig& config_;
    const VillageLog& log_;
    const VillageTypes& types_;
    const Buildings& buildings_;
    const VillagePlaces& places_;
    const Materials& materials_;
    const Replacements& replacements_;
    const Registry& content_;
};

}  // namespace hearthvale
