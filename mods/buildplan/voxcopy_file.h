#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "mods/buildplan/building_record.h"

namespace hearthvale {

// One node of a text plan.
struct TextNode {
    Pos pos;
    std::string name;
    int param2 = 0;
    MetaEntry meta;
};

// Returns the nodes of a text plan, or nullopt when the text is damaged or in an unknown format. There are five
// versions:
//   5  "5:", then a table with a record for each node
//   4  the same without the header
//   3  a line for each node: x y z name param1 param2; `origin` is added to all positions
//   2  a flat list of tables, in which {5} stands for the fifth table; the first table lists the nodes
//   1  the same, but a node's position and type are in tables of their own
std::optional<std::vector<TextNode>> load_schematic(std::string_view text, std::optional<Pos> origin = {});

}  // namespace hearthvale
