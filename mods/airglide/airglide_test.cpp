/*
 * Checks which animation a player shows in water, in the air, on the ground and in front of a
 * slab, and at which angles a slab counts as ahead. The fixture adds the mod and registers the
 * nodes before the game starts. One test moves a player and lets a step choose the animation,
 * while the other asks `crouch_wa` directly.
 */
#include "mods/airglide/airglide.h"

#include "mods/game_test.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

struct AirGlideTest : GameTest {
    PlayerApi player_api{engine};
    AirGlide airglide{engine, player_api};

    AirGlideTest() {
        ItemDef water, slab, air;
        water.drawtype = DrawType::liquid;
        water.walkable = false;
        engine.content.register_node("test:water", water);
        slab.groups = {{"slab", 1}};
        engine.content.register_node("test:slab", slab);
        start();
    }
};

TEST_F(AirGlideTest, PlayerIsSeenSwimmingFallingAndCrouching) {
    // Feet at 8.5 belong to node 9, so the water at 9 and 8 makes up the two nodes that swimming
    // needs.
    for (int y = 7; y <= 9; ++y) set({5, y, 5}, "test:water");
    set({2, 10, 3}, "test:slab");
    struct Case {
        Vec place;
        Controls keys;
        const char* animation;
    };
    // At 9.5 the nodes looked at are 10, 9 and 8, so ground at 8 is enough to rule out "fly".
    for (const auto& [place, keys, animation] : std::vector<Case>{{{5, 8.5, 5}, {.up = true}, "swim"},
                                                                  {{5, 8.5, 5}, {}, "float"},
                                                                  {{0, 20, 0}, {}, "fly"},
                                                                  {{0, 9.5, 0}, {}, "stand"},
                                                                  {{2, 8.5, 2}, {.sneak = true}, "sneak_stand"},
                                                                  {{2, 8.5, 2}, {}, "stand"},
                                                                  {{-2, 8.5, 2}, {.sneak = true}, "stand"}}) {
        alice->set_position(place);
        alice->controls = keys;
        alice->rotation.y = 0;
        engine.step(0.001);
        EXPECT_EQ(player_api.get_animation(*alice).animation, animation);
    }
}

TEST_F(AirGlideTest, SlabIsInFrontByTheQuarterOfTheLook) {
    set({2, 10, 3}, "test:slab");
    // The quarter reaches 45 degrees to both sides, ends included: 315 is 45 to the other side,
    // and 314 is just outside.
    for (const auto& [degrees, seen] : std::initializer_list<std::pair<double, bool>>{
             {0, true}, {45, true}, {46, false}, {180, false}, {314, false}, {315, true}}) {
        look(*alice, degrees, 0);
        EXPECT_EQ(airglide.crouch_wa(*alice, {2, 9, 2}), seen) << degrees;
    }
}

}  // namespace
}  // namespace hearthvale
