#pragma once

#include "engine/terrain/terrain.h"
#include "mods/townweave/area.h"

namespace hearthvale {

// Crowns of the wild trees around a village, which the shaping of its land has cut or left without a trunk. A crown
// stays as long as a trunk holds it that stands on the ground, whichever chunk was made first.
class VillageCrowns {
public:
    VillageCrowns(Map& map, Registry& content);

    static constexpr int OVERHANG = 8;  // so far those of new land reach into its neighbours

    // What hung into the chunk from its neighbours, and was cut off while the land was shaped.
    void mend(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area) const;
    // What hangs loose now, in the chunk and of its trees in the neighbours, and what trees of the new land hung into
    // houses beside it. The buffer is what it works in.
    void clear_loose(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area) const;

private:
    static bool in_plot(const VillageArea& area, Pos pos);
    bool stands(Pos trunk) const;
    // Reads the land around, and leaves only those parts of trees in the buffer that hang loose.
    void take_out_held(VoxelBuffer& trees, const Box& around, const VillageArea& area) const;
    // With what lies on it.
    void remove(Pos pos) const;

    Map& map_;
    Registry& content_;
    NodeSet crowns_{"group:leafdecay"}, trunks_{"group:tree"};
    // Dust and bushes, which only lie on what is below.
    NodeSet lying_{"default:snow",
                   "default:snowblock",
                   "default:bush_leaves",
                   "default:acacia_bush_leaves",
                   "default:pine_bush_needles",
                   "default:blueberry_bush_leaves",
                   "default:blueberry_bush_leaves_with_berries"};
};

}  // namespace hearthvale
