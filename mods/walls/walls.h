#pragma once

#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

class Engine;

// Low stone walls that join their like, stone and fences, and that nobody steps over.
class Walls {
public:
    explicit Walls(Engine& engine);

    void register_(const std::string& wall_name, const std::string& wall_desc, std::vector<Tile> wall_textures,
                   NodeSoundsPtr wall_sounds);
    // A post with a lower arm towards each neighbour that the wall joins.
    static NodeBox shape();

private:
    Engine& engine_;
    double fence_collision_extra_;
};

}  // namespace hearthvale
