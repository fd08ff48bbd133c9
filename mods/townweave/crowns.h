#pragma once

#include "engine/terrain/terrain.h"
#include "mods/townweave/area.h"

namespace hearthvale {

// Repairs the crowns of wild trees around a village. When the land is shaped, some crowns are cut, and others lose
// their trunk. A crown stays as long as it is held by a trunk that stands on the ground, whichever chunk was made
// first.
class VillageCrowns {
public:
    VillageCrowns(Map& map, Registry& content);

    static constexpr int OVERHANG = 8;  // trees of new land reach at most this far into neighbouring chunks

    // Puts back into the buffer those parts of trees in neighbouring chunks that hung into the chunk and were cut off
    // when the land was shaped, except on plots.
    void mend(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area) const;
    // Removes the parts of trees that hang loose, in the chunk and where its trees reach into neighbouring chunks. Also
    // removes the parts of its trees that hang into houses there. The buffer is only used as working memory.
    void clear_loose(VoxelBuffer& buffer, const NewChunk& chunk, const VillageArea& area) const;

private:
    static bool in_plot(const VillageArea& area, Pos pos);
    bool stands(Pos trunk) const;
    // Reads the land around into the buffer, and removes all parts of trees from it that are held, so that only the
    // loose ones are left.
    void erase_held_parts(VoxelBuffer& trees, const Box& around, const VillageArea& area) const;
    // Removes a node from the map, with whatever lies on it.
    void remove(Pos pos) const;

    Map& map_;
    Registry& content_;
    NodeSet crowns_{"group:leafdecay"}, trunks_{"group:tree"};
    // Snow and the leaves of bushes, which only lie on the node below.
    NodeSet lying_{"default:snow",
                   "default:snowblock",
                   "default:bush_leaves",
                   "default:acacia_bush_leaves",
                   "default:pine_bush_needles",
                   "default:blueberry_bush_leaves",
                   "default:blueberry_bush_leaves_with_berries"};
};

}  // namespace hearthvale
