/*
 * Checks how the minimap's HUD flags follow a kit in the hand and creative mode.
 */
#include "mods/map/map.h"

#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct MinimapTest : GameTest {
    Minimap map{engine};
    MinimapTest() { start(); }
};

TEST_F(MinimapTest, IsForWhoCarriesAKitOrIsCreative) {
    const auto flags = [&] {
        // Just longer than the 5.3 seconds between two updates, so one has run before the flags
        // are read.
        wait(5.4);
        return std::string(alice->hud_flags["minimap"] ? "map " : "") +
               (alice->hud_flags["minimap_radar"] ? "radar" : "");
    };
    EXPECT_EQ(flags(), "");
    use("map:mapping_kit", {});
    // Read without a wait, so it is the use that has set the flag.
    EXPECT_TRUE(alice->hud_flags["minimap"]) << "at once";
    EXPECT_EQ(flags(), "map ");
    alice->set_wielded({});
    EXPECT_EQ(flags(), "");
    engine.rules.is_creative.replace([](auto) { return [](const std::string&) { return true; }; });
    EXPECT_EQ(flags(), "map radar");
}

}  // namespace
}  // namespace hearthvale
