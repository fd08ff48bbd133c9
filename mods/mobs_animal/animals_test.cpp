/*
 * Checks the animals through their effects on a small test world: clicks, throws, waiting and
 * direct calls of their hooks, followed by counts of items, objects and fields. `load` registers
 * the few foreign items the tests need and then builds the package, and `AnimalsTest` adds helpers
 * that place an animal or list those of one type. Tests of random behaviour repeat it many times
 * and accept a wide range around the expected count. The last fixture starts the package with
 * other settings, because the constructor reads them once.
 */
#include "engine/content/recipes.h"
#include "engine/world/node_meta.h"
#include "mods/mobs/mobs_test.h"
#include "mods/mobs_animal/mobs_animal.h"

namespace hearthvale {
namespace {

// The flower and the wool must exist before the package is built, so they are registered first.
// The returned pointer has no type but still destroys a `MobsAnimal`, since a shared pointer
// remembers how its object was made.
std::shared_ptr<void> load(MobsTest& test) {
    ItemDef flower;
    flower.groups = {{"flower", 1}};
    flower.walkable = false;
    test.mobs.engine.content.register_node("test:flower", flower);
    for (const char* wool : {"wool:white", "wool:red"}) test.mobs.engine.content.register_craftitem(wool, {});
    return std::make_shared<MobsAnimal>(test.mobs.engine, test.mobs, test.default_);
}

struct AnimalsTest : MobsTest {
    // Noon is 12000 on the hive's scale of 24000, well inside the hours in which bees work.
    explicit AnimalsTest(const Choices& settings = {}) : MobsTest(settings, load) {
        engine.privileges.revoke("alice", "protection_bypass");
        engine.clock.set_time_of_day(0.5);
    }
    Creature& add(const std::string& kind) { return MobsTest::add("mobs_animal:" + kind, {3, FLOOR + 0.3, 0}); }
    // Sets tameness and owner directly, so `food` is untouched and a test can count meals from the
    // start.
    Creature& own(const std::string& kind) {
        Creature& mob = add(kind);
        mob.tamed = true;
        mob.owner = "alice";
        return mob;
    }
    // Compares the whole type name, so the white sheep do not include the red ones.
    std::vector<Creature*> all(const std::string& kind) {
        std::vector<Creature*> found;
        for (Object* object : engine.objects.all())
            if (object->type() == "mobs_animal:" + kind) found.push_back(Mobs::creature(object));
        return found;
    }
};

TEST_F(AnimalsTest, HensLayEggsAndSomeHatch) {
    Creature& hen = add("chicken");
    const auto a_day = [&] {
        // Each call passes the full ten seconds that `leave_behind` waits for, so this makes 1000
        // tries at one in 100, or about 10 eggs.
        for (int i = 0; i < 1000; ++i) hen.def.do_custom(hen, 10, {});
        return items()["mobs:egg"];
    };
    hen.child = true;
    EXPECT_EQ(a_day(), 0);
    hen.child = false;
    const int eggs = a_day();
    EXPECT_TRUE(eggs > 2 && eggs < 30) << eggs;
    // With the hen gone, any chicken found below has hatched from a thrown egg.
    hen.remove();

    int chicks = 0;
    // One egg in ten hatches, so 100 throws give about 10 chicks. Removing them every round keeps
    // them from being counted twice.
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(use("mobs:egg 2", {}), ItemStack("mobs:egg"));
        wait(1);
        for (Creature* chick : all("chicken")) {
            ++chicks;
            EXPECT_TRUE(chick->child && chick->tamed);
            EXPECT_EQ(chick->owner, "alice");
            chick->remove();
        }
    }
    EXPECT_TRUE(chicks > 2 && chicks < 25) << chicks;
}

TEST_F(AnimalsTest, ThrownEggsHurt) {
    // With no turn alice looks along z, towards the cow five nodes away.
    alice->rotation.y = 0;
    Creature& cow = MobsTest::add("mobs_animal:cow", {0, FLOOR + 0.3, 5});
    const double health = cow.health;
    use("mobs:egg", {});
    wait(1, 0.02);
    // The blow carries 1 point of fleshy damage, but the cow's armor of 200 doubles it.
    EXPECT_EQ(cow.health, health - 2);
    // The wall stands at z = 3, between alice and the cow at z = 5.
    fill({{-3, 9, 3}, {3, 12, 3}}, "default:glass");
    use("mobs:egg", {});
    wait(1);
    EXPECT_EQ(cow.health, health - 2) << "there is a wall between";
}

TEST_F(AnimalsTest, CowsGiveMilkOnceUntilTheyHaveEaten) {
    Creature& cow = add("cow");
    // A calf gives no milk, so all three buckets come back.
    cow.child = true;
    const ItemStack buckets = "bucket:bucket_empty 3";
    EXPECT_EQ(click(buckets, cow).count, 3);
    cow.child = false;
    // Empties the messages received so far, so that the comparison below sees just the refusal.
    told();
    EXPECT_EQ(click(buckets, cow).count, 2);
    EXPECT_TRUE(alice->inventory()->contains("main", "mobs:bucket_milk"));
    EXPECT_EQ(click(buckets, cow).count, 3);
    EXPECT_EQ(told(), "Cow already milked!");

    // The cow is still dry before each of the seven meals. The seventh brings `food` to 7, where
    // `fed` lets it give again.
    for (int meal = 1; meal <= 7; ++meal) {
        EXPECT_TRUE(cow.gotten) << meal;
        click("farming:wheat", cow);
    }
    EXPECT_FALSE(cow.gotten);
    click(buckets, cow);
    cow.owner = "alice";
    // `food` still stands at 7 here, so treating the name tag as a meal would wrongly refill the
    // cow.
    click("mobs:nametag", cow);
    EXPECT_TRUE(cow.gotten) << "a name is no meal";
    // The eighth meal has already set `food` back to 0 when `fed` looks at it, so the cow is tamed
    // but stays milked.
    click("farming:wheat", cow);
    EXPECT_TRUE(cow.gotten && cow.tamed) << "the eighth meal tames it";

    set({3, 8, 0}, "default:dirt_with_grass");
    cow.velocity = {};
    // Grazing starts from 0 and needs eight meals. Each one uses up the grass, so every round lays
    // it again and puts the cow back on it; 2000 rounds bound the wait.
    for (int seconds = 0; cow.gotten && seconds < 2000; ++seconds) {
        set({3, 8, 0}, "default:dirt_with_grass");
        cow.set_position({3, FLOOR + 0.2, 0});
        wait(1.2, 0.6);
    }
    EXPECT_FALSE(cow.gotten) << "it eats the grass under its feet";
}

TEST_F(AnimalsTest, SheepAreShornAndGrowWoolAgain) {
    Creature& sheep = add("sheep_white");
    click("mobs:shears", sheep);
    EXPECT_FALSE(sheep.gotten) << "it isn't hers";
    sheep.tamed = true;
    sheep.owner = "alice";
    EXPECT_EQ(click("mobs:shears", sheep).wear, 650);
    const int wool = items()["wool:white"];
    EXPECT_TRUE(wool >= 1 && wool <= 3) << wool;
    EXPECT_EQ(sheep.properties().textures, TextureSet{"mobs_sheep_shaved.png"});
    click("mobs:shears", sheep);
    EXPECT_EQ(items()["wool:white"], wool) << "it is bare";

    // Clears the dropped items first, so that the wool counted afterwards comes from this death
    // alone.
    const auto leaves_wool = [&](Creature& mob) {
        for (Object* object : engine.objects.all())
            if (dynamic_cast<DroppedItem*>(object) != nullptr) object->remove();
        mob.health = 0;
        mob.check_for_death();
        EXPECT_GE(items()["mobs:mutton_raw"], 1);
        return items()["wool:white"];
    };
    Creature& woolly = own("sheep_white");
    click("mobs:shears", woolly);
    // Seven meals run `give_again`, which restores the drops of the species along with the look.
    // The other sheep stays shorn for comparison.
    for (int meal = 0; meal < 7; ++meal) click("farming:wheat", woolly);
    EXPECT_NE(woolly.properties().textures, sheep.properties().textures);
    EXPECT_EQ(leaves_wool(woolly), 1);
    EXPECT_EQ(leaves_wool(sheep), 0);
}

TEST_F(AnimalsTest, SheepTakeColours) {
    struct Row {
        const char* what;
        const char* dye;
        std::function<void(Creature&)> change;
    };
    // Each row breaks one condition of a dyeing that would otherwise succeed, and the untouched
    // count of 2 shows that no dye was spent.
    const Row refused[] = {{"wild", "dye:red 2", [](Creature& mob) { mob.tamed = false; }},
                           {"somebody else's", "dye:red 2", [](Creature& mob) { mob.owner = "bob"; }},
                           {"a lamb", "dye:red 2", [](Creature& mob) { mob.child = true; }},
                           {"shorn", "dye:red 2", [](Creature& mob) { mob.gotten = true; }},
                           {"no such colour", "dye:gold 2", [](Creature&) {}}};
    for (const Row& row : refused) {
        Creature& sheep = own("sheep_white");
        row.change(sheep);
        EXPECT_EQ(click(row.dye, sheep).count, 2) << row.what;
        EXPECT_FALSE(sheep.removed()) << row.what;
        sheep.remove();
    }
    Creature& sheep = own("sheep_white");
    // These values differ from what a new sheep would have, so they show that dyeing carries them
    // over.
    sheep.protected_ = 2;
    sheep.fire_damage = 0;
    EXPECT_EQ(click("dye:red 2", sheep).count, 1);
    EXPECT_TRUE(all("sheep_white").empty());
    // Dyeing replaces the animal by one of another type, so the test looks up the red sheep
    // instead of using `sheep` again.
    ASSERT_EQ(all("sheep_red").size(), 1U);
    const Creature& red = *all("sheep_red").front();
    EXPECT_TRUE(red.tamed && red.protected_ == 2 && red.fire_damage == 0);
    EXPECT_EQ(red.owner, "alice");
}

TEST_F(AnimalsTest, SheepComeInHerds) {
    fill({{16, 8, -4}, {24, 8, 4}}, "default:dirt_with_grass");
    int white = 0, black = 0, lambs = 0;
    for (int i = 0; i < 40; ++i) {
        act("mobs_animal:sheep_white spawning", {20, 8, 0});
        const std::vector<Creature*> whites = all("sheep_white"), blacks = all("sheep_black");
        ASSERT_TRUE(!whites.empty() && whites.size() <= 3 && blacks.size() <= 1);
        // More than 80 white sheep in 40 rounds means over two a round on average, which single
        // spawns could not reach.
        white += static_cast<int>(whites.size()), black += static_cast<int>(blacks.size());
        for (const auto& herd : {whites, blacks})
            for (Creature* sheep : herd) {
                lambs += sheep->child;
                sheep->remove();
            }
    }
    EXPECT_TRUE(white > 80 && black > 0 && lambs > 5) << white << " " << black << " " << lambs;
}

TEST_F(AnimalsTest, BeesMakeHoneyAmongFlowersByDay) {
    const Pos hive{0, 9, 3};
    set(hive, "mobs:beehive");
    const auto honey = [&] { return engine.map.meta(hive).inventory().get("beehive", 1).count; };
    // Returns how much honey one run of the action adds. Dividing by 24000 undoes the scaling in
    // `make_honey`.
    const auto makes = [&](double time) {
        const int before = honey();
        engine.clock.set_time_of_day(time / 24000);
        act("Honey", hive);
        return honey() - before;
    };
    // Three flowers are one too few. The fourth, at x = 4, lies on the very edge of the hive's
    // reach.
    for (int x = 1; x <= 3; ++x) set({x, 9, 3}, "test:flower");
    EXPECT_EQ(makes(12000), 0);
    set({4, 9, 3}, "test:flower");
    set({4, 10, 3}, "default:stone");
    EXPECT_EQ(makes(12000), 0) << "one is covered";
    set({4, 10, 3}, "air");
    // The four times lie 10 units on either side of the limits 5500 and 18500.
    EXPECT_EQ(makes(5490), 0);
    EXPECT_EQ(makes(5510), 1);
    EXPECT_EQ(makes(18490), 1);
    EXPECT_EQ(makes(18510), 0);
    // Two honey are there already, so ten of these runs fill the hive to 12 and the other ten add
    // nothing.
    for (int i = 0; i < 20; ++i) makes(12000);
    EXPECT_EQ(honey(), 12);

    const ItemDef& def = engine.map.def(hive);
    EXPECT_FALSE(def.can_dig(hive, *alice));
    EXPECT_EQ(def.allow_metadata_inventory_put(hive, {.to = "beehive", .to_slot = 1, .stack = "mobs:honey"}), 0);
    const int hp = alice->hp();
    def.on_punch(hive, {}, *alice, {});
    EXPECT_EQ(alice->hp(), hp - 4);
}

TEST_F(AnimalsTest, AnybodyPicksUpBeesAndRats) {
    for (const char* kind : {"bee", "rat"}) {
        Creature& mob = add(kind);
        mob.owner = "bob";
        // A catch by hand may fail, hence the repeated clicks. Bob's ownership does not prevent
        // it.
        for (int i = 0; i < 50 && !mob.removed(); ++i) click("", mob);
        EXPECT_EQ(alice->wielded(), ItemStack(mob.type()));
    }
}

TEST_F(AnimalsTest, BunniesLookLikeTheGroundAndKittensObey) {
    const std::pair<const char*, const char*> coats[] = {{"default:snowblock", "mobs_bunny_white.png"},
                                                         {"default:desert_sand", "mobs_bunny_brown.png"},
                                                         {"default:gravel", "mobs_bunny_grey.png"}};
    for (const auto& [ground, coat] : coats) {
        // The ground must be laid before the bunny is added, as its coat is chosen when it spawns.
        fill({{2, 8, -1}, {4, 8, 1}}, ground);
        EXPECT_EQ(add("bunny").properties().textures, TextureSet{coat}) << ground;
    }

    Creature& kitten = own("kitten");
    click("default:stone", kitten);
    EXPECT_EQ(kitten.order, "stand");
    click("default:stone", kitten);
    EXPECT_EQ(kitten.order, "");
    kitten.owner = "bob";
    click("default:stone", kitten);
    EXPECT_EQ(kitten.order, "");
}

TEST_F(AnimalsTest, MeatCooksAndHidesBurn) {
    const Cooked cheese = engine.recipes.cook("mobs:bucket_milk");
    EXPECT_EQ(cheese.result, ItemStack("mobs:cheese"));
    EXPECT_EQ(cheese.replacements, std::vector<ItemStack>{"bucket:bucket_empty"});
    for (const char* raw : {"mobs:chicken_", "mobs:mutton_", "mobs:pork_", "mobs:rabbit_"})
        EXPECT_EQ(engine.recipes.cook(raw + std::string("raw")).result.name, raw + std::string("cooked"));
    EXPECT_EQ(engine.recipes.fuel("mobs:rabbit_hide").seconds, 2);
    // The recipe is tried with the bee's former name, not with "mobs_animal:bee".
    const ItemStack bee = "mobs:bee";
    EXPECT_EQ(engine.recipes.craft({bee, bee, bee}, 3), ItemStack("mobs:beehive"));
}

struct OtherRulesTest : MobsTest {
    OtherRulesTest()
        : MobsTest(Choices{{"mobs_animal.cow", "false"}}, [](MobsTest& test) {
              // Has to be set before `load`, as the constructor of `MobsAnimal` tests it while
              // registering species.
              test.mobs.custom_spawn_animal = [](Mobs& mobs) { mobs.spawn({.name = "mobs_animal:panda"}); };
              return load(test);
          }) {}
};
TEST_F(OtherRulesTest, KindsAndRulesMayBeLeftOut) {
    EXPECT_EQ(mobs.def("mobs_animal:cow"), nullptr);
    // Cheese belongs to the cow and goes with it, while pork comes from the warthog, which is
    // still enabled.
    EXPECT_EQ(engine.content.find("mobs:cheese"), nullptr);
    EXPECT_NE(engine.content.find("mobs:pork_raw"), nullptr);
    std::vector<std::string> rules;
    for (const PeriodicAction& action : engine.actions.periodic())
        if (action.label.starts_with("mobs_animal:")) rules.push_back(action.label);
    // The built-in spawn rules are dropped when a custom function exists, so the panda rule it
    // adds is the sole one left.
    EXPECT_EQ(rules, std::vector<std::string>{"mobs_animal:panda spawning"});
}

}  // namespace
}  // namespace hearthvale
