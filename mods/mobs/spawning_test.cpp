/*
 * Checks when creatures appear: by spawn rules, at the request of packages and from the spawner
 * node. The fixture registers one monster type, and its helper hands a rule to `Mobs::spawn` and
 * then calls the resulting periodic action directly, so neither interval nor chance plays a part.
 * One test lets the engine's own clock run the actions instead. Settings are passed to the
 * constructor, because they have to be there before the rules are registered.
 */
#include "engine/world/node_meta.h"
#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

// Spawn rules have to be registered before the engine starts, so the tests start it themselves.
struct SpawningTest : GameTest {
    // The body is 0.8 wide and 1.5 high, so it takes one column of two nodes. Its origin lies 1
    // above its feet, which the expected heights below rely on.
    explicit SpawningTest(const Choices& settings = {}) : GameTest(settings) {
        MobDef def{.traits = MobsTest::quiet(MobKind::monster)};
        def.traits.collisionbox = {-0.4, -1, -0.4, 0.4, 0.5, 0.4};
        mobs.register_mob("test:mob", def);
    }
    // Runs the rule once on a node 20 nodes from alice, at y 8 under the open sky. Returns whether a creature appeared.
    bool spawns(MobSpawn rule, Pos ground = {20, 8, 0}) {
        // The name and `on_spawn` of the given rule are overwritten; the callback is how the
        // helper learns what appeared.
        rule.name = "test:mob";
        rule.on_spawn = [this](Creature& mob, const Vec&) { spawned.push_back(mob.id()); };
        mobs.spawn(rule);
        // The first call starts the engine after its rule is registered. Later calls only add
        // further actions, which are run by hand.
        if (alice == nullptr) start();
        spawned.clear();
        // Each call registers one more action, so the newest is the last. A rule with
        // `on_map_load` adds no periodic action and can't be tested this way.
        const PeriodicAction& action = engine.actions.periodic().back();
        action.action(ground, engine.map.get(ground), {});
        return !spawned.empty();
    }

    // The order matters: members are built from top to bottom, and each gets references to those
    // above it.
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Fire fire{engine};
    Tnt tnt{engine};
    Mobs mobs{engine, default_, player_api, tnt};
    std::vector<ObjectId> spawned;
};

TEST_F(SpawningTest, OnlyWhereTheRuleAllowsIt) {
    struct Row {
        const char* what;
        MobSpawn rule;
        bool comes;
        std::function<void()> change = {};
    };
    const Pos ground{20, 8, 0};
    // Undoes what a row may have changed: removes the last creature, sets noon and puts alice back
    // 20 nodes away. Without this, a leftover creature would count against the next row's limit.
    const auto clear = [&] {
        for (const ObjectId id : spawned)
            if (Object* mob = engine.objects.find(id)) mob->remove();
        engine.clock.set_time_of_day(0.5);
        alice->set_position({0, 8.5, 0});
        fill({ground.above(), ground.above(4)}, "air");
    };
    // The ground is at y 8, so the creature's node is at 9: a `min_height` of 9 lets it in and a
    // `max_height` of 8 doesn't. Time 0.5 is 12000 of 24000 and counts as day, 0.1 is 2400 and
    // counts as night. The body fills the nodes 1 and 2 above the ground, so stone at 3 doesn't
    // bother it.
    const std::vector<Row> rows = {
        {"anywhere", {}, true},
        {"too bright", {.max_light = 14}, false},
        {"dark", {.max_light = 14}, true, [&] { engine.clock.set_time_of_day(0); }},
        {"too dark", {.min_light = 5}, false, [&] { engine.clock.set_time_of_day(0); }},
        {"too low", {.min_height = 10}, false},
        {"just high enough", {.min_height = 9}, true},
        {"too high", {.max_height = 8}, false},
        {"by day", {.day_toggle = true}, true},
        {"by night", {.day_toggle = false}, false},
        {"by night, at night", {.day_toggle = false}, true, [&] { engine.clock.set_time_of_day(0.1); }},
        {"somebody is too near",
         {},
         false,
         [&] {
             alice->set_position({10, 8.5, 0});
         }},
        {"nobody is near",
         {},
         false,
         [&] {
             alice->set_position({200, 8.5, 0});
         }},
        {"no room for its head", {}, false, [&] { set(ground.above(2), "default:stone"); }},
        {"room enough", {}, true, [&] { set(ground.above(3), "default:stone"); }},
    };
    // This call is there to start the engine, since `clear` needs alice. Its creature is removed
    // by the first `clear`.
    spawns({});
    for (const Row& row : rows) {
        clear();
        if (row.change) row.change();
        EXPECT_EQ(spawns(row.rule), row.comes) << row.what;
    }
    clear();
    // There is no `clear` between these three calls, so the creatures add up and the third call
    // meets the limit of 2.
    ASSERT_TRUE(spawns({.active_object_count = 2}));
    // The ground's top is at 8.5, the origin is 1 above the feet, and the feet float 0.1 above the
    // ground: 9.6.
    EXPECT_NEAR(engine.objects.find(spawned.at(0))->position().y, 8.5 + 1 + 0.1, 1e-9) << "its feet are on the ground";
    EXPECT_TRUE(spawns({.active_object_count = 2}));
    EXPECT_FALSE(spawns({.active_object_count = 2})) << "there are two";
}

