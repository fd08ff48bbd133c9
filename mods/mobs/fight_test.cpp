/*
 * Lets creatures fight in a test world and checks whom they pick, how their blows, shots and
 * blasts land, how they get at a target behind walls, and what a blow does to them in turn. Each
 * test starts from a plain set of traits, changes the few that matter, adds the creature and lets
 * the world run with `wait`, since fights advance only in steps. It then reads health, position,
 * `state` or `attack`. The tests that loop over rows remove the creature at the end of each pass,
 * so that it can't disturb the next one.
 */
#include "engine/world/node_meta.h"
#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

// With an `attack_chance` of 0 nothing holds the creature back from attacking, while 100 in the
// table of targets below keeps it from ever doing so. The tests count on `damage` and `reach`
// being 2.
MobTraits monster() {
    MobTraits traits = MobsTest::quiet(MobKind::monster);
    traits.passive = false;
    traits.view_range = 10;
    traits.attack_type = AttackType::dogfight;
    traits.attack_chance = 0;
    traits.damage = 2;
    traits.reach = 2;
    return traits;
}
// Passed to `punch` explicitly, so the damage comes from here even when the puncher holds a sword.
// A blow after the full second costs 4 points, one after half a second 2.
const ToolCapabilities FIST{.full_punch_interval = 1, .damage_groups = {{"fleshy", 4}}};

TEST_F(MobsTest, PicksTheTargetsOfItsType) {
    struct Row {
        const char* what;
        void (*set)(MobDef&);
        const char* target;  // type, or "" for none
    };
    const Row rows[] = {
        {"a monster", [](MobDef&) {}, "player"},
        {"a peaceful one", [](MobDef& d) { d.traits.passive = true; }, ""},
        {"an animal", [](MobDef& d) { d.traits.kind = MobKind::animal; }, "test:npc"},
        {"one that spares players", [](MobDef& d) { d.traits.attack_players = false; }, "test:npc"},
        {"one that spares players and people",
         [](MobDef& d) { d.traits.attack_players = d.traits.attack_npcs = false, d.traits.attack_animals = true; },
         "test:animal"},
        {"a specialist", [](MobDef& d) { d.specific_attack = {"test:npc"}; }, "test:npc"},
        {"one that sleeps by day", [](MobDef& d) { d.traits.docile_by_day = true; }, ""},
        {"one that never dares", [](MobDef& d) { d.traits.attack_chance = 100; }, ""},
    };
    engine.clock.set_time_of_day(0.5);
    // The two stand 4 and 5 nodes from the creature under test, well within its `view_range` of
    // 10, so a row in which they aren't chosen is decided by the rules and not by distance.
    add("test:npc", {.traits = quiet(MobKind::npc)}, {7, FEET, 0});
    add("test:animal", {.traits = quiet()}, {8, FEET, 0});
    for (const Row& row : rows) {
        MobDef def{.traits = monster()};
        // It can't walk, so the distances to the candidates stay the same during the wait.
        def.traits.walk_velocity = def.traits.run_velocity = 0;
        row.set(def);
        Creature& mob = add("test:mob", def, {3, FEET, 0});
        wait(1.2);
        // Without a target `find` gives null, which becomes "" below and so matches the rows that
        // expect nobody.
        const Object* target = engine.objects.find(mob.attack);
        EXPECT_EQ(target != nullptr ? target->type() : "", row.target) << row.what;
        mob.remove();
    }
}

TEST_F(MobsTest, TheDeadShieldNobody) {
    Player* const bob = join("bob");
    bob->set_position({1, FLOOR, 0});
    // Dead alice is between bob and the monster at x = 6, and nearer to it. Both the monster and
    // the arrow have to get past her to reach bob.
    alice->set_position({4, FLOOR, 0});
    alice->set_hp(0);
    // Both hold what `hungry` follows, so only being alive tells them apart.
    for (Player* player : {alice, bob}) player->set_wielded("default:wood");

    Creature& mob = add("test:mob", {.traits = monster()}, {6, FEET, 0});
    std::string hit;
    // Names are appended, so a hit on alice, or a second one on bob, would make the text differ
    // from "bob".
    mobs.register_arrow("test:arrow", {.hit_player = [&](MobArrow&, const Player& player) { hit += player.name(); }});
    MobArrow& arrow = dynamic_cast<MobArrow&>(*engine.objects.add("test:arrow", mob.position()));
    arrow.launch(mob, {-10, 0, 0});
    wait(5);
    EXPECT_LT(bob->hp(), 20);
    EXPECT_EQ(hit, "bob");
    mob.remove();

    MobDef def{.traits = quiet()};
    def.traits.view_range = 10;
    def.follow = {"group:wood"};
    Creature& hungry = add("test:hungry", def, {6, FEET, 0});
    def.runaway_from = {"player"};
    // Alice is nearer, at x = 4, and fleeing from her would lead towards smaller x. Fleeing from
    // bob at x = 1 leads towards larger x, which is how the check below tells whom it fears. This
    // type also still has `follow` from the same definition, so fear has to win over appetite.
    Creature& timid = add("test:timid", def, {3, FEET, 2});
    wait(2.5);
    EXPECT_EQ(hungry.following, bob->id());
    EXPECT_GT(timid.position().x, 3) << "it flees from bob";
}

