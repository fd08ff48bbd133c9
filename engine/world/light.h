#pragma once

#include <memory>
#include <vector>

#include "engine/content/registry.h"
#include "engine/world/block.h"

namespace hearthvale {

class Map;

// Keeps the light in `param1` right. Changes are only noted; the light is worked out when somebody
// next asks for it, once for all that has changed meanwhile.
class Light {
public:
    Light(Map& map, const Registry& content);
    ~Light();

    // The node's type has changed from one that treats light otherwise.
    void node_changed(Pos pos);
    // All in the box is new: its light is worked out from nothing.
    void box_changed(Box box);
    // The block has come from storage with its light; its neighbours may have changed meanwhile.
    void block_loaded(const Block& block);

    void settle();

private:
    struct Work;

    Map& map_;
    const Registry& content_;
    std::unique_ptr<Work> work_;
};

}  // namespace hearthvale
