#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/content/registry.h"
#include "engine/world/block.h"

namespace hearthvale {

class Map;

// Each node has two kinds of light, from the sky and from lamps. From node to node, both become weaker by one. Only the
// sun's full 15 goes straight down undimmed, through nodes with `sunlight_propagates`.

// Works out the light of new blocks before they are added to a map, as if there were no blocks around them. Any thread
// can do this, which saves the map the work. `Block::kinds` must be counted already. `open_sky` says whether sunlight
// reaches a position above which there is no block.
void light_blocks(const std::vector<std::unique_ptr<Block>>& blocks, const Registry& content,
                  const std::function<bool(Pos)>& open_sky);

// Keeps the light of a map up to date. Changes are only collected at first; `settle` works out the light for all of
// them together when it is needed.
class Light {
public:
    Light(Map& map, const Registry& content) : map_(map), content_(content) {}

    // To be called when a node has got a type that gives or passes light differently.
    void node_changed(Pos pos) { changed_.push_back(pos); }
    // To be called with all such nodes of one block.
    void nodes_changed(Block& block, const std::vector<Pos>& changed);
    // To be called when blocks have come into memory. `settle` works out the light of those that aren't `lit`. The
    // light of the others must be right except for what comes from outside the area: `settle` only lets light cross its
    // borders, in both directions.
    void area_added(Box area) { added_.push_back(area); }

    void settle();

private:
    Map& map_;
    const Registry& content_;
    std::vector<Pos> changed_;
    std::vector<Box> added_;
};

}  // namespace hearthvale
