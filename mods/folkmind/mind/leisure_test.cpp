/*
 * Lets villagers idle and stroll in a simulated world and checks where they get to and which way
 * they face. The tests of Idle and Wander set one of them as state program, advance the engine and
 * read the result from the creatures. Chances set to 0 rule out a change of program that would
 * blur the result.
 */
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/home_test.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

using LeisureTest = HomeTest;

// Villagers wander for a day beside a cliff, a pond and a lake of lava.
TEST_F(LeisureTest, WandersWithoutHarm) {
    fill({{-30, 0, -30}, {-20, 8, -10}}, "air");
    fill({{-20, 8, -22}, {-10, 8, -20}}, "default:lava_source");
    fill({{-12, 8, -18}, {-10, 8, -10}}, "default:water_source");
    std::vector<ObjectId> people;
    for (int i = 0; i < 50; ++i) {
        Creature& other = villager({-18.0 + i % 5, FLOOR, -18.0 + i / 5}, "return {initialized = true}");
        // Even villagers stay with this Wander. Odd ones may change to Idle, which later starts a
        // Wander with radius 10 and a new starting point.
        folkmind.npc(other).set_state_program(program(Wander{.max_radius = 6, .idle_chance = i % 2 * 10}));
        people.push_back(other.id());
    }
    alice->set_position({-14, FLOOR, -12});
    for (int i = 0; i < 6000; ++i) {
        engine.step(0.2);
        for (const ObjectId id : people) {
            const Creature* const other = Mobs::creature(engine.objects.find(id));
            ASSERT_NE(other, nullptr);
            const Process& state = *FolkMind::villager(*other)->execution.state_process;
            const double radius = state.arguments["max_radius"].number().value_or(10);
            Vec begun = other->position();
            // While there is no `init_pos`, as during Idle, `begun` remains his own position and
            // the distance is 0.
            from_value(state.variables.get("init_pos"), begun);
            // Wander turns back only once the radius is reached, so a step begun at 5.9 may end
            // near 6.9, still below 7.2.
            ASSERT_LT(distance(other->position(), begun), radius + 1.2) << position_text(begun);
        }
    }
}

// Whoever has walked somewhere can climb a whole node. A stroller who did so might not get down again.
TEST_F(LeisureTest, WandersAroundWhatIsInTheWay) {
    for (int x = -20; x <= -8; x += 3)
        for (int z = -20; z <= -8; z += 3) set({x, 9, z}, "default:stone");
    std::vector<const Creature*> people;
    for (int i = 0; i < 16; ++i) {
        const Pos place{-19 + i % 4 * 3, 9, -19 + i / 4 * 3};
        Creature& other = villager(Vec(place.x, FLOOR, place.z), "return {initialized = true}");
        folkmind.npc(other).set_state_program(program(Wander{.max_radius = 100, .idle_chance = 0}));
        // The walk comes first, because the state program waits for an empty queue. Wander then
        // has to lower the step height itself.
        folkmind.npc(other).interrupt(program(WalkToPos{.end_pos = to_value(place + Pos{1, 0, 0})}));
        people.push_back(&other);
    }
    int up = 0;
    for (int i = 0; i < 3000; ++i) {
        engine.step(0.2);
        for (const Creature* const other : people) up += other->position().y > FLOOR + 0.6;
    }
    EXPECT_EQ(up, 0);
}

// Each finds the other at distance 0, but only the one with the higher id steps aside. One node
// apart, they exceed SAME_PLACE and merely turn to each other.
TEST_F(LeisureTest, MakesRoomForWhoStandsInTheSamePlace) {
    Creature& other = villager(creature.position(), "return {initialized = true}");
    const Vec before = creature.position();
    for (Creature* const one : {&creature, &other})
        folkmind.npc(*one).set_state_program(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}));
    live(20);
    EXPECT_EQ(creature.position(), before);
    EXPECT_NEAR(distance(other.position(), before), 1, 0.1);
}

TEST_F(LeisureTest, TurnsToTheLiving) {
    const Vec here = creature.position();
    alice->set_position(here + Vec{2, 0, 0});
    // She is within the radius of 4 as well, but without hp she is passed over.
    alice->set_hp(0);
    join("bob")->set_position(here + Vec{-2, 0, 0});
    folkmind.npc(creature).set_state_program(program(Idle{.acknowledge_nearby_objs = true, .wander_chance = 0}));
    live(10);
    EXPECT_NEAR(creature.forward().x, -1, 0.1);
}

TEST_F(LeisureTest, GoesToNoFight) {
    creature.do_attack(*alice);
    live(0.1);
    EXPECT_EQ(creature.state, "stand");
}

}  // namespace
}  // namespace hearthvale
