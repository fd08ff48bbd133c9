#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/terrain/schematic.h"

namespace hearthvale {

// A plan that knows where it was drawn.
struct DrawnPlan : Schematic {
    std::string source;
    int lowest = 0;                       // height of the lowest layer
    std::vector<std::vector<int>> lines;  // by layer, then z: where the row stands

    // "inn.txt:12: at height 3, column 5"
    std::string where(Pos cell) const;
};

// What drawings of buildings have in common: signs, and the nodes that find their directions.
struct Legend {
    std::string text;
    std::string source;
    const Registry& content;
};

// The plans in a drawing, by name: a text that people write, with a small picture of every layer.
// mods/default/schematics/README.md shows how, and mods/townweave/schems/README.md for buildings, which have a
// legend. Throws LoadError that names the source and the line.
std::map<std::string, DrawnPlan> read_drawing(std::string_view text, const std::string& source,
                                              const Legend* legend = nullptr);

}  // namespace hearthvale
