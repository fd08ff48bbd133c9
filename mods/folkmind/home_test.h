#pragma once

#include "mods/folkmind/folk_test.h"

namespace hearthvale {

// A villager in front of a house of one room. The door is in the west, the bed in the north and the bench in the south.
struct HomeTest : FolkTest {
    HomeTest() : FolkTest({}, [](MobsTest& test, FolkMind&) { return std::make_shared<Furniture>(test); }) {
        for (int x = 0; x <= 8; ++x)
            for (int z = 0; z <= 6; ++z)
                for (int y = 9; y <= 12; ++y)
                    if (x == 0 || x == 8 || z == 0 || z == 6 || y == 12) set({x, y, z}, "default:stone");
        set(DOOR, "doors:door_wood_a", 1);
        set(DOOR.above(), "doors:hidden");
        set(BED, "beds:bed_bottom", 0);
        set(BED + Pos{0, 0, 1}, "beds:bed_top", 0);
        set(BENCH, "cottages:bench", 2);
    }

    Creature& creature = villager({-4, FLOOR, 3}, "return {initialized = true, npc_id = \"1234:Ada\"}");

    template <class T>
    void run(const T& skill) {
        folkmind.npc(creature).interrupt(program(skill));
    }
    const Movement& movement() { return FolkMind::villager(creature)->npc_state.movement; }
    // Lets time pass, and expects that the villager doesn't jump to other places or stand in solid nodes, except while
    // he sits or lies.
    void live(double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            const Vec before = creature.position();
            const bool rested = movement().rests();
            engine.step(0.1);
            if (rested || movement().rests()) continue;
            EXPECT_LT(distance(creature.position(), before), 0.7) << position_text(before);
            const Pos feet = node_at(creature.position() + Vec(0, 0.01, 0));
            for (const Pos pos : {feet, feet.above()})
                EXPECT_TRUE(pos == BENCH || folkmind.ways.walk_rules.is_free(pos))
                    << name(pos) << " at " << position_text(creature.position());
        }
    }

    static constexpr Pos DOOR{0, 9, 3}, BED{4, 9, 4}, BENCH{5, 9, 1};
};

}  // namespace hearthvale
