#pragma once

namespace hearthvale {

class Engine;
class Player;

// A crosshair in the middle of the screen, for those who have none of their own. Each player switches it with a
// command, which he finds as he left it; who plays alone always begins with it.
class MobileCrosshair {
public:
    explicit MobileCrosshair(Engine& engine);

private:
    static void show(Player& player);
};

}  // namespace hearthvale
