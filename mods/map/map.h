#pragma once

#include "engine/base/hook.h"

namespace hearthvale {

class Engine;
class Player;

// Decides who may open the minimap: players who carry a mapping kit, and creative players, who also get its radar.
class Minimap {
public:
    explicit Minimap(Engine& engine);

    Hook<void(Player&)> update_hud_flags;

private:
    void update_all();

    Engine& engine_;
};

}  // namespace hearthvale
