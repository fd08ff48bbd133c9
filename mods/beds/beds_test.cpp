/*
 * Plays through the life of a bed in a simulated game: placing, turning, sleeping, waking after
 * death and storing the waking places. Each test builds beds from their two nodes, then acts
 * through the same entry points as a player, such as clicks, digging and forms. It checks the map,
 * `beds.player`, `beds.spawn` and the player's state afterwards. Delayed effects need `wait`, and
 * sleeping needs a time of day at night, so the order of clock changes, clicks and waits matters.
 */
#include "mods/game_test.h"

#include "engine/base/facing.h"
#include "engine/base/files.h"
#include "engine/objects/dropped_item.h"
#include "engine/play/rules.h"
#include "mods/beds/beds.h"
#include "mods/default/default.h"
#include "mods/screwdriver/screwdriver.h"

namespace hearthvale {
namespace {

// The bed that `make_bed` builds by default: facing 0 points along +z, so the head is one node
// further in z.
constexpr Pos FOOT{3, 9, 3}, HEAD{3, 9, 4};

// Members are constructed in the order of declaration: `player_api` comes first because others
// take a reference to it. `start()` runs in the constructor's body, when all these mods exist.
struct BedsTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Screwdriver screwdriver{engine};
    Beds beds{engine, player_api};

    explicit BedsTest(bool singleplayer = true) : GameTest({}, singleplayer) { start(); }

