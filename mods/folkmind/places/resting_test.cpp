/*
 * Plays through visits to beds and seats in a simulated home, including those that end badly: he
 * is called away, finds the place occupied, loses it or dies. A program is started, time passes,
 * and then three records are compared that have to agree: his Movement, the used mark in Locations
 * and the user in Seats. Checks without any time in between demand that the change happens at
 * once.
 */
#include "mods/folkmind/home_test.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/places/destination.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

using RestingTest = HomeTest;

TEST_F(RestingTest, GoesToBedAndUpAgain) {
    run(WalkToPos{.end_pos = to_value(Pos{5, 9, 4})});
    bool opened = false;
    // These are 15 seconds in steps of 0.1, fine enough to catch the door while it is open.
    for (int i = 0; i < 150; ++i) {
        live(0.1);
        opened = opened || folkmind.ways.openables.is_open(DOOR);
    }
    EXPECT_TRUE(opened && !folkmind.ways.openables.is_open(DOOR)) << "he shuts the door behind him";
    EXPECT_EQ(node_at(creature.position()), (Pos{5, 9, 4}));

    run(UseBed{{.pos = to_value(BED), .action = TAKE}});
    live(3);
    EXPECT_TRUE(movement().is_laying);
    EXPECT_TRUE(folkmind.locations.is_used(BED));
    // The other half of the bed has to be occupied too, although only BED was named.
    EXPECT_EQ(player_api.seats.user(BED + Pos{0, 0, 1}), creature.id());
    // Half a turn can come out as plus or minus pi, so the angle is folded into that range and
    // compared without its sign.
    EXPECT_NEAR(std::abs(std::remainder(creature.yaw(), 2 * std::numbers::pi)), std::numbers::pi, 1e-6);
    Creature& other = villager({5, FLOOR, 4}, "return {initialized = true}");
    folkmind.npc(other).interrupt(program(UseBed{{.pos = to_value(BED), .action = TAKE}}));
    EXPECT_FALSE(FolkMind::villager(other)->npc_state.movement.is_laying) << "it is taken";
    other.remove();

    run(UseBed{{.pos = to_value(BED), .action = GET_UP}});
    live(3);
    EXPECT_TRUE(!movement().is_laying && !folkmind.locations.is_used(BED) && !player_api.seats.user(BED));
    // Beside the bed, with his feet half a node lower, he is about 1.12 from its middle.
    EXPECT_LT(distance(creature.position(), Vec(BED)), 1.6);
    EXPECT_NEAR(creature.position().y, FLOOR, 0.01);

    run(UseBed{{.pos = to_value(BED), .action = TAKE}});
    // He is sent off while he still sits in the bed, so the queued second part must not lay him
    // down afterwards.
    run(WalkToPos{.end_pos = to_value(Pos{2, 9, 2})});
    wait(6);
    EXPECT_EQ(node_at(creature.position()), (Pos{2, 9, 2})) << "he was called away";
    EXPECT_FALSE(movement().is_laying);
}

TEST_F(RestingTest, LeavesItsSeatHoweverThatEnds) {
    folkmind.npc(creature).set_state_program(program(Idle{.wander_chance = 0}));
    // Each case starts from this same state, so a failure points to the way in which he left the
    // bench.
    const auto sit = [&] {
        creature.set_position({5, FLOOR, 3});
        run(UseSittable{{.pos = to_value(BENCH), .action = TAKE}});
        live(1);
        EXPECT_TRUE(movement().is_sitting && folkmind.locations.is_used(BENCH));
        EXPECT_NEAR(creature.position().z, BENCH.z - 0.3, 0.01);
        // A bench with a param2 of 2 gives the direction (2 + 2) % 4 = 0, which is a yaw of 0.
        EXPECT_NEAR(creature.yaw(), 0, 1e-6) << "he looks into the room";
    };
    // Both have to be clear, since a mark can outlast the user and a user can be there without a
    // mark.
    const auto expect_free = [&](const char* why) {
        EXPECT_TRUE(!folkmind.locations.is_used(BENCH) && !player_api.seats.user(BENCH)) << why;
    };
    sit();
    run(UseSittable{{.pos = to_value(BENCH), .action = GET_UP}});
    expect_free("he got up");
    sit();
    run(WalkToPos{.end_pos = to_value(Pos{2, 9, 4})});
    live(4);
    expect_free("he went away");
    constexpr Pos OTHER{3, 9, 1};
    set(OTHER, "cottages:bench", 2);
    sit();
    // He doesn't get up first: taking the second bench has to release the first.
    run(UseSittable{{.pos = to_value(OTHER), .action = TAKE}});
    expect_free("he moved to another one");
    sit();
    folkmind.npc(creature).villager.places_map["seat"] = {place_type::SIT_PRIMARY, OTHER, OTHER + Pos{0, 0, 1}};
    // Choosing the destination already reserves OTHER. He has only one place at a time, so BENCH
    // has to become free although he never asked to get up.
    run(WalkToPos{.end_pos = to_value(PlaceArgument{.place_type = place_type::SIT_PRIMARY,
                                                    .use_access_node = true,
                                                    .try_alternative_if_used = true,
                                                    .mark_target_as_used = true})});
    live(4);
    expect_free("he goes to another one");
    EXPECT_TRUE(folkmind.locations.is_used(OTHER)) << "which waits for him";
    // Now he holds a mere reservation, without sitting there, and the new walk has to drop it at
    // once.
    run(WalkToPos{.end_pos = to_value(Pos{2, 9, 4})});
    EXPECT_FALSE(folkmind.locations.is_used(OTHER)) << "he is called away before he sits there";
    live(4);
    sit();
    // He isn't told that the bench is gone and gets 6 seconds to notice.
    engine.map.remove(BENCH);
    live(6);
    EXPECT_FALSE(movement().is_sitting);
    set(BENCH, "cottages:bench", 2);
    sit();
    creature.health = 0;
    creature.check_for_death();
    expect_free("he died");
}

