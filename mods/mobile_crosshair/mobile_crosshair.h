#pragma once

namespace hearthvale {

class Engine;
class Player;

// A crosshair in the middle of the screen, for devices that don't show their own. Each player switches it by a command.
// His choice is kept when he leaves, but in singleplayer it is always on at the start.
class MobileCrosshair {
public:
    explicit MobileCrosshair(Engine& engine);

private:
    static void show(Player& player);
};

}  // namespace hearthvale
