#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/random.h"
#include "engine/content/registry.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// A plan made ready to be placed again and again: turned, with its nodes by their numbers, and without
// the cells that never stand.
class Stamp {
public:
    Stamp(const Schematic& plan, Registry& content, int quarters,
          const std::map<std::string, std::string>& replacements = {});

    Pos size() const { return size_; }

    // Calls f(Pos, Node) for each node that stands this time, its place counted from the lowest corner.
    template <class F>
    void place(Random& random, F&& f) const {
        // A layer that is left out lets those above it down, so that trees differ in height.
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
