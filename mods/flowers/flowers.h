#pragma once

#include <vector>

#include "engine/base/hook.h"
#include "engine/content/registry.h"

namespace hearthvale {

class Engine;

// Flowers, mushrooms and waterlilies, and how they spread.
class Flowers {
public:
    explicit Flowers(Engine& engine);

    // Its outline stands on the ground: half its width, and its top, in sixteenths of a node from the middle.
    struct Flower {
        const char* name;
        const char* description;
        const char* colour;  // a group
        double half_width;
        double top;
    };
    static const std::vector<Flower> datas;

    // A plant's turn to spread, to wither or to stay as it is.
    Hook<void(Pos, Node)> flower_spread;
    Hook<void(Pos, Node)> mushroom_spread;

    // What grows on new land, and on that of the older generator.
    void register_decorations();
    void register_mgv6_decorations();

private:
    void register_flowers();
    void register_mushrooms();
    void register_waterlilies();

    void spread_flower(Pos pos, Node flower);
    void spread_mushroom(Pos pos, Node mushroom);
    std::optional<ItemStack> place_waterlily(ItemStack stack, Actor placer, const Pointed& pointed);

    Engine& engine_;
    NodeSet flora_{"group:flora"};
    NodeSet soil_{"group:soil"};
    NodeSet soil_or_trunk_{"group:soil", "group:tree"};
};

}  // namespace hearthvale
