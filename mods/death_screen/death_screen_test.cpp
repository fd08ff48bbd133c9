/*
 * Kills alice and checks that the form stays until its button or closing it brings her back with
 * 20 health points, and that it returns when she rejoins dead.
 */
#include "mods/death_screen/death_screen.h"

#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct DeathScreenTest : GameTest {
    // Being a member, it registers its callbacks before the constructor's body calls `start`.
    DeathScreen death_screen{engine};
    DeathScreenTest() { start(); }

    bool shown() { return engine.forms.open("alice") && engine.forms.open("alice")->name == "bultin:death"; }
};

TEST_F(DeathScreenTest, StaysUntilHeComesBack) {
    for (const char* field : {"btn_respawn", "quit"}) {
        alice->set_hp(0);
        ASSERT_TRUE(shown());
        // The heading is a button too, and pressing it must change nothing.
        engine.forms.submit(*alice, {{"you_died", ""}});
        EXPECT_TRUE(shown());
        EXPECT_EQ(alice->hp(), 0);
        engine.forms.submit(*alice, {{field, "true"}});
        EXPECT_FALSE(shown());
        EXPECT_EQ(alice->hp(), 20);
    }
    alice->set_hp(0);
    engine.players.leave(*alice);
    engine.step(0);
    alice = engine.players.join("alice");
    EXPECT_TRUE(shown()) << "he left while he was dead";
    engine.players.respawn(*alice);
    EXPECT_FALSE(shown());
}

}  // namespace
}  // namespace hearthvale
