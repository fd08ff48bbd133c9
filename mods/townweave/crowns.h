#pragma once

#include "engine/terrain/terrain.h"
#include "mods/townweave/area.h"

namespace hearthvale {

// Crowns of the wild trees around a village, which the shaping of its land has cut or left without a trunk.
class VillageCrowns {
public:
    VillageCrowns(Map& map, Registry& content);

    static constexpr int OVERHANG = 8;  // so far those of new land reach into its neighbours

    // Those of neighbouring trees that were cut off while the land was shaped.
    void mend(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area) const;
    // Leaves whose trunk went while the land was shaped, and what trees of the new land hung into houses beside it.
    // The buffer is what it works in.
    void clear_loose(VoxelBuffer& loose, const NewChunk& chunk, const VillageArea& area) const;

private:
    bool hangs(const VoxelBuffer& buffer, Pos leaf, const VillageArea& area) const;

    Map& map_;
    Registry& content_;
    NodeId snow_;
    NodeSet crowns_{"group:leafdecay"}, trunks_{"group:tree"};
};

}  // namespace hearthvale