TEST_F(MobsTest, StrikesWhoIsInReachOnceASecond) {
    Creature& mob = add("test:mob", {.traits = monster()}, {6, FEET, 0});
    wait(8);
    EXPECT_LT(distance(mob.position(), alice->position()), 2.2);
    EXPECT_LT(alice->hp(), 20);
    const int hp = alice->hp();
    wait(2.2);
    // Two blows of 2 points fit into 2.2 seconds.
    EXPECT_EQ(alice->hp(), hp - 4);
    const Box wall{{1, 9, -1}, {1, 11, 1}};
    fill(wall, "default:stone");
    alice->set_hp(20);
    // This changes the creature's own copy of the traits. At 2 nodes from alice she is now well
    // within reach, so only the wall can stop the blows.
    mob.reach = 3;
    mob.set_position({2, FEET, 0});
    alice->set_position({0, FLOOR, 0});
    wait(2.2);
    EXPECT_EQ(alice->hp(), 20) << "not through a wall";
    fill(wall, "air");
    wait(2.2);
    EXPECT_EQ(alice->hp(), 16);
    // Far beyond the `view_range` of 10, so the creature gives up the fight.
    alice->set_position({40, FLOOR, 0});
    wait(0.2);
    EXPECT_EQ(mob.state, "stand");
}

TEST_F(MobsTest, WhoRidesStaysTheTarget) {
    Creature& horse = add("test:horse", {.traits = quiet()}, {0, FEET, 0});
    alice->attach(horse);
    Creature& mob = add("test:mob", {.traits = monster()}, {1.5, FEET, 0});
    mob.do_attack(*alice);
    wait(2);
    EXPECT_LT(horse.health, 20);
    // The blows land on the horse, but `attack` must go on naming its rider.
    EXPECT_EQ(mob.attack, alice->id());
}

TEST_F(MobsTest, EvenWeakBlowsAreFelt) {
    // Fractions are dropped, as 1.9 costs 1 point, but a blow of more than 0 costs at least 1, as
    // 0.5 shows.
    for (const auto& [damage, points] : {std::pair{0.5, 1}, {1.9, 1}, {0.0, 0}}) {
        MobDef def{.traits = monster()};
        def.traits.damage = damage;
        Creature& mob = add("test:mob", def, {1.5, FEET, 0});
        alice->set_hp(20);
        mob.do_attack(*alice);
        // Stops at the first loss, so that a second blow can't spoil the count. The row without
        // damage waits the full 3 seconds.
        for (int i = 0; i < 30 && alice->hp() == 20; ++i) wait(0.1);
        EXPECT_EQ(alice->hp(), 20 - points) << damage;
        mob.remove();
    }
}

TEST_F(MobsTest, ShootsFromAfar) {
    int hits = 0;
    mobs.register_arrow("test:arrow", {.velocity = 6, .hit_player = [&](MobArrow&, Player&) { ++hits; }});
    MobDef def{.traits = monster()};
    def.traits.attack_type = AttackType::shoot;
    def.traits.arrow = "test:arrow";
    def.traits.shoot_interval = 1;
    Creature& archer = add("test:archer", def, {6, FEET, 0});
    wait(10);
    EXPECT_GE(hits, 3);
    EXPECT_NEAR(archer.position().x, 6, 0.1) << "it keeps its distance";

    archer.attack_type = AttackType::dogshoot;
    alice->set_position({7, FLOOR, 0});
    // The arrow's hook only counts, so her health is still full and any loss after this comes from
    // striking.
    EXPECT_EQ(alice->hp(), 20);
    wait(3);
    EXPECT_LT(alice->hp(), 20) << "it strikes who comes near";
}

