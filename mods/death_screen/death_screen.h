#pragma once

namespace hearthvale {

class Engine;

// What the dead see until they come back. Closing it in any way brings them back.
class DeathScreen {
public:
    explicit DeathScreen(Engine& engine);
};

}  // namespace hearthvale
