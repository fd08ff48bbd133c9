#pragma once

#include <string>

#include "engine/content/item_def.h"
#include "engine/content/registry.h"

namespace hearthvale {

class Doors;
class Engine;

// Thin upright panes. Each stands as a flat sheet or, where its neighbours ask for more than a
// straight line, as a post with arms.
class Xpanes {
public:
    Xpanes(Engine& engine, Doors& doors);

    // The definition has description, images, groups and sounds.
    void register_pane(const std::string& name, ItemDef def, const std::string& face, const std::string& edge);

private:
    void register_doors(Doors& doors);
    void update_pane(Pos pos);
    void update_around(Pos pos);  // this one too

    Engine& engine_;
    NodeSet joined_;  // what panes reach out to
};

}  // namespace hearthvale
