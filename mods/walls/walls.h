#pragma once

#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

class Default;
class Engine;

// Low stone walls, which join each other, stone and fences. Nobody can step over them.
class Walls {
public:
    Walls(Engine& engine, const Default& default_);

    void register_(const std::string& wall_name, const std::string& wall_desc, std::vector<Tile> wall_textures,
                   NodeSoundsPtr wall_sounds);
    // Returns a post with a lower arm towards each neighbour that the wall joins.
    static NodeBox shape();

private:
    Engine& engine_;
    const Default& default_;
};

}  // namespace hearthvale
