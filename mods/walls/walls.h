#pragma once

#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

class Default;
class Engine;

// Low stone walls, which join each other, stone and fences. Like fences, they are too high to jump over unless the
// setting "enable_fence_tall" is on.
class Walls {
public:
    Walls(Engine& engine, const Default& default_);

    void register_(const std::string& wall_name, const std::string& wall_desc, std::vector<Tile> wall_textures,
                   NodeSoundsPtr wall_sounds);
    // Returns a post and, towards each neighbour that the wall joins, an arm that is lower than the post.
    static NodeBox shape();
    // Returns the collision box for this shape, which reaches above the wall.
    static NodeBox body(const Default& default_);

private:
    Engine& engine_;
    const Default& default_;
};

}  // namespace hearthvale
