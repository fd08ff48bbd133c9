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

    // A type of flower. `half_width` and `top` set its selection box, in sixteenths of a node from the middle.
    struct Flower {
        const char* name;
        const char* description;
        const char* colour;  // the group of its colour
        double half_width;
        double top;
    };
    static const std::vector<Flower> datas;

    // Called when it is a plant's turn to spread. Depending on its surroundings, the plant spreads, withers or stays.
    Hook<void(Pos, Node)> flower_spread;
    Hook<void(Pos, Node)> mushroom_spread;

    // Register the plants of new land. The second one is for land of the older generator.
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