TEST_F(SpawningTest, ComesByItselfInTime) {
    mobs.spawn(
        {.name = "test:mob", .nodes = {"default:stone"}, .interval = 5, .chance = 500, .active_object_count = 3});
    // The type is unknown, so this rule has to be ignored without harm to the other.
    mobs.spawn({.name = "test:nobody", .nodes = {"default:stone"}});
    start();
    alice->set_position({0, 8.5, 0});
    wait(30, 0.5);
    // The limit of 3 holds around each node that is tried, not for the whole map. Creatures too
    // far apart don't count each other, so a wide search may find more than three.
    const int came = engine.objects.count_type("test:mob", {}, 200);
    EXPECT_TRUE(came >= 3 && came < 12) << came << ", some of them farther apart than they count";
}

// The setting named after the type holds its spawn rate. Its "0" is a chance of 0 without a count,
// which turns the type's rules off.
struct RareTest : SpawningTest {
    RareTest()
        : SpawningTest(Choices{{"test:mob", "0"},
                               {"mob_area_spawn", "true"},
                               {"mobs_spawn_monster_protected", "false"},
                               {"mob_chance_multiplier", "30000"}}) {}
};
TEST_F(RareTest, SettingsHaveTheLastWord) {
    const std::size_t actions = engine.actions.periodic().size();
    // The rule's default chance differs from the setting, so the setting is chosen and `spawn`
    // returns before it adds an action.
    mobs.spawn({.name = "test:mob"});
    EXPECT_EQ(engine.actions.periodic().size(), actions);
    EXPECT_EQ(engine.log.lines().back().text, "[mobs] test:mob has spawning disabled");

    // A body that is wider than a node stands between two nodes and needs both.
    MobDef def{.traits = MobsTest::quiet(MobKind::monster)};
    // The body is 1.5 wide along x and 0.8 along z, so it needs two nodes on the first axis and
    // one on the second.
    def.traits.collisionbox = {-0.75, -0.5, -0.4, 0.75, 0.5, 0.4};
    mobs.register_mob("test:wide", def);
    // 80000 times the multiplier of 30000 is 2.4 billion, more than an int holds.
    mobs.spawn({.name = "test:wide", .chance = 80000});
    EXPECT_EQ(engine.actions.periodic().back().chance, std::numeric_limits<int>::max());
    start();
    // From x 20 the nodes 20 and 21 are needed, and the middle is 20.5. Stone in node 21 alone is
    // then enough to refuse the place.
    EXPECT_EQ(mobs.can_spawn({20, 9, 0}, "test:wide"), Vec(20.5, 9, 0));
    set({21, 9, 0}, "default:stone");
    EXPECT_FALSE(mobs.can_spawn({20, 9, 0}, "test:wide"));
}

