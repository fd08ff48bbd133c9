#pragma once

#include "mods/folkmind/mind/mind.h"

// Instructions that hit and use nodes and objects as a player's clicks do.
namespace hearthvale {

class Engine;

void register_clicks(Skills& skills, Engine& engine);

struct PointedThing {
    std::string type;          // "object" or "node"
    std::uint32_t ref = 0;     // the number of the object's id
    std::optional<Vec> above;  // the position of the node
    static void fields(auto& r, auto&& field) {
        field("type", r.type);
        field("ref", r.ref);
        field("above", r.above);
    }
};

// The arguments of `PunchThing` and `RightClick`.
struct Click {
    PointedThing pointed_thing;
    ItemStack wielded_item;
    static void fields(auto& r, auto&& field) {
        field("pointed_thing", r.pointed_thing);
        field("wielded_item", r.wielded_item);
    }
};

// An instruction that hits an object or a node. A node without `on_punch` is dug instead.
struct PunchThing : Click {
    static constexpr const char* NAME = "folkmind:punch";
    void run(Mind& self, Engine& engine) const;
};

struct RightClick : Click {
    static constexpr const char* NAME = "folkmind:rightclick";
    void run(Mind& self, Engine& engine) const;
};

}  // namespace hearthvale
