/*
 * Plays the game through Console as a person at a terminal would, and compares the text that comes
 * back. Most tests use a fixture in which alice stands in a new world of bare stone; those about
 * the fate of a world's folder build their own game, so that they can rename, delete or unmount
 * it. Each answer holds the result of the command followed by what players heard meanwhile, so the
 * expected texts depend on the order of the lines and on what earlier commands in the same test
 * have done.
 */
#include "program/console/console.h"

#include <gtest/gtest.h>
#include <sys/mount.h>

#include "engine/base/feed.h"
#include "engine/base/files_test.h"
#include "engine/base/temporary_folder.h"
#include "engine/objects/player.h"
#include "engine/world/map.h"
#include "mods/stamina/stamina.h"

namespace hearthvale {
namespace {

// A person who plays at a terminal, on bare stone.
struct TerminalPlay : testing::Test {
    // The nodes at height 8 are stone and those at 9 are air, so the tests set up their things at
    // 9.
    TerminalPlay() {
        answer("join alice");
        answer("at 0 8.5 0");
    }
    // The game stops before the members are destroyed, while its folder still exists.
    ~TerminalPlay() override { game.stop(); }

    // Every line gets a line break, so "" means no line at all, while an empty result that is told
    // reads "none\n".
    std::string answer(const std::string& line) {
        std::string all;
        for (const std::string& text : console.answer(line)) all += text + "\n";
        return all;
    }

