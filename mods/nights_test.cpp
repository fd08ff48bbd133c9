/*
 * Sends a villager through each house that has a front door: from the road to the side of a bed,
 * into it, out again and back to the road, once for each bed. Each leg is a program that `does`
 * runs to its end while it watches his way step by step. The legs depend on their order, since
 * each starts where the one before has left him. After each round the doors must be as they were
 * before he came.
 */
#include "engine/base/facing.h"
#include "mods/folkmind/ways/walking.h"
#include "mods/house_test.h"

namespace hearthvale {
namespace {

struct NightsTest : HouseTest {
    // Looks the villager up through `sleeper`, which must be set before this or `place` is used.
    const Villager& he() const { return *FolkMind::villager(*sleeper); }
    Pos place() const { return node_at(sleeper->position()); }

    // Runs a program of the sleeper to its end. He has to go on foot, except where he climbs, and must never be inside
    // a node that leaves no room for him.
    template <class T>
    void does(const T& skill) {
        // At 0.1 seconds a step, a program gets 100 seconds of game time. One that hangs then
        // fails the check after the loop instead of blocking the test.
        constexpr int LONGEST = 1000;  // steps
        folkmind.npc(*sleeper).interrupt(program(skill));
        for (int i = 0; i < LONGEST && !he().execution.process_queue.empty(); ++i) {
            const Vec before = sleeper->position();
            const bool rested = he().npc_state.movement.rests();
            engine.step(0.1);
            // Steps that begin or end at rest aren't judged, since getting onto a bed or off it
            // isn't walking.
            if (rested || he().npc_state.movement.rests()) continue;
            const Vec now = sleeper->position();
            // The height is left out of the distance, so stairs don't count against him. 0.75 in a
            // step is 7.5 nodes a second, and a longer way passes only if he rose by more than one
            // node.
            ASSERT_TRUE(distance(before, {now.x, before.y, now.z}) < 0.75 || now.y > before.y + 1)
                << position_text(before) << " to " << position_text(now);
            const Pos feet = node_at(now + Vec(0, 0.55, 0));  // the node above a stair when he is on one
            for (const Pos pos : {feet, feet.above()})
                ASSERT_TRUE(rules.is_free(pos) || rules.kind(pos) == WalkKind::solid)
                    << name(pos) << " at " << position_text(now);
        }
        ASSERT_TRUE(he().execution.process_queue.empty()) << "he never comes to an end";
    }

    Creature* sleeper = nullptr;
};

// In each house, the sleeper goes from the road to each bed, lies down, gets up and goes back.
TEST_F(NightsTest, PeopleGoToBedAndUpAgain) {
    constexpr int BEFORE_HOUSE = 3;
    // Indexed by the first orientation of the building: the direction from the house to its road.
    constexpr Pos TO_ROAD[] = {{-1, 0, 0}, {0, 0, -1}, {1, 0, 0}, {0, 0, 1}};
    for (const auto& [number, building] : buildplan.buildings) {
        const auto& front_doors = buildings.dwelling(number).front_door_list;
        if (front_doors.empty()) continue;
        SCOPED_TRACE(building.entry.scm);
        engine.terrain.emerge({{-16, 0, -16}, {64, 40, 64}});
        const Pos corner = build(building), size = building.plan.size;
        const Box house{corner, corner + size};
        // Gives one coordinate of the road. Across the side it is the door's own; along it, it
        // lies three nodes outside. For a length of 9 that is -3 on the low side and 11 on the
        // high one.
        const auto before = [](int side, int door, int length) {
            return side == 0 ? door : side < 0 ? -BEFORE_HOUSE : length - 1 + BEFORE_HOUSE;
        };
        const Pos side = TO_ROAD[building.orients.front()], door = front_doors.front();
        // `corner` isn't added here, so this counts on the house starting at 0 in x and z.
        const Pos road{before(side.x, door.x, size.x), GROUND + 1, before(side.z, door.z, size.z)};
        // Records whole nodes, so a door that is turned or replaced by its open form makes a
        // difference.
        const auto doors = [&] {
            std::map<Pos, Node> found;
            house.for_each([&](Pos pos) {
                if (rules.is_openable(pos)) found[pos] = engine.map.get(pos);
            });
            return found;
        };
        const std::map<Pos, Node> doors_before = doors();

        alice->set_position(corner + Pos{size.x / 2, size.y + 2, size.z / 2});
        // Half a node below the centre is the floor of the road node, where his feet belong.
        sleeper = Mobs::creature(
            engine.objects.add("townweave_folk:npc", Vec(road) - Vec(0, 0.5, 0), "return {initialized = true}"));
        for (const Pos& bed : engine.map.find_in(house, folkmind.locations.nodes.bed)) {
            SCOPED_TRACE(position_text(bed));
            const auto beside = folkmind.locations.find_orthogonal_accessible_node(bed);
            ASSERT_TRUE(beside);
            ASSERT_NO_FATAL_FAILURE(does(WalkToPos{.end_pos = to_value(*beside)}));
            EXPECT_EQ(place(), *beside);
            ASSERT_NO_FATAL_FAILURE(does(UseBed{{.pos = to_value(bed), .action = TAKE}}));
            EXPECT_TRUE(he().npc_state.movement.is_laying);
            // He must look against the direction in which the bed is facing.
            EXPECT_LT(distance(yaw_to_dir(sleeper->yaw()), -Vec(facing_to_dir(param2(bed)))), 0.01)
                << "he doesn't face its foot";
            ASSERT_NO_FATAL_FAILURE(does(UseBed{{.pos = to_value(bed), .action = GET_UP}}));
            EXPECT_EQ(place(), *beside);
            ASSERT_NO_FATAL_FAILURE(does(WalkToPos{.end_pos = to_value(road)}));
            EXPECT_EQ(place(), road);
            // Checked after each bed, so a failure names the bed on whose way the door stayed
            // open.
            EXPECT_EQ(doors(), doors_before) << "he leaves a door open";
        }
        // He has to go before the next house is built.
        sleeper->remove();
    }
}

}  // namespace
}  // namespace hearthvale
