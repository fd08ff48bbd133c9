#pragma once

#include "engine/base/hook.h"

namespace hearthvale {

class Engine;
class Player;

// Who may open the minimap: creative players, with its radar, and those who carry a mapping kit.
class Minimap {
public:
    explicit Minimap(Engine& engine);

    Hook<void(Player&)> update_hud_flags;

private:
    void update_all();

    Engine& engine_;
};

}  // namespace hearthvale
