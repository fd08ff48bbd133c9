/*
 * Takes creatures through their whole life in a small test world and checks what remains: waking
 * and storing, counting, growing up, being hurt and dying. A test usually registers a type through
 * `add` or `register_mob` and changes the creature's fields. Then it either feeds stored text back
 * through `engine.objects.add` or lets time pass with `wait` and `engine.step`. Settings go in
 * through the constructors of the derived fixtures, so a test that needs other settings needs a
 * fixture of its own.
 */
#include "engine/base/errors.h"
#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

// The 3 differs from the values that the tests write or store, so a record that was made anew
// can't be mistaken for one that was read.
struct Pouch {
    int coins = 3;
    static void fields(auto& r, auto&& field) { field("coins", r.coins); }
};
template <int N>  // each number makes a type of its own
struct Named {
    // Numbers 0 to 2 are names that creatures use themselves, 3 is the field of `Pouch`, and 4 is
    // free. A number above 4 doesn't compile, since the array is read in a constant expression.
    static constexpr const char* name = std::array{"health", "walk_velocity", "state", "coins", "purse"}[N];
    int value = 0;
    static void fields(auto& r, auto&& field) { field(name, r.value); }
};

TEST_F(MobsTest, OwnTraitsStandOverThoseOfTheType) {
    mobs.keep<Pouch>();
    Creature& mob = add("test:mob", {.traits = quiet()}, HERE);
    // These changes come after the creature was made, so they make it differ from its type and end
    // up in its text. `view_range` is left alone and must not.
    mob.walk_velocity = 3;
    mob.kind = MobKind::monster;
    mob.drops = {{.name = "default:stick", .min = 1}};
    mob.change_data<Pouch>().coins = 7;
    const std::string text = mob.clean_staticdata();
    EXPECT_EQ(text.find("view_range"), std::string::npos) << "the type's own isn't stored: " << text;

    // The type changes, but the creature keeps its own traits, and also fields that no package knows.
    MobTraits traits = quiet();
    // The creature stored a `walk_velocity` of 3 but no `view_range`. So it has to come back with
    // its own 3 instead of this 1, and with the 9 of the changed type.
    traits.walk_velocity = 1;
    traits.view_range = 9;
    mobs.register_mob("test:mob", {.traits = traits});
    // Cuts off the closing brace and adds one more field. The leading comma needs a field before
    // it, which the changes above provide.
    const std::string more = text.substr(0, text.size() - 1) + ", hat = \"red\"}";
    Creature* again = Mobs::creature(engine.objects.add("test:mob", HERE, more));
    EXPECT_EQ(again->walk_velocity, 3);
    EXPECT_EQ(again->view_range, 9);
    EXPECT_EQ(again->kind, MobKind::monster);
    EXPECT_EQ(again->drops.at(0).name, "default:stick");
    EXPECT_NE(again->clean_staticdata().find("hat = \"red\""), std::string::npos);
    ASSERT_NE(again->data<Pouch>(), nullptr);
    EXPECT_EQ(again->data<Pouch>()->coins, 7);
}

TEST_F(MobsTest, PackagesKeepRecordsWithCreatures) {
    mobs.keep<Pouch>();
    // The first three clash with the creature's own fields. "coins" is refused only because
    // `Pouch` was registered before.
    EXPECT_THROW(mobs.keep<Named<0>>(), LoadError);
    EXPECT_THROW(mobs.keep<Named<1>>(), LoadError);
    EXPECT_THROW(mobs.keep<Named<2>>(), LoadError);
    EXPECT_THROW(mobs.keep<Named<3>>(), LoadError) << "another package has it";
    mobs.keep<Named<4>>();

    Creature& mob = add("test:mob", {.traits = quiet()}, HERE);
    const std::string before = mob.clean_staticdata();
    // `data` answers null for a record that the creature doesn't have yet, while `change_data`
    // makes it.
    EXPECT_EQ(mob.data<Pouch>(), nullptr);
    EXPECT_EQ(mob.clean_staticdata(), before) << "looking makes nothing";
    mob.change_data<Pouch>().coins = 5;
    // The second call must reach the same record: 5 becomes 6. A new record would start at 3 and
    // give 4.
    ++mob.change_data<Pouch>().coins;
    EXPECT_EQ(mob.data<Pouch>()->coins, 6);
    EXPECT_EQ(mob.data<Named<4>>(), nullptr);
    EXPECT_EQ(mob.own().at("coins"), "6");
    // `keep` refused this record above, so asking for it is an error in the program, not a missing
    // value.
    EXPECT_THROW(mob.change_data<Named<0>>(), std::logic_error);
}

