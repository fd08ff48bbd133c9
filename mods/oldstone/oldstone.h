#pragma once

#include <string>

#include "engine/content/item_def.h"
#include "mods/oldstone/strata.h"

namespace hearthvale {

class Default;
class Engine;
class Stairs;

// More kinds of rock and soil, the nodes that are built from them, and where they lie in new land.
class Oldstone {
public:
    Oldstone(Engine& engine, const Default& default_, Stairs& stairs);

    // Registers four nodes that are made from a material: a reinforced block, a slope, an arrow, and bars. Throws
    // LoadError for a material without textures.
    void register_reinforce(const std::string& name, ItemDef material);
    // Registers stairs and a slab that are made from a node. Throws LoadError when the node isn't registered.
    void register_stairs(const std::string& node_name);

    const std::string formbg;  // appended to the forms of this package
    const Strata strata;

private:
    void register_nodes();
    void register_glass();
    void register_furniture(const Default& default_);
    void register_walls(const Default& default_);
    void register_older_names();

    Engine& engine_;
    Stairs& stairs_;
};

}  // namespace hearthvale