TEST_F(SpawningTest, PackagesAskForCreatures) {
    start();
    const Vec at{3, 9, 0};
    // No rule is registered in this test, so the limit is the fallback of one creature.
    Creature* mob =
        mobs.add_mob(at, {.name = "test:mob", .child = true, .owner = "alice", .nametag = std::string(70, 'n')});
    ASSERT_NE(mob, nullptr);
    // Naming an owner also tames the creature, though the request doesn't say so.
    EXPECT_TRUE(mob->child && mob->tamed);
    EXPECT_EQ(mob->properties().nametag.size(), 64U);
    // A child's body is half as wide: 0.4 becomes 0.2.
    EXPECT_NEAR(mob->properties().collisionbox.max.x, 0.2, 1e-9);
    EXPECT_EQ(mobs.add_mob(at, {.name = "test:mob"}), nullptr) << "one is enough";
    mob->set_position({60, 9, 0});
    // The engine needs a step to notice that the creature has left the active area. After that it
    // is no longer counted, even within 100 nodes.
    wait(0.1);
    EXPECT_EQ(engine.objects.count_type("test:mob", at, 100), 0);
    EXPECT_NE(mobs.add_mob(at, {.name = "test:mob"}), nullptr) << "the first one sleeps behind the border";
    // One creature is near again by now, so only `ignore_count` lets this one in.
    EXPECT_NE(mobs.add_mob(at, {.name = "test:mob", .ignore_count = true}), nullptr);
    EXPECT_EQ(mobs.add_mob(at, {.name = "default:stone"}), nullptr);
}

// ---- The spawner node

TEST_F(SpawningTest, TheSpawnerObeysItsCommand) {
    start();
    const Pos spawner{5, 9, 5};
    set(spawner, "mobs:spawner");
    // Sends the command as alice would through the node's form. It counts as accepted only if the
    // node has stored it word for word.
    const auto type = [&](const std::string& command) {
        engine.map.def(spawner).on_receive_fields(spawner, "", {{"text", command}}, *alice);
        return engine.map.meta(spawner).text("command") == command;
    };
    // Ten runs are more than the commands allow creatures, so the count shows that the spawner
    // stops by itself.
    const auto run = [&] {
        for (int i = 0; i < 10; ++i) act("Mob spawner node", spawner);
        return engine.objects.count_type("test:mob", spawner, 9);
    };
    EXPECT_EQ(run(), 0) << "a new one is idle";
    // In turn: too few words, a missing last number, an amount of 11, a light of 16, an unknown
    // type, an offset of -10, and letters instead of numbers.
    for (const char* wrong : {"test:mob", "test:mob 0 15 3", "test:mob 0 15 11 0", "test:mob 0 16 3 0",
                              "test:nobody 0 15 3 0", "test:mob 0 15 3 0 -10", "test:mob a b c d"})
        EXPECT_FALSE(type(wrong)) << wrong;
    // The two spaces between the numbers are no mistake: they have to be accepted and kept.
    EXPECT_TRUE(type("test:mob 0 5  3 0"));
    EXPECT_EQ(run(), 0) << "too bright";
    EXPECT_TRUE(type("test:mob 0 15 3 4"));
    EXPECT_EQ(run(), 0) << "nobody is near";
    // The last number is the optional offset in height. The 3 is the most that may be near, and it
    // is reached exactly.
    EXPECT_TRUE(type("test:mob 0 15 3 0 1"));
    EXPECT_EQ(run(), 3);
    EXPECT_EQ(engine.map.meta(spawner).text("infotext"), "Spawner Active (test:mob)");
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    // The amount differs from that of the stored command, so a refusal can be told from a command
    // that was there already.
    EXPECT_FALSE(type("test:mob 0 15 5 0"));
}

}  // namespace
}  // namespace hearthvale