TEST_F(MobsTest, TypesMayHaveOtherNamesInWhatIsStored) {
    mobs.keep<Pouch>();
    mobs.keep<Named<4>>();
    // The type stores `coins` as "purse", which is also the name of the field in `Named<4>`. The
    // type's choice wins, so the 7 belongs to `Pouch`.
    mobs.register_mob("test:mob", {.traits = quiet(), .stored_as = {{"coins", "purse"}}});
    Creature* mob = Mobs::creature(engine.objects.add("test:mob", HERE, "return {purse = 7}"));
    // The first round reads the text written by hand, the second one the text that the creature
    // wrote itself. So the other name is checked in both directions.
    for (int often = 0; often < 2; ++often) {
        EXPECT_EQ(mob->data<Pouch>()->coins, 7);
        EXPECT_EQ(mob->data<Named<4>>(), nullptr) << "that name is taken";
        EXPECT_EQ(mob->own().at("purse"), "7");
        EXPECT_FALSE(mob->own().contains("coins"));
        mob = Mobs::creature(engine.objects.add("test:mob", HERE, mob->clean_staticdata()));
    }
}

TEST_F(MobsTest, EverybodyHasSomeHealth) {
    mobs.register_mob("test:mob", {.traits = quiet()});
    // A maximum of 0 would make `Creature::update_tag` divide by zero, so 0 and -5 both have to
    // become 1.
    for (const char* stored : {"return {hp_min = 0, hp_max = 0}", "return {hp_max = -5, health = 3}"})
        EXPECT_EQ(Mobs::creature(engine.objects.add("test:mob", HERE, stored))->hp_max, 1) << stored;
}

TEST_F(MobsTest, SavesTakeTheTextThatACreatureKeepsUntilItChanges) {
    mobs.keep<Pouch>();
    Creature& mob = add("test:mob", {.traits = quiet()}, HERE);
    // The changes add up on one creature. The last one raises the coins from 7 to 8 inside a
    // record that already exists, which has to be noticed just like a change of a plain field.
    const std::function<void()> changes[] = {
        [&] { mob.health -= 1; },
        [&] { mob.walk_velocity = 3; },
        [&] { mob.drops = {{.name = "default:stick"}}; },
        [&] { mob.change_data<Pouch>().coins = 7; },
        [&] { ++mob.change_data<Pouch>().coins; },
    };
    for (const auto& change : changes) {
        const SharedText before = mob.saved_data();
        // Compares addresses, not contents: without a change in between, both calls must hand out
        // the very same text.
        EXPECT_EQ(&mob.saved_data().to_text(), &before.to_text());
        change();
        // Equality with `clean_staticdata` rules out that an outdated text is handed out after the
        // change.
        EXPECT_EQ(mob.saved_data().to_text(), mob.clean_staticdata());
        EXPECT_FALSE(mob.saved_data() == before);
    }
}