    // Sets the nodes directly, without an item or a placing player, so it also works inside stone
    // or lava and on top of an older bed.
    void make_bed(Pos foot = FOOT, int facing = 0) {
        set(foot, "beds:bed_bottom", facing);
        set(foot + facing_to_dir(facing), "beds:bed_top", facing);
    }
    void click(Player& player, Pos bed = FOOT) { engine.player_actions.place(player, face(bed)); }
    bool in_bed(const Player& player) const { return beds.player.contains(player.name()); }
};

TEST_F(BedsTest, StretchesAwayFromWhoPlacesIt) {
    // Facings 0 to 3 put the head at +z, +x, -z and -x of the same foot.
    for (int facing = 0; facing < 4; ++facing) {
        const Pos head = FOOT + facing_to_dir(facing);
        alice->rotation.y = dir_to_yaw(facing_to_dir(facing));
        EXPECT_TRUE(place("beds:bed", face(FOOT.below())).empty());
        EXPECT_EQ(engine.map.get(FOOT), Node(id("beds:bed_bottom"), facing));
        EXPECT_EQ(engine.map.get(head), Node(id("beds:bed_top"), facing));
        // Digging the foot must clear the head as well and give back a single item, the foot.
        EXPECT_TRUE(engine.building.dig(FOOT, *alice));
        EXPECT_EQ(name(head), "air");
        EXPECT_EQ(alice->wielded(), ItemStack("beds:bed_bottom"));

        set(head, "default:stone");
        // With stone where the head belongs, the item stays in the hand and not even the foot is
        // placed.
        EXPECT_EQ(place("beds:bed", face(FOOT.below())).count, 1);
        EXPECT_EQ(name(FOOT), "air");
        engine.map.remove(head);
    }
}

TEST_F(BedsTest, HalvesGoTogetherAndTakeNothingElseAlong) {
    const Pos lost[] = {FOOT, HEAD};
    // Replaces one half by stone: the other half must vanish, the stone must stay, and the bed
    // right beside it must keep both halves.
    for (const Pos half : lost) {
        make_bed();
        make_bed({4, 9, 3});
        set(half, "default:stone");
        EXPECT_EQ(name(FOOT), half == FOOT ? "default:stone" : "air");
        EXPECT_EQ(name(HEAD), half == HEAD ? "default:stone" : "air");
        EXPECT_EQ(name({4, 9, 3}), "beds:bed_bottom");
        EXPECT_EQ(name({4, 9, 4}), "beds:bed_top");
    }
    make_bed();
    make_bed();  // placed again on top of itself
    EXPECT_EQ(name(FOOT), "beds:bed_bottom");

    set(HEAD, "beds:bed_top", 1);  // turned, so it belongs to another bed
    EXPECT_EQ(name(FOOT), "air");
    set(FOOT, "beds:bed_bottom");
    // This foot faces 0 while the head faces 1, so they aren't a pair and the head survives the
    // removal.
    engine.map.remove(FOOT);
    EXPECT_EQ(name(HEAD), "beds:bed_top");
}

TEST_F(BedsTest, TurnsAboutItsFoot) {
    make_bed();
    beds.spawn["alice"] = {3, 9.07, 3.5};  // the place where she lay
    // Hands out a new screwdriver each time, so any wear afterwards shows that this very call
    // turned the bed.
    const auto turn = [&](bool axis) {
        alice->set_wielded("screwdriver:screwdriver");
        // The cast gives both branches of the conditional the type void, which the language
        // requires here.
        axis ? (void)engine.player_actions.place(*alice, face(FOOT)) : engine.player_actions.use(*alice, face(FOOT));
        return alice->wielded().wear > 0;
    };
    // Indexed by facing. The lying place is midway between foot and head: for facing 1, x = 3 and
    // x = 4 give 3.5.
    const struct {
        Pos head;
        Vec lying;
    } by_facing[] = {{{3, 9, 4}, {3, 9.07, 3.5}},
                     {{4, 9, 3}, {3.5, 9.07, 3}},
                     {{3, 9, 2}, {3, 9.07, 2.5}},
                     {{2, 9, 3}, {2.5, 9.07, 3}}};
    // Five turns pass through the facings 1, 2, 3, 0 and 1. The last one shows that the circle
    // closes, and it leaves the head at (4, 9, 3) for the checks below.
    for (int turns = 1; turns <= 5; ++turns) {
        const int facing = turns % 4;
        EXPECT_TRUE(turn(false));
        EXPECT_EQ(engine.map.get(FOOT), Node(id("beds:bed_bottom"), facing));
        EXPECT_EQ(engine.map.get(by_facing[facing].head), Node(id("beds:bed_top"), facing));
        EXPECT_EQ(name(by_facing[(turns - 1) % 4].head), "air");
        EXPECT_EQ(beds.spawn["alice"], by_facing[facing].lying);
    }

    alice->controls.sneak = true;
    EXPECT_FALSE(turn(true));
    set({3, 9, 2}, "default:stone");
    // The next facing would be 2, with the head at (3, 9, 2), where the stone is now. The bed must
    // stay whole at facing 1.
    EXPECT_FALSE(turn(false));
    EXPECT_EQ(engine.map.get({4, 9, 3}), Node(id("beds:bed_top"), 1));

    engine.map.remove({3, 9, 2});
    // A dropped item plays the sleeper; `seats` only needs the id of an object.
    const ObjectId cat = engine.objects.drop({0, 9, 9}, "default:stone")->id();
    player_api.seats.take(cat, {FOOT});
    EXPECT_FALSE(turn(false)) << "under its sleeper";
    player_api.seats.leave(cat);
    alice->set_wielded("screwdriver:screwdriver");
    engine.player_actions.use(*alice, Pointed::node({4, 9, 3}, {4, 10, 3}));
    EXPECT_EQ(param2({4, 9, 3}), 1) << "the head alone";
    EXPECT_TRUE(turn(false));
}

TEST_F(BedsTest, NightEndsWhenAllSleep) {
    Player& bob = *join("bob");
    make_bed();
    make_bed({6, 9, 3}, 1);
    // Remembered before she lies down, as getting up must bring her back to this point.
    const Vec before = alice->position();
    engine.clock.set_time_of_day(0.5);
    click(*alice);
    EXPECT_FALSE(in_bed(*alice));

    engine.clock.set_time_of_day(0.9);
    // Night alone isn't enough: who is still moving can't lie down.
    bob.velocity = {1, 0, 0};
    click(bob);
    EXPECT_FALSE(in_bed(bob));
    bob.velocity = {};
    // A click on the head counts for the whole bed, whose foot the later checks use.
    click(*alice, HEAD);
    EXPECT_TRUE(in_bed(*alice));
    EXPECT_TRUE(alice->held);
    click(bob);
    EXPECT_FALSE(in_bed(bob));  // it is alice's bed
    EXPECT_FALSE(engine.building.dig(FOOT, bob));
    // Longer than the two seconds after which the night would end. As bob is awake, it must go on.
    wait(3);
    EXPECT_GT(engine.clock.time_of_day(), 0.9);

    click(bob, {6, 9, 3});
    EXPECT_EQ(bob.position(), (Vec{6.5, 9.07, 3}));
    // Just over the two seconds that begin when the last player lies down.
    wait(2.2);
    EXPECT_NEAR(engine.clock.time_of_day(), 0.23, 0.001);
    EXPECT_FALSE(in_bed(*alice) || in_bed(bob));
    EXPECT_EQ(alice->position(), before);
    EXPECT_EQ(alice->physics.speed, 1);
    EXPECT_FALSE(player_api.attached("alice"));
}

// Runs the same setup with `singleplayer` false.
struct SharedBedsTest : BedsTest {
    SharedBedsTest() : BedsTest(false) {}
};

TEST_F(SharedBedsTest, MostSleepersMayForceTheNightToEnd) {
    Player& bob = *join("bob");
    Player& carl = *join("carl");
    make_bed();
    make_bed({6, 9, 3});
    engine.clock.set_time_of_day(0);
    // Submits the button together with `quit` and reads the clock without waiting, so a forced
    // night has to end at once.
    const auto force = [&](Player& player) {
        engine.forms.submit(player, {{"force", "x"}, {"quit", "true"}});
        return engine.clock.time_of_day() > 0.2;
    };
    click(*alice);
    // One sleeper of three isn't enough. The form was sent with `quit`, so alice is up again and
    // must click once more.
    EXPECT_FALSE(force(*alice));
    click(*alice);
    click(bob, {6, 9, 3});
    EXPECT_FALSE(force(carl));  // carl isn't in bed
    // Two of three are enough, but only when one of the sleepers asks; carl's request just before
    // fails.
    EXPECT_TRUE(force(bob));
    EXPECT_FALSE(in_bed(*alice));
    EXPECT_NE(engine.forms.open("alice")->text.find("Good morning."), std::string::npos);

    engine.clock.set_time_of_day(0);
    click(*alice);
    click(bob, {6, 9, 3});
    // Nobody clicks after this: the departure itself must start the count, as two of two now
    // sleep.
    engine.players.leave(carl);  // everybody who is left sleeps
    wait(2.2);
    EXPECT_GT(engine.clock.time_of_day(), 0.2);
}

TEST_F(SharedBedsTest, NobodyKeepsTheFormOfABedThatHeHasLeft) {
    join("bob");  // who stays up, so that the night goes on
    const struct {
        const char* way;
        std::function<void()> leave;
    } rows[] = {{"the bed is gone",
                 [&] {
                     // The loss of the bed is noticed a little later, hence the short wait; the
                     // other rows take effect at once.
                     engine.map.remove(FOOT);
                     wait(0.1);
                 }},
                {"taken elsewhere",
                 [&] {
                     alice->set_position({9, 8.5, 9});
                 }},
                {"held by something else", [&] { player_api.hold(*alice, {.animation = "sit"}, {}); }},
                {"a click on the bed", [&] { click(*alice); }},
                {"a click by day",
                 [&] {
                     // Day comes while she already lies there, so this click must let her get up
                     // instead of being turned down as too early.
                     engine.clock.set_time_of_day(0.5);
                     click(*alice);
                 }},
                {"death", [&] { alice->set_hp(0); }}};
    // Bed and night are set up again for each row, since rows before it may have removed the bed
    // or brought the day. Death comes last, because nothing here respawns her.
    for (const auto& row : rows) {
        SCOPED_TRACE(row.way);
        make_bed();
        engine.clock.set_time_of_day(0);
        click(*alice);
        // Makes sure that a form was open at all; otherwise the null check after `leave` would
        // prove nothing.
        EXPECT_NE(engine.forms.open("alice"), nullptr);
        row.leave();
        EXPECT_FALSE(in_bed(*alice));
        EXPECT_EQ(engine.forms.open("alice"), nullptr);
    }
}

TEST_F(BedsTest, TheDeadWakeInTheirBeds) {
    engine.clock.set_time_of_day(0);
    make_bed();
    click(*alice);
    const Vec lying = alice->position();
    alice->set_hp(0);
    EXPECT_FALSE(in_bed(*alice));
    // Dying ends the sleep but leaves the body in the bed, unlike getting up, which moves the
    // player back.
    EXPECT_EQ(alice->position(), lying);
    alice->set_position({20, 8.5, 0});
    engine.players.respawn(*alice);
    EXPECT_EQ(alice->position(), lying);
    // The file keeps one decimal, so 9.07 becomes 9.1, while the respawn above still used the
    // exact value in memory.
    EXPECT_EQ(engine.files.read("beds_spawns"), "3.0 9.1 3.5 alice\n");

    // A bed on protected ground doesn't change the place where a player wakes after death.
    make_bed({6, 9, 3});
    // The new rule ignores the one it replaces and protects every place against everybody.
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    click(*alice, {6, 9, 3});
    EXPECT_TRUE(in_bed(*alice));
    EXPECT_EQ(beds.spawn["alice"], lying);
    // Breaks the first bed, the one she would wake in. Its entry must leave the file as well.
    engine.map.remove(HEAD);
    EXPECT_EQ(engine.files.read("beds_spawns"), "");
}

TEST_F(BedsTest, WhoSleptUnderALowCeilingWakesBesideTheBed) {
    // Stone at y = 10 lies directly on the bed's nodes and forces her beside it; at y = 11 one
    // node stays free and she wakes on the bed. In the niche only the node before the foot is
    // open.
    const struct {
        const char* what;
        Box stone;
        Vec place;
    } rows[] = {{"a low room", {{-5, 10, -5}, {9, 10, 9}}, {2, 8.5, 3}},
                {"a room with space above the bed", {{-5, 11, -5}, {9, 11, 9}}, {3, 9.07, 3.5}},
                {"a niche that is open at the foot", {{2, 9, 3}, {4, 10, 5}}, {3, 8.5, 2}}};
    for (const auto& row : rows) {
        // Must come before `make_bed`: the niche is solid stone into which the bed is then set.
        fill(row.stone, "default:stone");
        make_bed();
        engine.clock.set_time_of_day(0);
        click(*alice);
        alice->set_position({100, 8.5, 0});
        alice->set_hp(0);
        // Her body is far away and the bed's surroundings are unloaded, so the search for a place
        // must also work when the map there isn't in memory.
        engine.unload(FOOT);
        engine.players.respawn(*alice);
        EXPECT_EQ(alice->position(), row.place) << row.what;
        fill(row.stone, "air");
    }
}

TEST_F(BedsTest, WhoseBedBurnsOrLiesUnderLavaWakesElsewhere) {
    const Vec bed{3, 9.07, 3.5}, beside{2, 8.5, 3};
    // `above` covers the nodes over both halves; `all_around` reaches two nodes beyond the bed on
    // each side and one above it.
    const Box above{{3, 10, 3}, {3, 10, 4}}, all_around{{1, 9, 1}, {5, 10, 6}};
    // Lava moves her only where it would hurt her: over the head alone it leaves the foot usable,
    // and beside the bed it changes nothing. Water isn't a reason to move at all.
    const struct {
        const char *what, *node;
        Box box;
        std::optional<Vec> place;  // nullopt: where new players start
    } rows[] = {{"lava above the bed", "default:lava_source", above, beside},
                {"lava above its head", "default:lava_flowing", {{3, 10, 4}, {3, 10, 4}}, Vec{3, 9.5, 3}},
                {"lava all around", "default:lava_source", all_around, {}},
                {"lava beside the bed", "default:lava_source", {{2, 9, 3}, {2, 9, 4}}, bed},
                {"water all around", "default:water_source", all_around, bed}};
    for (const auto& row : rows) {
        fill(row.box, row.node);
        make_bed();
        // Written directly, so that no night and no click are needed.
        beds.spawn["alice"] = bed;
        alice->set_hp(0);
        engine.players.respawn(*alice);
        EXPECT_EQ(alice->position(), row.place.value_or(engine.players.start_place())) << row.what;
        fill(row.box, "air");
    }
}

TEST_F(BedsTest, WhoIsTakenElsewhereIsUpAndAwake) {
    engine.clock.set_time_of_day(0);
    make_bed();
    click(*alice);
    alice->set_position({9, 8.5, 9});
    EXPECT_FALSE(in_bed(*alice));
    EXPECT_EQ(alice->physics.speed, 1);
    // Alice is the only player, so her lying down started the end of the night. Waiting past those
    // two seconds shows that it doesn't pull her back.
    wait(3);
    EXPECT_EQ(alice->position(), Vec(9, 8.5, 9));
}

TEST_F(BedsTest, HoldOneAtATimeAsLongAsTheyStand) {
    engine.clock.set_time_of_day(0);
    make_bed();
    const Vec before = alice->position();
    const ObjectId cat = engine.objects.drop({0, 9, 9}, "default:stone")->id();
    player_api.seats.take(cat, {FOOT});
    // The seat is taken, so she can neither lie down nor dig the bed until it is released.
    click(*alice);
    EXPECT_FALSE(in_bed(*alice));
    EXPECT_FALSE(engine.building.dig(FOOT, *alice));
    player_api.seats.leave(cat);
    click(*alice);
    EXPECT_TRUE(in_bed(*alice));
    EXPECT_EQ(player_api.seats.user(FOOT), alice->id());
    engine.map.remove(FOOT);  // as an explosion does
    wait(0.1);
    EXPECT_FALSE(in_bed(*alice));

    make_bed();
    alice->set_position(before);
    click(*alice);
    // Leaves while still in bed. The stored position must be the one from before, not the lying
    // place.
    engine.players.leave(*alice);
    EXPECT_EQ(join("alice")->position(), before);
}

TEST_F(BedsTest, ReadsTheFileOfBedPlaces) {
    // Carl's line lacks a number and dave's is out of range, so neither becomes a waking place.
    engine.files.write("beds_spawns", "1.5 2.0 -3.0 alice\n1 2 carl\n1e300 5 5 dave\n\n4.0 5.0 6.0 bob\n");
    beds.read_spawns();
    EXPECT_EQ(beds.spawn, (std::map<std::string, Vec>{{"alice", {1.5, 2, -3}}, {"bob", {4, 5, 6}}}));
    beds.save_spawns();
    // Unreadable lines aren't lost: they follow the readable ones unchanged. The blank line is
    // dropped.
    EXPECT_EQ(engine.files.read("beds_spawns"), "1.5 2.0 -3.0 alice\n4.0 5.0 6.0 bob\n1 2 carl\n1e300 5 5 dave\n");

    beds.spawn.clear();
    engine.files.remove("beds_spawns");
    // Reads with no file present. The lines of carl and dave that were kept before must not turn
    // up in the result below.
    beds.read_spawns();
    // The same data as a Lua table. Only alice has three usable coordinates; the others are left
    // out, and the source file ends up under the backup name.
    engine.files.write("beds_player_spawns",
                       "return {alice = {x = 1, y = 2, z = 3}, bob = \"home\", carl = {x = 1e9}}");
    beds.read_spawns();
    EXPECT_EQ(engine.files.read("beds_spawns"), "1.0 2.0 3.0 alice\n");
    EXPECT_FALSE(engine.files.read("beds_player_spawns"));
    EXPECT_TRUE(engine.files.read("beds_player_spawns.backup"));
}

}  // namespace
}  // namespace hearthvale
