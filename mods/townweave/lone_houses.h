#pragma once

#include <optional>
#include <vector>

#include "mods/townweave/layout.h"
#include "mods/townweave/places.h"
#include "mods/townweave/village_store.h"

namespace hearthvale {

// Houses that stand alone in the land. Each is a small village with one plot, drawn from the seed of its chunk.
class LoneHouses {
public:
    LoneHouses(const VillageConfig& config, const VillageTypes& types, const Buildings& buildings,
               const VillagePlaces& places, const VillageLayout& layout, const VillageStore& villages,
               const VillageLog& log);

    // Those that may reach into a chunk.
    std::vector<Village> houses_in_mapchunk(Pos corner) const;

    // The ground that a house takes, with a place in front of it as large as half of it.
    struct Ground {
        int xdim, zdim;
    };
    static Ground ground(const VillagePlot& plot);

private:
    // The house that a chunk would have if nothing else were near.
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