TEST_F(MobsTest, WildOnesAreStoredOnceMonstersNever) {
    struct Row {
        const char* name;
        MobTraits traits;
        bool tamed;
        bool first, second;  // whether the creature is there after it was put away once, and twice
        const char* nametag = "";
    };
    // A lifetime of 20000 or more exempts even a wild creature from being removed.
    MobTraits old = quiet();
    old.lifetimer = 20000;
    const Row rows[] = {
        {"test:wild", quiet(), false, true, false},
        {"test:tame", quiet(), true, true, true},
        {"test:named", quiet(), false, true, true, "Berta"},
        {"test:npc", quiet(MobKind::npc), false, true, true},
        {"test:monster", quiet(MobKind::monster), false, false, false},
        {"test:pet_monster", quiet(MobKind::monster), true, true, true},
        {"test:old", old, false, true, true},
    };
    double x = 0;
    for (const Row& row : rows) {
        // `x` grows before it is used, so the creatures stand side by side at x 1 to 7.
        Creature& mob = add(row.name, {.traits = row.traits}, {++x, HERE.y, 5});
        mob.tamed = row.tamed;
        mob.nametag = row.nametag;
        // `update_tag` also decides whether the object is stored, from `tamed` and the kind.
        // Without this call, the tamed monster could still carry the answer from before it was
        // tamed.
        mob.update_tag();
    }
    // Puts the land away with its creatures and loads it again around the players. The step of 0
    // seconds lets the engine work without any time passing.
    const auto come_back = [&] {
        engine.unload(node_at(HERE));
        engine.follow_players();
        engine.step(0);
    };
    come_back();
    // The count is compared with a bool, so true means exactly one creature, and a duplicate fails
    // as well.
    for (const Row& row : rows) EXPECT_EQ(count(row.name), row.first) << row.name;
    come_back();
    for (const Row& row : rows) EXPECT_EQ(count(row.name), row.second) << row.name;
}

TEST_F(MobsTest, OnlyWildOnesGetLostBehindTheBorderOfTheActiveArea) {
    struct Row {
        const char* what;
        MobDef def;
        void (*change)(Creature&);
        bool stays;
    };
    const auto nothing = [](Creature&) {};
    const MobDef animal{.traits = quiet()}, person{.traits = quiet(MobKind::npc)};
    // An `npc` normally stays. `gets_lost` makes the dog behave like a wild animal until it is
    // tamed.
    const MobDef dog{.traits = quiet(MobKind::npc), .gets_lost = true};
    const Row rows[] = {
        {"an animal", animal, nothing, false},
        {"a tame one", animal, [](Creature& mob) { mob.tamed = true; }, true},
        {"one with a name", animal, [](Creature& mob) { mob.nametag = "Berta"; }, true},
        {"a person", person, nothing, true},
        {"a dog", dog, nothing, false},
        {"a tame dog", dog, [](Creature& mob) { mob.tamed = true; }, true},
    };
    Vec far{1000, FEET, 5};
    for (const Row& row : rows) {
        // Each row gets a block of its own, at z 105, 205 and so on. Otherwise creatures stored by
        // earlier rows would be counted again.
        far.z += 100;
        Creature& mob = add("test:mob", row.def, HERE);
        // The change has to come before the move, because the next step decides whether the
        // creature is stored or lost.
        row.change(mob);
        mob.set_position(far);
        engine.step(0.1);
        EXPECT_EQ(engine.objects.stored_in(BlockPos::of(node_at(far))).size(), row.stays) << row.what;
    }
}

TEST_F(MobsTest, YoungOnesGrowUpInTime) {
    Creature& calf = add("test:mob", {.traits = quiet()}, HERE);
    calf.child = true;
    // 30 seconds are missing. The checks after 29 and 32 seconds leave some room on both sides, so
    // the exact step doesn't matter.
    calf.hornytimer = Mobs::CHILD_GROW_TIME - 30;
    wait(29);
    EXPECT_TRUE(calf.child);
    wait(3);
    EXPECT_FALSE(calf.child);
}

