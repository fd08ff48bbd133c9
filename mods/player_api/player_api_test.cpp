/*
 * Checks the animations, models and holding of players on a running engine. The first tests set
 * keys or models on alice, step the engine and compare what `get_animation` reports with what the
 * player object shows. Two tests write `player_attached` directly, which is enough to stop
 * animation and knockback without a real holder. The last test goes through the ways in which a
 * hold ends and records each `let_go` in a string, so that a missing, doubled or misplaced call
 * shows.
 */
#include "mods/player_api/player_api.h"

#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct PlayerApiTest : GameTest {
    PlayerApi player_api{engine};
    PlayerApiTest() {
        // The bear has only "stand" and leaves its box at the default of `PlayerModel`, which
        // tells it from the character.
        player_api.register_model("bear.b3d", {.textures = {"bear.png"}, .animations = {{"stand", {5, 9}}}});
        start();
    }
};

TEST_F(PlayerApiTest, BodiesMoveAsTheirPlayersDo) {
    struct Case {
        const char* what;
        Controls keys;
        const char* animation;
        double speed;
    };
    // The cases run in order on the same player, and each starts from the animation of the one
    // before. "goes on upright" keeps "walk_mine" but has to get from 15 back to 30. "crouches
    // where he is" stays at 30, because "stand" is already playing and isn't started anew.
    for (const auto& [what, keys, animation, speed] : std::vector<Case>{
             {"walks", {.left = true}, "walk", 30},
             {"sneaks", {.left = true, .sneak = true}, "walk", 15},
             {"sneaks and digs", {.left = true, .sneak = true, .dig = true}, "walk_mine", 15},
             {"goes on upright", {.left = true, .dig = true}, "walk_mine", 30},
             {"places", {.place = true}, "mine", 30},
             {"rests", {}, "stand", 30},
             {"crouches where he is", {.sneak = true}, "stand", 30},
         }) {
        SCOPED_TRACE(what);
        alice->controls = keys;
        engine.step(0.01);
        EXPECT_EQ(player_api.get_animation(*alice).animation, animation);
        EXPECT_EQ(alice->animation.first, player_api.registered_models["character.b3d"].animations[animation].x);
        EXPECT_EQ(alice->animation.speed, speed);
    }

    player_api.player_attached["alice"] = true;
    // `set_animation` itself works on held players; only the choice made in each step passes them
    // over.
    player_api.set_animation(*alice, "lay", 0);
    alice->controls = {.up = true};
    engine.step(0.01);
    EXPECT_EQ(player_api.get_animation(*alice).animation, "lay");
    EXPECT_EQ(alice->animation.speed, 0) << "who is held keeps his pose";
}

TEST_F(PlayerApiTest, ModelsAndTextures) {
    player_api.set_animation(*alice, "fly");
    EXPECT_EQ(player_api.get_animation(*alice).animation, "stand") << "the model has none of that name";

    player_api.set_textures(*alice, {{"red.png"}});
    player_api.set_model(*alice, "bear.b3d");
    EXPECT_EQ(alice->properties().mesh, "bear.b3d");
    EXPECT_EQ(alice->properties().textures, std::vector<std::string>{"red.png"}) << "his own stay";
    // The default height of a model's box; that of the character is 0.8.
    EXPECT_EQ(alice->properties().collisionbox.max.y, 1.7);
    player_api.set_textures(*alice);
    EXPECT_EQ(alice->properties().textures, std::vector<std::string>{"bear.png"});

    player_api.set_model(*alice, "nobody.b3d");
    EXPECT_EQ(alice->properties().visual, "upright_sprite");
    // Without a registered model, walking must not touch the animation.
    const Animation before = alice->animation;
    alice->controls.up = true;
    engine.step(0.01);
    EXPECT_EQ(alice->animation, before);
}

TEST_F(PlayerApiTest, WhoIsHeldIsNotPushed) {
    const Punch blow{.puncher = *alice, .direction = Vec{1, 0, 0}};
    Player& bob = *join("bob");
    const double pushed = engine.objects.knockback(bob, blow, 1, 5);
    EXPECT_GT(pushed, 0);
    player_api.player_attached["bob"] = true;
    EXPECT_EQ(engine.objects.knockback(bob, blow, 1, 5), 0);
    // The flag was set without a holder, so `release` does nothing here. It has to go when bob
    // leaves or joins again.
    engine.players.leave(bob);
    EXPECT_EQ(engine.objects.knockback(*join("bob"), blow, 1, 5), pushed);
}

TEST_F(PlayerApiTest, OneHolderAtATimeWhoLetsGoWhateverHappens) {
    std::string let_go;
    const auto hold = [&](const std::string& holder) {
        player_api.hold(*alice, {.animation = "sit", .eye_offset = {Vec{0, -5, 0}}}, [&, holder](Player& player) {
            let_go += holder + " ";
            EXPECT_FALSE(player_api.attached(player.name()));
            // The speed set while she is held has to survive: neither `hold` nor `release` may
            // bring back the 0.25 from before.
            EXPECT_EQ(player.physics.speed, 2);
            EXPECT_EQ(player.eye_offset[0], Vec());
        });
    };
    alice->physics.speed = 0.25;
    hold("seat");
    EXPECT_TRUE(player_api.attached("alice"));
    EXPECT_TRUE(alice->held);
    alice->physics.speed = 2;  // another package changes her speed meanwhile, which counts when she gets up
    EXPECT_TRUE(alice->held);
    player_api.set_pose(*alice, {.animation = "lay", .still = false});
    EXPECT_FALSE(alice->held);
    EXPECT_EQ(player_api.get_animation(*alice).animation, "lay");

    hold("bed");
    EXPECT_EQ(let_go, "seat ");
    player_api.release(*alice);
    // The second call finds no holder, so "bed" is recorded once.
    player_api.release(*alice);
    EXPECT_EQ(let_go, "seat bed ");
    EXPECT_EQ(player_api.get_animation(*alice).animation, "stand");

    Player& boat = *join("bob");
    alice->attach(boat);
    hold("boat");
    // Moving her ends the hold even while she is attached, and she stays at the new position.
    alice->set_position({5, 8.5, 5});
    EXPECT_EQ(alice->position(), Vec(5, 8.5, 5));
    hold("chair");
    alice->set_hp(0);
    EXPECT_EQ(let_go, "seat bed boat chair ");
    // She is dead here and can still be held; the respawn then frees her.
    hold("grave");
    engine.players.respawn(*alice);
    hold("bench");
    engine.players.leave(*alice);
    EXPECT_EQ(let_go, "seat bed boat chair grave bench ");
}

}  // namespace
}  // namespace hearthvale