TEST_F(MobsTest, BlowsItselfUpUnlessItsTargetGetsAway) {
    MobDef def{.traits = monster()};
    def.traits.attack_type = AttackType::explode;
    def.traits.explosion_radius = 2;
    def.sounds.fuse = "hiss";
    add("test:bomb", def, {1.5, FEET, 0});
    wait(1.6);
    EXPECT_TRUE(heard("hiss"));
    // Too far for the blast to go on, but still within the `view_range` of 10, so the creature can
    // come after her again.
    alice->set_position({8, FLOOR, 0});
    wait(0.3);
    alice->set_position({0, FLOOR, 0});
    EXPECT_EQ(count("test:bomb"), 1) << "its fuse went out";
    wait(8);
    EXPECT_EQ(count("test:bomb"), 0);
    EXPECT_LT(alice->hp(), 20);
}

TEST_F(MobsTest, FindsItsWayOrDigsOne) {
    // A shell one node thick around a room of 3 x 3 x 3, with alice inside. It is built anew for
    // each case, since a digging creature leaves holes and a hurt alice would pass the check at
    // once.
    const auto house = [&] {
        fill({{-2, 9, -2}, {2, 12, 2}}, "default:dirt");
        fill({{-1, 9, -1}, {1, 11, 1}}, "air");
        alice->set_position({0, FLOOR, 0});
        alice->set_hp(20);
    };
    struct Row {
        // 1 only looks for a way, 2 also digs one.
        int pathfinding;
        const char* wall;
        bool gets_in;
    };
    for (const Row& row : {Row{1, "default:dirt", false}, {2, "default:dirt", true}}) {
        house();
        MobDef def{.traits = monster()};
        def.traits.view_range = 16;
        def.traits.pathfinding = row.pathfinding;
        Creature& mob = add("test:mob", def, {7, FEET, 0});
        // Set on her directly, because she can't be seen through the walls.
        mob.do_attack(*alice);
        wait(25);
        EXPECT_EQ(alice->hp() < 20, row.gets_in) << row.pathfinding;
        mob.remove();
    }
    // When the house has a door on the far side, the creature goes around it.
    house();
    // A doorway two nodes high in the wall at x = -2, while the creature starts at x = 7.
    fill({{-2, 9, 0}, {-2, 10, 0}}, "air");
    MobDef def{.traits = monster()};
    def.traits.view_range = 16;
    def.traits.pathfinding = 1;
    add("test:mob", def, {7, FEET, 0}).do_attack(*alice);
    wait(25);
    EXPECT_LT(alice->hp(), 20);
}

TEST_F(MobsTest, DigsNothingThatMayNotBeDug) {
    fill({{-2, 9, -2}, {2, 12, 2}}, "default:chest");
    fill({{-1, 9, -1}, {1, 11, 1}}, "air");
    // What they hold is what keeps the chests from being dug.
    for (const Pos chest : engine.map.find_in({{-2, 9, -2}, {2, 12, 2}}, {"default:chest"}))
        engine.map.meta(chest).inventory().set("main", 1, "default:stick");
    MobDef def{.traits = monster()};
    def.traits.view_range = 16;
    def.traits.pathfinding = 2;
    add("test:mob", def, {7, FEET, 0}).do_attack(*alice);
    wait(20);
    // The block of 5 x 4 x 5 nodes less the room of 27 leaves 73 chests, and none may be gone.
    EXPECT_EQ(engine.map.count_in({{-2, 9, -2}, {2, 12, 2}})[id("default:chest")], 100 - 27);
}

// ---- Being hit

