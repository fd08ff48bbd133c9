#pragma once

namespace hearthvale {

class Engine;

// The form that dead players see until they respawn. Closing it in any way lets them respawn.
class DeathScreen {
public:
    explicit DeathScreen(Engine& engine);
};

}  // namespace hearthvale
