#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/terrain/schematic.h"

namespace hearthvale {

// A plan together with the place of each of its rows in the drawing, for error messages.
struct DrawnPlan : Schematic {
    std::string source;
    int lowest = 0;                       // the height of the lowest layer, as the drawing numbers it
    std::vector<std::vector<int>> lines;  // line numbers of the rows, by layer, then by z

    // Returns the place of a cell in the drawing, such as "inn.txt:12: at height 3, column 5".
    std::string where(Pos cell) const;
};

// The legend that all drawings of buildings share: which node each sign (a character) means, and how the nodes find
// their directions.
struct Legend {
    std::string text;
    std::string source;
    const Registry& content;
};

// Returns the plans in a drawing by their names. A drawing is a text written by people, with a small picture of every
// layer. mods/default/schematics/README.md describes the format; mods/townweave/schems/README.md describes it for
// buildings, which have a legend. Throws a LoadError that names the source and the line.
std::map<std::string, DrawnPlan> read_drawing(std::string_view text, const std::string& source,
                                              const Legend* legend = nullptr);

}  // namespace hearthvale
