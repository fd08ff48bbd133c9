#pragma once

#include <optional>
#include <vector>

#include "mods/townweave/layout.h"
#include "mods/townweave/places.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// Finds houses that stand alone in the land. Each of them is a small village with one plot, drawn from the seed of its
// chunk.
class LoneHouses {
public:
    LoneHouses(const VillageConfig& config, const VillageTypes& types, const Buildings& buildings,
               const VillagePlaces& places, const VillageLayout& layout, const VillageStore& villages,
               const VillageLog& log);

    // Returns the houses that may reach into the chunk with this lower corner.
    std::vector<Village> houses_in_mapchunk(Pos corner) const;

    // The size of the ground that a house takes, with a space in front of it that is half as deep as the house.
    struct Ground {
        int xdim, zdim;
    };
    static Ground ground(const VillagePlot& plot);

private:
    // Returns the house that a chunk would have if there were nothing else near it.
    std::optional<Village> house_in_one_mapchunk(Pos corner) const;
    bool has_room(const Village& house, Pos corner) const;
    bool intersects(const Village& house, const Village& other) const;

    const VillageConfig& config_;
    const VillageTypes& types_;
    const Buildings& buildings_;
    const VillagePlaces& places_;
    const VillageLayout& layout_;
    const VillageStore& villages_;
    const VillageLog& log_;
};

}  // namespace hearthvale
