/*
 * Tests the commands and methods for homes, with the file of older worlds empty or filled. A test
 * writes the file through `start_with`, then moves alice and compares where she ends up.
 */
#include "mods/sethome/sethome.h"

#include "engine/base/files.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct SetHomeTest : GameTest {
    // Built late, because the constructor reads the file and `start_with` has to write it first.
    std::optional<SetHome> sethome;

    void start_with(const std::string& file) {
        engine.files.write("homes", file);
        sethome.emplace(engine);
        start();
        engine.privileges.grant("alice", "home");
    }
};

TEST_F(SetHomeTest, PlayersGoBackToTheExactPlace) {
    start_with("");
    EXPECT_EQ(say("/home"), "Set a home using /sethome");
    // These need more than one decimal, so rounding as in the file would show.
    alice->set_position({1.125, 8.5, -2.0625});
    EXPECT_EQ(say("/sethome"), "Home set!");
    alice->set_position({30, 8.5, 0});
    EXPECT_EQ(say("/home"), "Teleported to home!");
    EXPECT_EQ(alice->position(), Vec(1.125, 8.5, -2.0625));

    engine.privileges.revoke("alice", "home");
    alice->set_position({30, 8.5, 0});
    say("/home");
    EXPECT_EQ(alice->position(), Vec(30, 8.5, 0));
}

TEST_F(SetHomeTest, AVehicleDoesntHoldAnybodyBack) {
    start_with("");
    sethome->set("alice", {5, 8.5, 5});
    Player* boat = join("bob");
    // Another player serves as the vehicle, since attaching needs just some object.
    alice->attach(*boat);
    EXPECT_TRUE(sethome->go("alice"));
    EXPECT_EQ(alice->position(), Vec(5, 8.5, 5));
}

TEST_F(SetHomeTest, HomesOfTheFileServeUntilANewOneIsSet) {
    start_with(
        "1.25 9 -3 bob\n"
        "4 9 4 alice\r\n"
        "1 2 alice\n"
        "\n"
        "1 2 3 no.name\n"
        "7 7 7 carol\n"
        "1 9 1 last");
    EXPECT_EQ(sethome->get("bob"), std::nullopt) << "he isn't here";
    EXPECT_EQ(sethome->get("alice"), Vec(4, 9, 4));
    EXPECT_TRUE(sethome->set("alice", {0, 9, 0.5}));
    EXPECT_EQ(sethome->get("alice"), Vec(0, 9, 0.5));
    // Alice's line is gone and the entries that were read are rounded. The lines that weren't read
    // follow unchanged, among them the last one, which has no line end.
    EXPECT_EQ(engine.files.read("homes"), "1.2 9.0 -3.0 bob\n7.0 7.0 7.0 carol\n1 2 alice\n1 2 3 no.name\n1 9 1 last")
        << "what doesn't read is left to whoever can read it";
    join("bob");
    // Still 1.25, though the file now says 1.2, because the entry in memory wasn't rounded.
    EXPECT_EQ(sethome->get("bob"), Vec(1.25, 9, -3));
}

}  // namespace
}  // namespace hearthvale
