/*
 * Plays whole shots in a small game: a bow is loaded, drawn for some time and released, and then
 * the tests look at the target, the arrows and the archer. The fixture registers a bow, nodes and
 * a target entity before the game starts. `shoot` builds on `load`, and the time it waits in
 * between is the draw time. `arrows` finds what is flying or stuck at the moment.
 */
#include "mods/archery/archery.h"

#include "mods/game_test.h"
#include "mods/playerphysics/playerphysics.h"

namespace hearthvale {
namespace {

// A target that stops arrows and remembers who killed it. The name is static, so it can still be
// read when the butt itself is gone.
struct Butt : Entity {
    using Entity::Entity;
    bool stops_arrows() const override { return true; }
    void on_death(Actor killer) override { killed_by = killer.name(); }
    static inline std::string killed_by;
};

struct ArcheryTest : GameTest {
    PlayerPhysics playerphysics{engine};
    Archery archery{engine, playerphysics};

    explicit ArcheryTest(const Choices& choices = {}) : GameTest(choices) {
        // `crit_chance` keeps its default of 0, so the damage in the tests doesn't depend on
        // chance.
        archery.register_bow("bow", {.uses = 100});  // no critical hits
        for (const char* node : {"test:wall", "test:butt"}) engine.content.register_node(node, {});
        ItemDef water;
        water.drawtype = DrawType::liquid;
        water.liquidtype = LiquidType::source;
        water.walkable = water.pointable = false;
        engine.content.register_node("test:water", water);
        engine.objects.register_entity("test:butt", {.properties = {.hp_max = 20}, .make = [](Objects& objects) {
                                                         return std::make_unique<Butt>(objects);
                                                     }});
        start();
    }
    // Puts the arrows in a slot of their own and right-clicks with the bow, pointing at nothing.
    void load(int arrows = 1) {
        alice->inventory()->set("main", 5, ItemStack("archery:arrow", arrows));
        place("archery:bow", {});
    }
    void shoot(double draw = 1) {
        load();
        wait(draw);
        engine.player_actions.use(*alice, {});
    }
    std::vector<Object*> arrows() const {
        auto found = engine.objects.all();
        std::erase_if(found, [](const Object* object) { return object->type() != ShotArrow::NAME; });
        return found;
    }
};

TEST_F(ArcheryTest, HitsAsHardAsTheBowWasDrawn) {
    struct Case {
        double draw;
        int damage;
    };
    // Three seconds hurt no more than one, because `Arrow::strength` ends at 1.
    for (const auto& [draw, damage] : {Case{0.3, 0}, Case{0.5, 1}, Case{1, 2}, Case{3, 2}}) {
        SCOPED_TRACE(draw);
        // The butt, which is the target, stands nearer for weak shots, since their arrows drop to its height over a
        // shorter distance.
        Entity* butt = engine.objects.add("test:butt", {0, 9.6, 10 * std::min(draw, 1.0)});
        shoot(draw);
        EXPECT_EQ(alice->wielded().name, "archery:bow");
        wait(0.6);
        EXPECT_EQ(butt->hp(), 20 - damage);
        EXPECT_EQ(butt->children().size(), 1U);
        butt->remove();
        // The arrow removes itself in a step of its own, when it finds that it is no longer
        // attached.
        wait(0.1);
        EXPECT_TRUE(arrows().empty()) << "they go with what they hit";
    }
}

TEST_F(ArcheryTest, FliesTwentyNodesForWhoAimsHigher) {
    Entity* butt = engine.objects.add("test:butt", {0, 10, 20});
    look(*alice, 0, 7);
    shoot();
    wait(1);
    EXPECT_EQ(butt->hp(), 18);
    // With one point left, the next hit kills. The name then shows that the death is put down to
    // the archer, not to the arrow.
    butt->set_hp(1);
    // The first hit pushed the butt away, so it has to be put back and stopped before the second
    // shot.
    butt->set_position({0, 10, 20});
    butt->velocity = {};
    shoot();
    wait(1);
    EXPECT_EQ(Butt::killed_by, "alice");
}

struct PeacefulTest : ArcheryTest {
    PeacefulTest() : ArcheryTest({{"enable_pvp", "false"}}) {}
};
TEST_F(PeacefulTest, ArrowsFlyPastPlayersWhomTheyMayNotHurt) {
    Player* bob = join("bob");
    // Bob stands between the archer and the butt. His health and his place must both stay the
    // same, since a hit would also push him.
    bob->set_position({0, 8.5, 3});
    Entity* butt = engine.objects.add("test:butt", {0, 9.6, 8});
    shoot();
    wait(0.6);
    EXPECT_EQ(bob->hp(), 20);
    EXPECT_EQ(bob->position(), (Vec{0, 8.5, 3}));
    EXPECT_EQ(butt->hp(), 18);
}

TEST_F(ArcheryTest, BowIsChargedOnlyWithAnArrow) {
    load();
    // The arrow disappears after the click but before the bow is charged, so the bow must stay as
    // it was.
    alice->inventory()->set("main", 5, {});
    wait(0.1);
    EXPECT_EQ(alice->wielded().name, "archery:bow") << "it was given away meanwhile";

    load(3);
    wait(0.1);
    EXPECT_EQ(alice->wielded().name, "archery:bow_charged");
    // Charging takes one of the three arrows.
    EXPECT_EQ(alice->items().get("main", 5).count, 2);

    // The loading time may lie in the future, when the clock was set back, or be no number at all.
    for (const char* time : {"99999999999999", "noon"}) {
        ItemStack bow("archery:bow_charged");
        bow.set_text("arrow", "archery:arrow");
        bow.set_text("time_load", time);
        use(bow, {});
        EXPECT_EQ(arrows().back()->velocity.length(), 30);
        EXPECT_EQ(arrows().back()->position(), alice->eyes());
    }
}

TEST_F(ArcheryTest, SticksInANodeWhileThatStands) {
    for (int y = 9; y <= 11; ++y) set({0, y, 4}, "test:wall");
    // One shot more than MOST_STUCK allows in one place.
    for (int i = 0; i < 5; ++i) shoot();
    wait(0.5);
    ASSERT_EQ(arrows().size(), 4U) << "the oldest makes room";
    const Vec stuck = arrows()[0]->position();
    // The wall's nodes are centred on z = 4, so their near side is at 3.5.
    EXPECT_EQ(stuck.z, 3.5);
    for (int y = 9; y <= 11; ++y) engine.map.remove({0, y, 4});
    // One second is longer than NODE_CHECK_INTERVAL, so the arrows have noticed that their node is
    // gone and begun to fall.
    wait(1);
    EXPECT_LT(arrows()[0]->position().y, stuck.y);
    // This is the whole LIFETIME, and the arrows have used up part of theirs already.
    wait(60);
    EXPECT_TRUE(arrows().empty());
}

TEST_F(ArcheryTest, SticksInNodesThatNobodyHasRegistered) {
    for (int y = 9; y <= 11; ++y) set({0, y, 4}, "gone:wall");
    shoot();
    wait(0.5);
    EXPECT_EQ(arrows()[0]->position().z, 3.5);
}

TEST_F(ArcheryTest, WaterTakesMostOfAnArrowsSpeed) {
    fill({{0, 9, 4}, {0, 12, 12}}, "test:water");
    shoot();
    // The speed is read before any time passes, while the arrow is still outside the water.
    const double speed = arrows()[0]->velocity.z;
    wait(0.5);
    // The water here divides the speed by 6 just once, though the arrow passes through several
    // nodes of it.
    EXPECT_NEAR(arrows()[0]->velocity.z, speed / 6, 0.2);
    EXPECT_EQ(arrows()[0]->acceleration.y, -1);
}

TEST_F(ArcheryTest, CrowdedTargetLosesOnlyArrows) {
    Entity* butt = engine.objects.add("test:butt", {0, 9.6, 8});
    Entity* rider = engine.objects.add("test:butt", {0, 12, 8});
    // The rider is a child of the butt like the arrows that stick in it. It must not be counted or
    // removed when they are thinned out.
    rider->attach(*butt);
    for (int i = 0; i < 6; ++i) {
        shoot();
        wait(0.4);
        butt->set_position({0, 9.6, 8});
        butt->velocity = {};
    }
    EXPECT_EQ(arrows().size(), 4U);
    EXPECT_EQ(rider->attachment()->parent, butt->id());
}

TEST_F(ArcheryTest, DrawnBowSlowsItsArcher) {
    // The undrawn bow comes second, so that its row also shows that speed and view return to
    // normal.
    for (const auto& [item, speed, view] :
         {std::tuple{"archery:bow_wood_charged", 0.25, 0.9}, std::tuple{"archery:bow_wood", 1.0, 1.0}}) {
        alice->set_wielded(item);
        wait(0.6);
        EXPECT_EQ(alice->physics.speed, speed);
        EXPECT_EQ(alice->fov.value, view);
    }
}

}  // namespace
}  // namespace hearthvale