struct LimitedTest : MobsTest {
    LimitedTest() : MobsTest(Choices{{"mob_active_limit", "2"}}) {}
};
TEST_F(LimitedTest, ActiveOnesAreCountedAsLongAsTheyAreThere) {
    Creature& a = add("test:mob", {.traits = quiet()}, HERE);
    // Uses the type that the line above registered.
    Creature& b = add("test:mob", HERE);
    EXPECT_EQ(engine.objects.add("test:mob", HERE), nullptr) << "the limit is reached";
    EXPECT_NE(engine.objects.add("test:mob", HERE, "return {tamed = true}"), nullptr) << "tame ones always wake";
    add("test:npc", {.traits = quiet(MobKind::npc)}, HERE);  // people come in spite of the limit, too
    // These are `a`, `b`, the tame one and the `npc`. The one that was refused must not be
    // counted.
    EXPECT_EQ(mobs.active_mobs, 4);
    // Removal and death each have to lower the count at once, without a step: 4 becomes 2.
    // Unloading the land then takes the other two.
    a.remove();
    b.health = 0;
    EXPECT_TRUE(b.check_for_death());
    EXPECT_EQ(mobs.active_mobs, 2);
    engine.unload(node_at(HERE));
    EXPECT_EQ(mobs.active_mobs, 0);
}

struct PeacefulTest : MobsTest {
    // "far" is deliberately no number, to show that the default stays and a message is logged.
    PeacefulTest()
        : MobsTest(Choices{{"only_peaceful_mobs", "true"}, {"mob_difficulty", "2"}, {"mob_nospawn_range", "far"}}) {}
};
TEST_F(PeacefulTest, SettingsKeepMonstersAwayAndMakeTheRestStronger) {
    EXPECT_EQ(told(), "** Peaceful Mode Active - No Monsters Will Spawn");
    mobs.register_mob("test:monster", {.traits = quiet(MobKind::monster)});
    EXPECT_EQ(engine.objects.add("test:monster", HERE), nullptr);
    MobTraits traits = quiet();
    traits.damage = 3;
    const Creature& mob = add("test:mob", {.traits = traits}, HERE);
    // The difficulty of 2 doubles both values: 20 hit points become 40, and a damage of 3 becomes
    // 6.
    EXPECT_EQ(mob.health, 40);
    EXPECT_EQ(mob.damage, 6);
    EXPECT_NEAR(mob.properties().collisionbox.max.y, 0.74, 1e-9) << "it fits under a ceiling";
    EXPECT_EQ(mobs.settings.mob_nospawn_range, 12) << "what is no number changes nothing";
    const auto& log = engine.log.lines();
    EXPECT_TRUE(std::any_of(log.begin(), log.end(), [](const Log::Line& line) {
        return line.text ==
               "Invalid value for setting mob_nospawn_range: \"far\". Using default \"12\". It takes a number.";
    }));
}

struct LastingTest : MobsTest {
    LastingTest() : MobsTest(Choices{{"remove_far_mobs", "false"}}) {}
};
TEST_F(LastingTest, WildOnesLiveForATimeUnlessSomebodyIsNear) {
    MobTraits traits = quiet();
    traits.lifetimer = 3;
    add("test:mob", {.traits = traits}, HERE);
    // The 7 seconds exceed the lifetime of 3, so only the player's nearness can explain that the
    // creature is still there.
    wait(7);
    EXPECT_EQ(count("test:mob"), 1);
    alice->set_position({40, FLOOR, 0});
    // Much longer than the lifetime, as a player nearby may have put off the end.
    wait(50);
    EXPECT_EQ(count("test:mob"), 0);
}

TEST_F(LastingTest, WildOnesGetLostTooWhenTheyWalkAway) {
    Creature& mob = add("test:mob", {.traits = quiet()}, HERE);
    EXPECT_TRUE(mob.gets_lost());
    mob.tamed = true;
    EXPECT_FALSE(mob.gets_lost());
}

