/*
 * Checks the panel through a real player: the tests place nodes before alice, step the engine and
 * read the texts of her HUD elements. The fixture registers nodes for the different sources of a
 * picture, and must do so before the game starts.
 */
#include "mods/itemlens/itemlens.h"

#include "mods/game_test.h"

namespace hearthvale {
namespace {

// The lens is a member, so its handlers are in place before the constructor's body calls `start`.
struct ItemLensTest : GameTest {
    ItemLens itemlens{engine};

    ItemLensTest() {
        ItemDef def;
        // The text is split after the second \x1b, because the E would otherwise be read as
        // another hexadecimal digit.
        def.description =
            "\x1b(T@doors)Barrel\x1b"
            "E (closed)";
        def.tiles = {"top.png", "bottom.png^dirt.png", "side.png"};
        engine.content.register_node("test:barrel", def);
        // `def` still has the barrel's tiles and description, so the test can tell whether the
        // dropped item is shown instead.
        def.groups = {{"not_in_creative_inventory", 1}};
        def.drop = "test:item 2";
        engine.content.register_node("test:half", def);
        def.description = "Item";
        def.inventory_image = "item.png";
        engine.content.register_craftitem("test:item", def);
        def = {};
        def.drawtype = DrawType::liquid;
        def.liquidtype = LiquidType::source;
        def.pointable = false;
        def.tiles = {"water.png"};
        def.description = "Water";
        engine.content.register_node("test:water", def);
        start();
        look(*alice, 0, 0);
    }
    // Runs one step first, since the panel is only updated there.
    std::string shows(const char* key) {
        engine.step(0.1);
        return alice->hud(*parse_int(alice->meta(key)))->text;
    }
};

TEST_F(ItemLensTest, ShowsWhatAPlayerLooksAt) {
    // Four nodes away is within the default reach of five.
    const Pos ahead = node_at(alice->eyes() + Vec{0, 0, 4});
    EXPECT_EQ(shows("ilens:name"), "");
    set(ahead, "test:barrel");
    EXPECT_EQ(shows("ilens:name"), "Barrel (closed)");
    // There is no tile 5, so the side serves for both upright faces.
    EXPECT_EQ(shows("ilens:image"),
              "[inventorycube{top.png&[resize:16x16{side.png&[resize:16x16{side.png&[resize:16x16");
    EXPECT_EQ(shows("ilens:background_left"), "ilens_left_side.png");

    set(ahead, "test:half");
    EXPECT_EQ(shows("ilens:name"), "Item") << "what it drops";
    EXPECT_EQ(shows("ilens:image"), "item.png^[resize:16x16");

    engine.chat.typed(*alice, "/lenspop");
    EXPECT_EQ(shows("ilens:name"), "");
    EXPECT_EQ(shows("ilens:background_left"), "");
    // Alice hasn't moved, so this also checks that switching forgets the last sight.
    engine.chat.typed(*alice, "/lenspop");
    EXPECT_EQ(shows("ilens:name"), "Item");
    // The sight stays the same here too; only the change of the map makes the lens look again.
    engine.map.remove(ahead);
    EXPECT_EQ(shows("ilens:name"), "");
}

TEST_F(ItemLensTest, WhoDivesLooksThroughWater) {
    const Pos eyes = node_at(alice->eyes());
    set(eyes + Pos{0, 0, 2}, "test:water");
    set(eyes + Pos{0, 0, 3}, "test:barrel");
    EXPECT_EQ(shows("ilens:name"), "Water");
    set(eyes, "test:water");
    // Now that her eyes are in water, the water two nodes ahead is passed over as well.
    EXPECT_EQ(shows("ilens:name"), "Barrel (closed)");
}

}  // namespace
}  // namespace hearthvale