    // The order of these members matters: the game uses the folder and the signal, and the console
    // uses the game. They are destroyed in reverse.
    const TemporaryFolder folder;
    const EndSignal end;
    Game game{{.world = folder.path, .generator = "bare"}, end};
    Console console{game};
};

}  // namespace

TEST_F(TerminalPlay, FormsAreReadAndAnsweredByTyping) {
    answer("set (2,9,0) default:sign_wall_wood 1");
    EXPECT_EQ(answer("place (2,9,0)"), "clicked\nform alice (2,9,0)\ntext = \"\"\n");
    // The sign's form has no button of this name, so the word fills in a field and presses Enter.
    // The next lines check that this closes the form and that the sign keeps the text.
    answer("press text=\"To the inn\"");
    EXPECT_EQ(answer("form"), "none\n");
    EXPECT_EQ(answer("place 2 9 0"), "clicked\nform alice (2,9,0)\ntext = \"To the inn\"\n");

    answer("set 4 9 0 default:chest");
    answer("put 4 9 0 main 3 default:cobble 12");
    answer("place 4 9 0");
    EXPECT_NE(answer("wait 1").find("\n4,9,0:main 3 default:cobble 12\n"), std::string::npos);
    // The form shows a slot as `4,9,0:main 3`, and `move` takes it in that form, with or without
    // parentheses. No amount is given, so all 12 go.
    EXPECT_EQ(answer("move (4,9,0):main 3 main 1"), "moved 12\n");
    // A word that is neither a button nor KEY=VALUE counts as a click, which the chest's form
    // refuses.
    EXPECT_TRUE(answer("press Buy").starts_with("error: "));
    answer("press close");
    EXPECT_EQ(answer("form"), "none\n");
}

TEST_F(TerminalPlay, WhatWasChosenHoldsUntilItIsChosenOtherwise) {
    EXPECT_EQ(answer("setting enable_pvp off"), "\"false\"\n");
    EXPECT_EQ(answer("setting mobs_spawn no"), "\"false\" (from the next start)\n");
    // Nothing was chosen for this setting before, so the default holds. Further down, the same
    // mistake with enable_pvp keeps "false", which was chosen.
    EXPECT_EQ(answer("setting enable_damage perhaps"),
              "\"true\"\nwarning \"Invalid value for setting enable_damage: \\\"perhaps\\\". Using default "
              "\\\"true\\\". It takes \\\"true\\\" or \\\"false\\\".\"\n");
    EXPECT_NE(answer("setting enabel_pvp on").find("The nearest is \\\"enable_pvp\\\""), std::string::npos);
    // Only valid choices reach the file: neither `perhaps` nor the misspelt name is in it.
    EXPECT_EQ(answer("file settings.txt"), "enable_pvp = false\nmobs_spawn = false\n");
    answer("restart");
    EXPECT_EQ(answer("setting enable_pvp"), "\"false\"\n");
    EXPECT_EQ(answer("setting mobs_spawn"), "\"false\"\n");
    // The first line break is also the last character, so the log has exactly one such line.
    EXPECT_EQ(answer("log Invalid").find('\n'), answer("log Invalid").size() - 1) << "a restart doesn't warn again";
    EXPECT_EQ(answer("at"), "(0,8.5,0)\n") << "alice is back";
    EXPECT_NE(answer("file log.txt").find(" action "), std::string::npos);
    EXPECT_EQ(answer("setting enable_pvp maybe"),
              "\"false\"\nwarning \"Invalid value for setting enable_pvp: \\\"maybe\\\". Keeping \\\"false\\\". It "
              "takes \\\"true\\\" or \\\"false\\\".\"\n");
}

TEST_F(TerminalPlay, WhoIsHurtOrDeadIsTold) {
    EXPECT_EQ(answer("hurt 3"), "hurt alice hp=17\n");
    // Only a loss of health is told.
    EXPECT_EQ(answer("hurt -3"), "");
    EXPECT_TRUE(answer("hurt 99").starts_with("died alice\nform alice "));
    // These commands run through `run_alive`, which refuses them before any word is converted.
    for (const char* line :
         {"dig 0 8 0", "punch 0 8 0", "use", "place 0 8 0", "click #alice", "drop", "move main 1 main 2"})
        EXPECT_NE(answer(line).find("respawn"), std::string::npos) << line;
    // `press` must work for the dead, or nobody could leave this form. The next refusal is about
    // the tool and no longer about death.
    answer("press Respawn");
    EXPECT_EQ(answer("dig 0 8 0"), "refused: default:stone needs a tool like default:pick_wood\n");
}

TEST_F(TerminalPlay, ALogThatCannotBeWrittenIsTold) {
    const FullDisk full(0);
    EXPECT_TRUE(answer("join bob").starts_with("warning \"Can't write "));
    EXPECT_EQ(answer("log \"Can't write\""), "none\n") << "it would be written into the same file";
}

TEST(TerminalWorld, GoesOnInItsFolderWhenThatIsRenamed) {
    const TemporaryFolder folder;
    const auto before = folder.path / "before", after = folder.path / "after";
    const EndSignal end;
    // Worked out from the names alone, as the folder doesn't exist yet. A relative path shows that
    // the game looks up where its world really is.
    const auto relative = before.lexically_relative(std::filesystem::current_path());
    Game game({.world = relative, .generator = "bare"}, end);
    Console console(game);
    EXPECT_EQ(game.world(), canonical(before));
    EXPECT_EQ(console.answer("log").front(), "action \"A new world in " + relative.string() + "/world.sqlite\"");
    console.answer("file notes mine");
    std::filesystem::rename(before, after);
    // An empty folder takes the old name. Whatever still went by the old path would land in it,
    // and the check at the end that it is empty would fail.
    std::filesystem::create_directory(before);
    console.answer("join alice");
    EXPECT_NE(console.answer("file log.txt").back().find("alice joins"), std::string::npos);
    console.answer("restart");
    EXPECT_EQ(console.answer("file notes").front(), "mine");
    console.answer("setting enable_pvp off");
    game.stop();
    EXPECT_TRUE(std::filesystem::exists(after / "settings.txt"));
    EXPECT_TRUE(std::filesystem::is_empty(before));
    EXPECT_EQ(game.world(), canonical(after));
}

// Restarts a world after something has happened to it.
void expect_end(const std::filesystem::path& world, const std::function<void()>& happens) {
    const EndSignal end;
    Game game({.world = world, .generator = "bare"}, end);
    Console console(game);
    console.answer("join alice");
    // The world is lost while the game has it open, and only the restart has to notice.
    happens();
    const Lines answer = console.answer("restart");
    EXPECT_TRUE(answer.front().starts_with("error: The world in " + world.string() + " is gone")) << answer.front();
    // A lost world is no refusal of a command but an unexpected error, so the console counts as
    // failed even at a terminal.
    EXPECT_TRUE(console.failed() && !game.running());
    EXPECT_FALSE(exists(world / "world.sqlite")) << "no new world is made";
}

TEST(TerminalWorld, EndsWhenItIsDeleted) {
    const TemporaryFolder folder;
    const auto world = folder.path / "world";
    // The three cases share one path. That works because each ends without a world.sqlite, so that
    // the next begins with a new world.
    expect_end(world, [&] { remove_all(world); });
    expect_end(world, [&] {
        remove_all(world);
        create_directory(world);
    });
    expect_end(world, [&] { remove(world / "world.sqlite"); });
}

TEST(TerminalWorld, EndsWhenItsDiskIsTakenAway) {
    const TemporaryFolder disk;
    if (mount("none", disk.path.c_str(), "tmpfs", 0, nullptr) != 0) GTEST_SKIP() << "only root can mount a disk";
    // MNT_DETACH takes the disk away although the game still has files open on it; a plain unmount
    // would fail as busy. Afterwards, the path shows the empty folder beneath.
    expect_end(disk.path / "world", [&] { umount2(disk.path.c_str(), MNT_DETACH); });
}

TEST_F(TerminalPlay, WhoStarvesReadsWhy) {
    game.packages().stamina().set_saturation(game.player(), 0);
    // One point is lost to hunger, from 20 to 19. The blow after it takes 3 more and must not name
    // hunger again.
    EXPECT_EQ(answer("wait 5"), "hurt alice hp=19 from hunger\n");
    EXPECT_EQ(answer("hurt 3"), "hurt alice hp=16\n");
}

TEST_F(TerminalPlay, WhatIsSaidNeedsNoQuotes) {
    // Quotes are dropped only when they enclose the whole text, as in the second case, where the
    // two spaces inside stay. In the third, more text follows the closing quote, and in the fourth
    // there is none, so the quotes belong to what is said.
    const struct {
        const char *typed, *said;
    } cases[] = {
        {"say hello all", "hello all"},
        {R"(say  "two  words")", "two  words"},
        {R"(say "it's 5" high)", R"(\"it's 5\" high)"},
        {R"(say "oh {no)", R"(\"oh {no)"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(answer(c.typed), "chat alice \"<alice> " + std::string(c.said) + "\"\n") << c.typed;
    // Without a space after it, `say` is split like other commands and lacks its text.
    EXPECT_TRUE(answer("say").starts_with("error: "));
}

TEST_F(TerminalPlay, HelpFindsWhatPlayersLookFor) {
    // In the table of actions, these words stand only in descriptions: craft at `move`, trade and
    // talk at `click`, hunger at `use`.
    for (const char* wish : {"craft", "trade", "talk", "hunger"})
        EXPECT_NE(answer("help " + std::string(wish)), "none\n") << wish;
}

TEST_F(TerminalPlay, OnlyWhatReachesHimIsHeard) {
    Feed& feed = game.engine().feed;
    // Alice is at height 8.5 and z = 0, so these two are about 31 and 33 nodes away, on either
    // side of the usual reach. The door is 12 away but carries only 10, and the horn is 90 away
    // but carries 100.
    const auto near = feed.play({"near"}, {.at = Vec{0, 9, 31}, .loop = true});
    const auto far = feed.play({"far"}, {.at = Vec{0, 9, 33}, .loop = true});
    feed.play({"door"}, {.at = Vec{0, 9, 12}, .distance = 10});
    feed.play({"horn"}, {.at = Vec{0, 9, 90}, .distance = 100});
    feed.play({"moo"}, {.on = game.player().id()});
    feed.play({"whisper"}, {.to_player = "bob"});
    feed.show({.texture = "smoke", .position = {{0, 9, 40}, {0, 9, 40}}});
    feed.stop(near);
    // The end of a sound that she never heard isn't told either.
    feed.stop(far);
    std::string kinds;
    // Keeps the first two words. The search starts at 6, just behind "sound ", and so finds the
    // space after the name. In "stop near" no space follows, and the whole line stays.
    for (const std::string& line : game.take_heard()) kinds += line.substr(0, line.find(' ', 6)) + "\n";
    EXPECT_EQ(kinds, "sound near\nsound horn\nsound moo\nstop near\n");
}

TEST_F(TerminalPlay, WhoIsFarAwayIsFoundFirst) {
    answer("at 0 8.5 30");
    answer(
        "spawn townweave_folk:npc 0 8.5 0 \"return {initialized = true, npc_name = \\\"Otto\\\", dialogues = {}, "
        "trader_data = {trader_status = \\\"trader\\\", trade_list = {apple = {}}}}\"");
    const std::string otto = "#townweave_folk:npc";
    EXPECT_TRUE(answer("objects 0 8.5 0 5").ends_with(" Otto\n"));
    EXPECT_NE(answer("click #999").find("objects"), std::string::npos);
    // Beyond the 10 nodes within which creatures answer, the error names the command that leads
    // there.
    EXPECT_NE(answer("click " + otto).find("is 30 nodes away: at #"), std::string::npos);
    EXPECT_TRUE(answer("at " + otto).starts_with("("));
    EXPECT_LT(distance(game.player().position(), {0, 8.5, 0}), 2);
    EXPECT_NE(answer("click " + otto).find("\npress Buy\npress Sell\n"), std::string::npos);
    answer("at 0 8.5 30");
    // The window is still open, but `press` checks the distance again for a form that a villager
    // waits for.
    EXPECT_NE(answer("press Buy").find("nodes away"), std::string::npos);
    answer("at " + otto);
    EXPECT_NE(answer("press buy").find("Click on the price button"), std::string::npos);
}

TEST_F(TerminalPlay, NobodyIsLedIntoWater) {
    // One layer of water, 5 x 5 nodes, surrounds the cow, so a place right beside her would be
    // wet.
    answer("fill -2 9 -2 2 9 2 default:river_water_source");
    answer("spawn mobs_animal:cow 0 9 0");
    answer("at #mobs_animal:cow");
    // Half a node above his feet lies the node in which he stands.
    EXPECT_EQ(game.engine().map.name(node_at(game.player().position() + Vec{0, 0.5, 0})), "air");
}

TEST_F(TerminalPlay, ThingsAreTakenInHandByTheirNames) {
    EXPECT_NE(answer("wield default:apple").find("give default:apple "), std::string::npos);
    // With the hotbar full of dirt, the apples land in slot 9, which can't be wielded, and there
    // is no free slot for an empty hand.
    for (int slot = 1; slot <= Player::HOTBAR; ++slot) game.player().inventory()->set("main", slot, "default:dirt");
    EXPECT_NE(answer("wield \"\"").find("drop "), std::string::npos);
    answer("give default:apple 2");
    EXPECT_NE(answer("wield default:apple").find("move main 9 main 8 "), std::string::npos);
    answer("move main 9 main 8");
    EXPECT_EQ(answer("wield default:apple"), "default:apple 2\n");
    EXPECT_EQ(answer("wield"), "default:apple 2\n");
    game.player().inventory()->set("main", 1, "bucket:bucket_empty");
    EXPECT_EQ(answer("wield bucket"), "bucket:bucket_empty\n");
}

TEST_F(TerminalPlay, MistakesNameWhatWasMeant) {
    EXPECT_NE(answer("give axe").find("default:axe_wood"), std::string::npos);
    EXPECT_EQ(answer("items"), "none\n");
    EXPECT_NE(answer("node (1,2)").find("(X,Y,Z)"), std::string::npos);
    EXPECT_NE(answer("dgi 1 2 3").find("try dig X Y Z"), std::string::npos);
    EXPECT_NE(answer("giv").find("try give"), std::string::npos);
    // No command begins with this word, but the description of `place` says "sleeps in a bed".
    EXPECT_NE(answer("sleep").find("try place"), std::string::npos);
    EXPECT_NE(answer("xyzzy").find("help"), std::string::npos);
    EXPECT_NE(answer("Help").find("try help "), std::string::npos);
    EXPECT_NE(answer("Time").find("try time "), std::string::npos);
    EXPECT_NE(answer("home").find("try /home"), std::string::npos);
    EXPECT_NE(answer("visit 1").find("try /visit"), std::string::npos);
    EXPECT_NE(answer("press Who lives here").find("needs quotes"), std::string::npos);
    answer("set 2 9 0 default:chest");
    answer("place 2 9 0");
    answer("wait 1");
    // A button of the open window is suggested before any command.
    EXPECT_NE(answer("Close").find("try press Close"), std::string::npos);
    // At a terminal, typing errors are normal and don't make the run fail.
    EXPECT_FALSE(console.failed());
}

TEST_F(TerminalPlay, NamesWithoutTheirPackageAreCompleted) {
    // Saves a plan of a single stone, which the `build` lines below need.
    answer("save slab 0 8 0 0 8 0");
    for (const char* line : {"set 1 9 1 chest", "swap 1 9 1 chest", "fill 1 9 1 1 9 1 chest", "put 1 9 1 main 1 chest",
                             "find 0 8 0 1 group:none chest", "names chest", "def chest", "alias chest",
                             "recipes chest", "cook chest", "cook default:stone chest 3", "fuel chest", "buys chest 1",
                             "build slab 1 9 1 default:stone=chest", "build slab 1 9 1 chest=default:stone"})
        EXPECT_TRUE(answer(line).starts_with("error: there is no chest; called so: default:chest, ")) << line;
    // Words are converted before a command runs, so none of the refused lines has changed this
    // node.
    EXPECT_EQ(answer("node 1 9 1"), "air 0\n");

    for (const char* line : {"find 0 8 0 1 gone:chest", "names *gone*", "recipes group:none", "recipes \"\""})
        EXPECT_EQ(answer(line), "none\n") << line;
    // An unknown name does no harm beside one that is found.
    EXPECT_EQ(answer("find 0 8 0 0 chest default:stone"), "(0,8,0) default:stone 0\n");
    answer("set 1 9 1 gone:chest");
    EXPECT_EQ(answer("node 1 9 1"), "gone:chest 0\n");
}

}  // namespace hearthvale