TEST_F(MobsTest, HooksTakePartInItsLife) {
    std::string story;
    int steps = 0;
    bool calm = false;
    MobDef def{.traits = quiet()};
    def.traits.walk_chance = 100;
    // The hook captures `calm` by reference, so the test can switch the creature's own behaviour
    // on and off while it lives.
    def.do_custom = [&](Creature&, double, const Contacts&) {
        ++steps;
        return !calm;
    };
    def.on_spawn = [&](Creature&) {
        story += "spawn ";
        // "spawn " has 6 characters, so the first call returns false and the hook doesn't count as
        // done for this creature.
        return story.size() > 8;
    };
    def.after_activate = [&](Creature& mob, const std::string& data, double) {
        // `tamed` is already read from the stored text when this hook runs. A creature without any
        // text is new.
        story += mob.tamed ? "tame" : data.empty() ? "new " : "back ";
    };
    Creature& mob = add("test:mob", def, HERE);
    calm = true;
    wait(3);
    // `wait` advances in steps of 0.1 seconds, so 3 seconds call the hook 30 times, even while it
    // returns false.
    EXPECT_EQ(steps, 30);
    // With a `walk_chance` of 100 it would have started to walk by now if it could decide
    // anything.
    EXPECT_EQ(mob.state, "stand") << "its own behaviour was left out";
    calm = false;
    wait(3);
    EXPECT_EQ(mob.state, "walk");
    // `on_spawn_run` says that the hook has succeeded before, so no second "spawn " may appear in
    // the story.
    engine.objects.add("test:mob", HERE, "return {on_spawn_run = true, tamed = true}");
    EXPECT_EQ(story, "spawn new tame");
}

// ---- Damage by the surroundings

TEST_F(MobsTest, SuffersFromWhatItStandsIn) {
    struct Row {
        const char* what;
        const char* node;
        double time_of_day;
        void (*set)(MobTraits&);
        double lost;  // in two seconds
    };
    // The losses are two helpings of the damage per second: water takes 2 * 3 = 6, lava with its
    // default of 4 takes 8, and a damage of -2 gives back 4.
    const Row rows[] = {
        {"water", "default:water_source", 0.5, [](MobTraits& t) { t.water_damage = 3; }, 6},
        {"lava", "default:lava_source", 0.5, [](MobTraits&) {}, 8},
        {"healing lava", "default:lava_source", 0.5, [](MobTraits& t) { t.lava_damage = -2; }, -4},
        {"harmless lava", "default:lava_source", 0.5, [](MobTraits& t) { t.lava_damage = 0; }, 0},
        {"air", "air", 0.5, [](MobTraits& t) { t.air_damage = 1; }, 2},
        {"stone", "default:stone", 0.5, [](MobTraits&) {}, 4},
        {"stone that it bears", "default:stone", 0.5, [](MobTraits& t) { t.suffocation = 0; }, 0},
        {"daylight", "air", 0.5, [](MobTraits& t) { t.light_damage = 2; }, 4},
        {"daylight at night", "air", 0, [](MobTraits& t) { t.light_damage = 2; }, 0},
        {"only daylight", "air", 0.5, [](MobTraits& t) { t.light_damage = 2, t.light_damage_max = 16; }, 4},
        {"only daylight, at night", "air", 0, [](MobTraits& t) { t.light_damage = 2, t.light_damage_max = 16; }, 0},
    };
    // A stone shaft around the place of the creature holds liquids in. The opening at the top lets
    // daylight reach it.
    fill({{4, 9, 4}, {6, 11, 6}}, "default:stone");
    set({5, 11, 5}, "air");
    for (const Row& row : rows) {
        engine.clock.set_time_of_day(row.time_of_day);
        MobDef def{.traits = quiet()};
        // Starting at 20 of 40 hit points leaves room for healing as well as for the losses.
        def.traits.hp_max = 40;
        def.traits.jump_height = 0;
        def.traits.floats = false;
        row.set(def.traits);
        fill({{5, 9, 5}, {5, 10, 5}}, row.node);
        Creature& mob = add("test:mob", def, HERE);
        const double before = mob.health = 20;
        // 22 steps are 2.2 seconds: enough for two rounds of damage despite rounding, but not for
        // a third.
        for (int i = 0; i < 22; ++i) {
            // Putting it back before each step keeps it in the tested node, whatever it or the
            // liquid does.
            mob.set_position(HERE);
            mob.velocity = {};
            engine.step(0.1);
        }
        EXPECT_EQ(before - mob.health, row.lost) << row.what;
        mob.remove();
        fill({{5, 9, 5}, {5, 10, 5}}, "air");
    }
}