TEST_F(RestingTest, SitsElsewhereWhenItsSeatIsTakenMeanwhile) {
    constexpr Pos OTHER{3, 9, 1};
    set(OTHER, "cottages:bench", 2);
    auto& places = creature.change_data<Villager>().places_map;
    places["one"] = {place_type::SIT_SHARED, BENCH, BENCH + Pos{0, 0, 1}};
    places["two"] = {place_type::SIT_SHARED, OTHER, OTHER + Pos{0, 0, 1}};
    folkmind.locations.mark_place_used(OTHER, false);
    run(WalkToPos{.end_pos = free_seat()});
    live(15);
    Creature& guest = villager({5, FLOOR, 2}, "return {initialized = true}");
    // The guest succeeds although the bench is marked for the other villager: take asks Seats,
    // where nobody sits on it yet.
    folkmind.npc(guest).interrupt(program(UseSittable{{.pos = to_value(BENCH), .action = TAKE}}));
    // His target still names the bench, so the claim fails and he has to walk to the other seat
    // and try again there.
    run(UseSittable{{.pos = place_type::CALCULATED_TARGET, .action = TAKE}});
    live(10);
    EXPECT_EQ(player_api.seats.user(BENCH), guest.id());
    EXPECT_EQ(player_api.seats.user(OTHER), creature.id());
    EXPECT_TRUE(movement().is_sitting);
}

TEST_F(RestingTest, IsNotHurtByTheCeilingAboveItsBed) {
    for (const char* bed : {"beds:bed_bottom", "cottages:bed_foot", "cottages:straw_mat"})
        for (const int height : {2, 1}) {
            set(BED, bed, 0);
            // The stone covers both halves, since either one can lower the height.
            fill({BED.above(height), BED.above(height) + Pos{0, 0, 1}}, "default:stone");
            creature.set_position({5, FLOOR, 4});
            // The order matters: getting up starts from the bed that he took in the first round.
            for (const int action : {TAKE, GET_UP}) {
                run(UseBed{{.pos = to_value(BED), .action = action}});
                // Checked before time passes, while he sits. With stone directly above, his feet
                // are at most 0.2 over the middle of the bed, and 0.45 is still below the stone's
                // underside at 0.5.
                EXPECT_NE(name(node_at(creature.position() + Vec(0, 0.25, 0))), "default:stone") << bed << height;
                wait(5);
                EXPECT_EQ(movement().is_laying, action == TAKE) << bed << height;
            }
            EXPECT_EQ(creature.health, 20) << bed << height;
            // Both layers are cleared, because the next round builds its ceiling at another
            // height.
            fill({BED.above(), BED.above(2) + Pos{0, 0, 1}}, "air");
        }
}

TEST_F(RestingTest, GetsUpWhenItsBedIsGone) {
    for (const char* bed : {"beds:bed_bottom", "cottages:bed_foot"}) {
        set(BED, bed, 0);
        creature.set_position({5, FLOOR, 4});
        run(UseBed{{.pos = to_value(BED), .action = TAKE}});
        live(3);
        EXPECT_TRUE(movement().is_laying) << bed;
        // The node that his record names is removed, which is the one that is_on_place looks at.
        engine.map.remove(BED);
        live(2);
        // Checks more than lying, so that he isn't left sitting in the air either.
        EXPECT_FALSE(movement().rests()) << bed;
    }
}

}  // namespace
}  // namespace hearthvale
