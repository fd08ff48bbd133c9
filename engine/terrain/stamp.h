#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// A plan that is prepared for being placed many times: it is turned already, has node numbers instead of names, and
// lacks the cells that are never placed.
class Stamp {
public:
    Stamp(const Schematic& plan, Registry& content, int quarters,
          const std::map<std::string, std::string>& replacements = {});

    Pos size() const { return size_; }

    // Draws which of the nodes with a probability are placed this time, and calls `f(Pos, Node)` for each node that is.
    // Its position is relative to the lowest corner.
    template <class F>
    void place(Random& random, F&& f) const {
        // When a layer is left out, the layers above it move down, so that trees differ in height.
        std::vector<int> heights;
        int height = 0;
        for (const int probability : layer_probability_)
            heights.push_back(happens(probability, random) ? height++ : LEFT_OUT);
        for (const Cell& cell : cells_)
            if (const int y = heights[cell.y]; y != LEFT_OUT && happens(cell.probability, random))
                f(Pos{cell.x, y, cell.z}, cell.node);
    }

private:
    struct Cell {
        std::uint16_t x, y, z;
        std::uint8_t probability;
        Node node;
    };
    static constexpr int LEFT_OUT = -1;

    static bool happens(int probability, Random& random) {
        if (probability == 0 || probability == Schematic::ALWAYS) return probability != 0;
        return random.between(1, Schematic::ALWAYS) <= probability;
    }

    Pos size_;
    std::vector<int> layer_probability_;
    std::vector<Cell> cells_;
};

}  // namespace hearthvale
