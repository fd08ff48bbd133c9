#pragma once

#include <vector>

#include "engine/base/random.h"
#include "engine/terrain/new_land.h"
#include "engine/terrain/node_names.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// A plan made ready to be placed thousands of times in new land: its nodes by their numbers, turned all
// four ways, without the cells that never stand.
class Stamp {
public:
    Stamp(const Schematic& plan, const Registry& content, NodeNames& names);

    // The size after so many quarter turns.
    Pos size(int quarters) const { return quarters % 2 == 0 ? size_ : Pos{size_.z, size_.y, size_.x}; }
    // With its lowest corner there. Without force, only into air and liquids.
    void place(NewLand& land, Pos corner, int quarters, bool force, const std::vector<char>& free, Random& random) const;

private:
    struct Cell {
        Pos at;
        Node node;
        int probability;
    };

    Pos size_;
    std::vector<int> layer_probability_;
    std::vector<Cell> cells_[4];  // by quarter turns, layer by layer
};

}  // namespace hearthvale
