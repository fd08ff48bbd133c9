#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/content/registry.h"
#include "engine/world/block.h"

namespace hearthvale {

class Map;

// Each node has two lights, from the sky and from lamps. Both fall by one from node to node, but for
// the sun's full 15, which goes straight down undimmed where `sunlight_propagates`.

// Works out the light of new blocks from nothing, as if no others were around them, before they enter
// a map; their nodes are counted. Any core may do it: that saves the map the work.
// `open_sky` says whether the sun reaches a place above which there is no block.
void light_blocks(const std::vector<std::unique_ptr<Block>>& blocks, const Registry& content,
                  const std::function<bool(Pos)>& open_sky);

// Keeps the light of a map's nodes right. Changes are only noted; the light is worked out when somebody
// next asks for it, once for all that has changed meanwhile.
class Light {
public:
    Light(Map& map, const Registry& content) : map_(map), content_(content) {}

    // The node's type has changed to one that treats light otherwise.
    void node_changed(Pos pos) { changed_.push_back(pos); }
    // Those of one block.
    void nodes_changed(Block& block, const std::vector<Pos>& changed);
    // Blocks have come into memory, whose light agrees with each other: now it crosses the borders around them both
    // ways.
    void area_added(Box area) { added_.push_back(area); }

    void settle();

private:
    Map& map_;
    const Registry& content_;
    std::vector<Pos> changed_;
    std::vector<Box> added_;
};

}  // namespace hearthvale