TEST_F(MobsTest, TakesTheDamageOfToolArmourAndImmunity) {
    struct Row {
        const char* what;
        double seconds;
        void (*set)(MobDef&);
        const char* weapon;
        // Negative when the blow heals.
        double lost;
    };
    const auto plain = [](MobDef&) {};
    const Row rows[] = {
        {"a full blow", 1, plain, "default:sword_steel", 4},
        {"half a blow", 0.5, plain, "default:sword_steel", 2},
        {"at once", 0, plain, "default:sword_steel", 0},
        {"armour", 1, [](MobDef& d) { d.armor = 50; }, "default:sword_steel", 2},
        {"immune to all", 1,
         [](MobDef& d) {
             d.immune_to = {{"all", 0}};
         },
         "default:sword_steel", 0},
        {"but one", 1,
         [](MobDef& d) {
             d.immune_to = {{"default:sword_steel", 7}, {"all", 0}};
         },
         "default:sword_steel", 7},
        {"but one, named last", 1,
         [](MobDef& d) {
             // An entry for the weapon beats "all" wherever it stands in the list, and its 7
             // replaces the 4 points of the blow.
             d.immune_to = {{"all", 0}, {"default:sword_steel", 7}};
         },
         "default:sword_steel", 7},
        {"healed", 1,
         [](MobDef& d) {
             d.immune_to = {{"default:sword_steel", -3}};
         },
         "default:sword_steel", -3},
        {"refused", 1, [](MobDef& d) { d.do_punch = [](Creature&, const Punch&) { return false; }; },
         "default:sword_steel", 0},
    };
    for (const Row& row : rows) {
        MobDef def{.traits = quiet()};
        row.set(def);
        Creature& mob = add("test:mob", def, {2, FEET, 0});
        mob.health = 10;
        // Required after each change of `health`; it also makes 10 the value with which the next
        // change is compared.
        mob.check_for_death();
        // Only the name of this weapon counts here, for `immune_to`.
        alice->set_wielded(row.weapon);
        mob.punch({.puncher = *alice, .seconds = row.seconds, .tool = &FIST, .direction = Vec{1, 0, 0}});
        EXPECT_EQ(10 - mob.health, row.lost) << row.what;
        mob.remove();
    }
}

TEST_F(MobsTest, ABlowWearsTheToolAndPushes) {
    Creature& mob = add("test:mob", {.traits = quiet()}, {2, FEET, 0});
    wait(0.5);
    alice->set_wielded("default:sword_steel");
    // Names no punch interval, so the default applies. The test relies on that being longer than 1
    // second but not longer than 2: the first blow pushes, the second comes too early.
    const ToolCapabilities slow{.damage_groups = {{"fleshy", 2}}};
    mob.punch({.puncher = *alice, .seconds = 2, .tool = &slow, .direction = Vec{1, 0, 0}});
    EXPECT_EQ(alice->wielded().wear, 167);
    EXPECT_EQ(mob.velocity, (Vec{2, 2, 0}));
    mob.velocity = {};
    mob.punch({.puncher = *alice, .seconds = 1, .tool = &slow, .direction = Vec{1, 0, 0}});
    EXPECT_EQ(mob.velocity, Vec{}) << "too early";
}

TEST_F(MobsTest, FleesOrFightsBackWithItsFriends) {
    MobDef def{.traits = quiet()};
    def.traits.runaway = true;
    Creature& coward = add("test:coward", def, {2, FEET, 0});
    coward.punch({.puncher = *alice, .seconds = 1, .tool = &FIST, .direction = Vec{1, 0, 0}});
    EXPECT_EQ(coward.state, "runaway");
    wait(4);
    EXPECT_GT(distance(coward.position(), alice->position()), 4);

    def.traits = quiet();
    def.traits.passive = false;
    def.traits.group_attack = true;
    // Lets a wolf without health stay in the state "die", so that `dying` is still among the
    // others when they are called.
    def.animation["die"] = {0, 100};
    Creature& wolf = add("test:wolf", def, {2, FEET, 0});
    Creature& friend_ = add("test:wolf", {3, FEET, 2});
    Creature& hers = add("test:wolf", {3, FEET, -2});
    hers.owner = "alice";
    Creature& dying = add("test:wolf", {3, FEET, 0});
    dying.health = 0;
    dying.check_for_death();
    Creature& dog = add("test:dog", {.traits = def.traits}, {4, FEET, 0});
    dog.owner = "alice";
    dog.owner_loyal = true;
    // One blow sets off the whole group: the wolf and its friend turn on alice, her own wolf stays
    // out of it, and her loyal dog goes for the wolf that she struck.
    wolf.punch({.puncher = *alice, .seconds = 1, .tool = &FIST});
    EXPECT_EQ(wolf.attack, alice->id());
    EXPECT_EQ(friend_.attack, alice->id());
    EXPECT_FALSE(hers.attack) << "it doesn't bite its owner";
    EXPECT_EQ(dog.attack, wolf.id());
    EXPECT_EQ(dying.state, "die");
    hers.punch({.puncher = *alice, .seconds = 1, .tool = &FIST});
    EXPECT_FALSE(hers.attack) << "not even when she strikes it";

    mobs.register_arrow("test:arrow", {});
    // Nobody has launched this arrow, so there is no shooter on whom the wolf could take revenge.
    hers.punch({.puncher = *engine.objects.add("test:arrow", hers.position()), .seconds = 1, .tool = &FIST});
    EXPECT_FALSE(hers.attack) << "it would strike itself, where the arrow sticks";
}

}  // namespace
}  // namespace hearthvale
