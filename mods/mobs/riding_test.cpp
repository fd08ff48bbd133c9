/*
 * Checks riding from the first step to the last with a horse whose own `do_custom` calls
 * `Mobs::drive` while it has a rider. One test steers it forwards, up and backwards and then gets
 * off; the other ends rides by a new rider, by death and by removal of the horse.
 */
#include "mods/mobs/mobs_test.h"

namespace hearthvale {
namespace {

struct RidingTest : MobsTest {
    RidingTest() {
        MobDef def{.traits = quiet()};
        def.traits.saddle = {
            .driver_eye_offset = {0, 3, 0}, .accel = 5, .max_speed_forward = 4, .max_speed_reverse = 2};
        def.do_custom = [this](Creature& mob, double dtime, const Contacts&) {
            if (mob.driver()) mobs.drive(mob, "walk", "stand", false, dtime);
            return !mob.driver();
        };
        mobs.register_mob("test:horse", def);
    }
};

TEST_F(RidingTest, GoesWhereItsRiderSteers) {
    Creature& horse = add("test:horse", {3, FLOOR + 0.25, 0});
    mobs.attach(horse, *alice);
    alice->rotation.y = 0;
    alice->controls.up = true;
    wait(5);
    // At 5 per second squared the horse needs about a second to reach its limit of 4, so 5 seconds
    // leave ample time.
    EXPECT_NEAR(horse.velocity.z, 4, 0.1);
    EXPECT_GT(horse.position().z, 10);
    EXPECT_EQ(alice->position(), horse.position());
    alice->controls = {.jump = true};
    wait(0.3);
    EXPECT_GT(horse.position().y, FLOOR + 0.5);
    alice->controls = {.down = true};
    wait(4);
    // From 4 to -2 takes somewhat over a second, well within the 4 seconds.
    EXPECT_NEAR(horse.velocity.z, -2, 0.1);

    mobs.detach(*alice);
    EXPECT_EQ(horse.driver(), nullptr);
    EXPECT_FALSE(alice->attachment());
    EXPECT_NEAR(distance(alice->position(), horse.position()), 1, 0.7);
    EXPECT_EQ(alice->eye_offset[0], Vec{});
}

TEST_F(RidingTest, ARideEndsWithEitherOfThem) {
    Creature& horse = add("test:horse", {3, FLOOR + 0.25, 0});
    mobs.attach(horse, *alice);
    Player* bob = join("bob");
    mobs.attach(horse, *bob);
    EXPECT_EQ(horse.driver(), bob);
    EXPECT_FALSE(alice->attachment());
    bob->set_hp(0);
    EXPECT_EQ(horse.driver(), nullptr);
    // Bypasses `Mobs::attach`: `driver()` asks the player package, so it must find this rider,
    // too.
    player_api.ride(*alice, horse, {}, {});
    EXPECT_EQ(horse.driver(), alice) << "whoever has put him there";
    mobs.attach(horse, *alice);
    horse.remove();
    EXPECT_FALSE(player_api.attached("alice"));
    EXPECT_EQ(alice->properties().visual_size, (Vec{1, 1, 1}));
}

}  // namespace
}  // namespace hearthvale