TEST_F(MobsTest, FallsHurtFromSixNodesOn) {
    const struct {
        double height;
        bool into_water;
        double lost;
    } rows[] = {{5, false, 0}, {6.5, false, 1}, {11, false, 6}, {11, true, 0}};
    for (const auto& row : rows) {
        if (row.into_water) fill({{4, 9, 4}, {6, 10, 6}}, "default:water_source");
        Creature& mob = add("test:mob", {.traits = quiet()}, HERE + Vec{0, row.height, 0});
        wait(6);
        mob.set_position({-20, FEET, 5});  // out of the water
        wait(1);
        EXPECT_EQ(20 - mob.health, row.lost) << row.height;
        mob.remove();
    }
}

TEST_F(MobsTest, DiesWithDropsAndAnimation) {
    MobDef def{.traits = quiet()};
    // Two sticks are certain. The diamond has `min` 0, so it needs a player as the killer, and a
    // fall is none. The third drop has to vanish without disturbing the others.
    def.traits.drops = {{.name = "default:stick", .min = 2, .max = 2},
                        {.name = "default:diamond", .min = 0, .max = 5},
                        {.name = "test:nothing", .min = 1}};
    // 30 frames at 10 per second last 3 seconds, so the body is still there after 2.5 seconds and
    // gone after 3.5.
    def.animation["die"] = {.first = 0, .last = 30, .speed = 10};
    Creature& mob = add("test:mob", def, HERE);
    mob.health = 0;
    EXPECT_TRUE(mob.check_for_death({.type = "fall"}));
    EXPECT_EQ(items(), (std::map<std::string, int>{{"default:stick", 2}})) << "rare drops are for players";
    wait(2.5);
    EXPECT_EQ(count("test:mob"), 1);
    EXPECT_FALSE(mob.properties().pointable);
    wait(1);
    EXPECT_EQ(count("test:mob"), 0);

    // A burning arrow cooks the drops, the looting level of its archer's weapon adds to them, and `on_die` replaces the
    // animation.
    engine.recipes.add({.type = "cooking", .output = "default:glass", .recipe = {{"default:sand"}}});
    bool seen = false;
    def.traits.drops = {{.name = "default:sand", .min = 1}};
    def.on_die = [&](Creature&, const Vec&) { seen = true; };
    Creature& other = add("test:mob", def, HERE + Vec{30, 0, 0});
    ItemStack sword("default:sword_steel");
    sword.set_text("looting_level", "7");
    alice->set_wielded(sword);
    // 50 points of "fleshy" kill. The "fire" of 0 adds no damage, but its presence marks the arrow
    // as burning.
    const ToolCapabilities flames{.damage_groups = {{"fleshy", 50}, {"fire", 0}}};
    mobs.register_arrow("test:arrow", {});
    // The arrow strikes, but the looting level comes from what its shooter holds, so the sword has
    // to be in her hand by now. One sand gives one glass, and level 7 adds only three.
    other.punch({.puncher = *engine.objects.add("test:arrow", HERE), .tool = &flames, .shooter = *alice});
    EXPECT_TRUE(seen && other.removed());
    EXPECT_EQ(items()["default:glass"], 4) << "at most three more";

    // The type now drops at least one sand, so an adult would leave something here.
    Creature& small = add("test:mob", HERE);
    small.child = true;
    small.health = 0;
    small.check_for_death();
    EXPECT_EQ(items().count("default:sand"), 0U) << "children leave nothing";
}

}  // namespace
}  // namespace hearthvale
