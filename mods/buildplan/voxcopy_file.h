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

// The nodes of a text plan. Five versions of the format are about:
//   5  "5:", then a table with a record for each node
//   4  the same without a header
//   3  a line for each node: x y z name param1 param2; `origin` is added to its places
//   2  a flat list of tables, in which {5} stands for the 5th of them; the first one lists the nodes
//   1  the same, with a node's place and type in tables of their own
// Nothing for a text that is none of them, or damaged.
std::optional<std::vector<TextNode>> load_schematic(std::string_view text, std::optional<Pos> origin = {});

}  // namespace hearthvale
