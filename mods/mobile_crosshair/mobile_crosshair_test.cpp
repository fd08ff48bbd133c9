/*
 * Switches the crosshair by its command, lets the player leave and rejoin, and compares the number
 * of HUD elements in singleplayer and in a shared game.
 */
#include "mods/mobile_crosshair/mobile_crosshair.h"

#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct MobileCrosshairTest : GameTest {
    MobileCrosshair mobile_crosshair{engine};
    // `start()` runs after the member `mobile_crosshair` is built, so its join callback is in
    // place when alice joins.
    explicit MobileCrosshairTest(bool singleplayer = true) : GameTest({}, singleplayer) { start(); }

    // Returns the number of HUD elements after the command, followed by that after leaving and coming back.
    std::string switched() {
        engine.chat.typed(*alice, "/crosshair");
        std::string shown = std::to_string(alice->huds().size());
        engine.players.leave(*alice);
        engine.step(0);
        alice = engine.players.join("alice");
        return shown + std::to_string(alice->huds().size());
    }
};
struct SharedCrosshairTest : MobileCrosshairTest {
    SharedCrosshairTest() : MobileCrosshairTest(false) {}
};

TEST_F(MobileCrosshairTest, ComesBackForWhoPlaysAlone) {
    EXPECT_EQ(alice->huds().size(), 1U);
    EXPECT_EQ(switched(), "01");
    EXPECT_EQ(switched(), "01");
}

TEST_F(SharedCrosshairTest, StaysAsItsPlayerLeftIt) {
    EXPECT_TRUE(alice->huds().empty());
    // "11": the command adds the element, and the stored id brings it back on joining. The second
    // call removes it for good.
    EXPECT_EQ(switched(), "11");
    EXPECT_EQ(switched(), "00");
}

}  // namespace
}  // namespace hearthvale
