/*
 * Tests joining, leaving, dying and being punched, with real storage in a temporary folder.
 * Calling `start` again in the middle of a test stands for a restart: storage and `Players` are
 * made anew over the same folder, while the objects, content and log stay. Callbacks are lost with
 * the old `Players` and have to be added again.
 */
#include "engine/objects/players.h"

#include "engine/base/temporary_folder.h"
#include "engine/objects/tiny_world.h"

namespace hearthvale {

class PlayersTest : public TinyWorld {
protected:
    PlayersTest() { start(); }
    void start() {
        // `Players` refers to the storage, so it has to go first and be made last.
        players.reset();
        storage.reset();
        storage.emplace(folder.path, log);
        players.emplace(objects, *storage, true);
        players->start_place = [] { return Vec{1, 0.5, 1}; };
        players->first_privileges = [] { return std::set<std::string>{"interact", "fast"}; };
    }

    // Members are destroyed from the last to the first, so the folder outlasts the storage, and
    // the storage outlasts the players.
    const TemporaryFolder folder;
    std::optional<Storage> storage;
    std::optional<Players> players;
};

TEST_F(PlayersTest, NamesAreChecked) {
    EXPECT_NE(players->join("Ann_1-b"), nullptr);
    // In turn: empty, already here, a space, a slash, a path, a line break at the end, a letter
    // outside ASCII, and 21 characters, one more than allowed.
    for (const char* name : {"", "Ann_1-b", "a b", "a/b", "../x", "a\n", "\xc3\xa4", "abcdefghijklmnopqrstu"})
        EXPECT_EQ(players->join(name), nullptr) << name;
    EXPECT_EQ(players->connected().size(), 1U);
}

TEST_F(PlayersTest, PlayersComeBackAsTheyWent) {
    std::string story;
    players->on_new.add([&](Player& p) { story += "new:" + p.name() + " "; });
    players->on_join.add([&](Player& p) { story += "join:" + std::to_string(p.hp()) + " "; });
    players->on_leave.add([&](Player& p) { p.set_meta("last", "words"); });
    Player* ann = players->join("ann");
    EXPECT_EQ(ann->position(), (Vec{1, 0.5, 1}));
    EXPECT_EQ(ann->items().size("main"), 32);
    ann->set_position({3.25, 0.5, -2});
    ann->rotation.y = 1.5;
    ann->pitch = -0.5;
    ann->set_hp(13);
    ann->breath = 4;
    ann->physics.speed = 3;
    ann->inventory()->set("main", 7, "stone 12 {key=\"a \\\"b\\\"\"}");
    // There is no such alias yet, so the old name is what gets stored. The alias registered after
    // the restart turns it into "stone" on loading.
    ann->inventory()->set("main", 8, "old_stone 2");
    ann->privileges = {"gone:privilege"};
    // The id is noted now because `ann` may not be used once she has left.
    const ObjectId id = ann->id();
    players->leave(*ann);
    EXPECT_EQ(players->find("ann"), nullptr);
    EXPECT_EQ(objects.find(id), nullptr);
    storage->commit();

    start();
    content.register_alias("old_stone", "stone");
    players->on_join.add([&](Player& p) { story += "join:" + std::to_string(p.hp()); });
    ann = players->join("ann");
    // 20 is a new player's full health, and 13 is what she left with.
    EXPECT_EQ(story, "new:ann join:20 join:13");
    EXPECT_EQ(ann->position(), (Vec{3.25, 0.5, -2}));
    EXPECT_EQ(ann->yaw(), 1.5);
    EXPECT_EQ(ann->pitch, -0.5);
    EXPECT_EQ(ann->breath, 4);
    // `physics` isn't part of the record, so the 3 from before is gone.
    EXPECT_EQ(ann->physics.speed, 1);
    EXPECT_EQ(ann->items().get("main", 7), "stone 12 {key=\"a \\\"b\\\"\"}");
    EXPECT_EQ(ann->items().get("main", 8), "stone 2");
    EXPECT_EQ(ann->items().size("craft"), 9);
    EXPECT_EQ(ann->privileges, (std::set<std::string>{"gone:privilege"}));
    // This text was set in `on_leave`, which shows that the callbacks run before the record is
    // written.
    EXPECT_EQ(ann->meta("last"), "words");
}

TEST_F(PlayersTest, ADamagedRecordIsNotReplaced) {
    storage->save_player("ann", "return {hp = ");
    EXPECT_EQ(players->join("ann"), nullptr);
    // She was never listed as connected, so this must leave her record alone.
    players->save();
    EXPECT_EQ(storage->player("ann"), "return {hp = ");
    EXPECT_EQ(log.lines().back().level, "error");
}

TEST_F(PlayersTest, WhoDiesStaysDeadUntilHeRespawns) {
    std::string story;
    bool places = true;
    players->on_die.add([&](Player& p, const std::string& reason) {
        story += "dead:" + reason + " ";
        // Setting the hit points of somebody dead to 0 must not count as another death; the story
        // below has one "dead:" for each round.
        p.set_hp(0);
    });
    players->on_respawn.push_back([&](Player& p, bool placed) {
        story += placed ? "late " : "first ";
        if (places) p.set_position({5, 0.5, 5});
        return places;
    });
    players->on_respawn.push_back([&](Player&, bool placed) {
        story += placed ? "late " : "first ";
        return false;
    });
    Player& ann = *players->join("ann");
    // In the first round a callback places her, so the second callback is told "late". In the
    // second round neither does, both hear "first", and she goes to `start_place`.
    for (const Vec expected : {Vec{5, 0.5, 5}, Vec{1, 0.5, 1}}) {
        ann.set_position({0, 0.5, 9});
        players->respawn(ann);
        EXPECT_EQ(ann.position(), (Vec{0, 0.5, 9}));  // a living player stays where he is
        ann.set_hp(-3, {}, "hunger");
        // The key is held for a whole second, yet a dead player must not walk.
        ann.controls.up = true;
        wait(1);
        EXPECT_EQ(ann.position(), (Vec{0, 0.5, 9}));
        players->respawn(ann);
        EXPECT_EQ(ann.hp(), 20);
        EXPECT_EQ(ann.position(), expected);
        places = false;
    }
    EXPECT_EQ(story, "dead:hunger first late dead:hunger first first ");
    EXPECT_EQ(feed.take().size(), 2U);
}

TEST_F(PlayersTest, TheLogTellsWhoComesDiesAndGoes) {
    Player& ann = *players->join("ann");
    ann.set_hp(0);
    players->leave(ann);
    std::string told;
    for (const Log::Line& line : log.lines())
        if (line.text.starts_with("ann ")) told += line.level + ": " + line.text + "\n";
    // She stands at (1, 0.5, 1), and the half is rounded up to give the node (1,1,1).
    EXPECT_EQ(told, "action: ann joins the game\naction: ann dies at (1,1,1)\naction: ann leaves the game\n");
}

TEST_F(PlayersTest, PunchesCanBeDealtWith) {
    const ToolCapabilities tool{.damage_groups = {{"fleshy", 4}}};
    Player &ann = *players->join("ann"), &bob = *players->join("bob");
    int told = 0;
    // The first blow brings `told` to 4, which isn't above 4, so it counts and leaves 20 - 4 = 16.
    // The second brings it to 8, and the callback's true keeps the hit points at 16.
    players->on_punch.add([&](Player&, const Punch&, int damage) { return (told += damage) > 4; });
    for (int i = 0; i < 2; ++i) ann.punch({bob, {}, &tool, {}});
    EXPECT_EQ(told, 8);
    EXPECT_EQ(ann.hp(), 16);
}

}  // namespace hearthvale
