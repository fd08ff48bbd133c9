#pragma once

#include <string>

#include "engine/content/item_def.h"
#include "engine/content/registry.h"

namespace hearthvale {

class Doors;
class Engine;

// Thin upright panes. A pane is a flat sheet if it joins at most one neighbour, or two on opposite sides. Otherwise it
// is a post with arms.
class Xpanes {
public:
    Xpanes(Engine& engine, Doors& doors);

    // `def` needs a description, images, groups and sounds. `face` and `edge` are textures.
    void register_pane(const std::string& name, ItemDef def, const std::string& face, const std::string& edge);

private:
    void register_doors(Doors& doors);
    void update_pane(Pos pos);
    void update_around(Pos pos);  // including the pane at `pos`

    Engine& engine_;
    NodeSet joined_;  // the nodes towards which panes reach
};

}  // namespace hearthvale
