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

// Whether two pieces of ground overlap. It isn't enough that their edges touch. A piece without width overlaps what it
// runs through.
bool collide(const GroundArea& a, const GroundArea& b);

// Plans villages: their names, roads and plots, the materials of their houses, and their plants.
class VillageLayout {
public:
    VillageLayout(const VillageConfig& config, const VillageLog& log, const VillageTypes& types,
                  const Buildings& buildings, const VillagePlaces& places, const Materials& materials,
                  const Replacements& replacements, const Registry& content);

    // Names a village, and plans it unless it has a plan already. A lone house comes with its plot.
    void generate_village(Village& village) const;

    // Returns a plot at `pos` for a building of this village type, turned so that its side `o` (see `Plot::o`) faces
    // the road. Buildings that would come too often, given the village's other `plots`, aren't chosen. Returns nullopt
    // when no building was found.
    std::optional<VillagePlot> choose_building_rotated(const std::vector<VillagePlot>& plots, Pos pos, Random& random,
                                                       int o, const std::string& village_type) const;

    // Returns the number of buildings in which somebody lives or works.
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
