#include "engine/terrain/dungeons.h"

#include <algorithm>
#include <cstdlib>

#include "engine/base/facing.h"

namespace hearthvale {
namespace {

constexpr int ONE_IN = 5;  // one chunk in this many gets a dungeon, if there is enough ground above it
constexpr int MARGIN = 8;  // the fewest nodes between the sides of the chunk and the middle of a room

struct Plan {
    std::vector<Box> spaces;                  // the rooms and passages without their walls
    std::vector<std::pair<Pos, Pos>> stairs;  // positions, and the directions in which they rise
};

// Adds a passage from the floor of one room to the floor of the next, first along x, then along z. It rises or falls by
// at most one node for each node of its length.
void join(Plan& plan, Pos at, Pos to) {
    const auto walk = [&](int Pos::*axis) {
        while (at.*axis != to.*axis) {
            Pos ahead;
            ahead.*axis = to.*axis > at.*axis ? 1 : -1;
            const int climb = std::clamp(to.y - at.y, -1, 1);
            if (climb > 0) plan.stairs.emplace_back(at + ahead, ahead);
            if (climb < 0) plan.stairs.emplace_back(at.below(), -ahead);
            at += ahead.above(climb);
            plan.spaces.push_back({at, at.above(climb == 0 ? 2 : 3)});
        }
    };
    walk(&Pos::x);
    walk(&Pos::z);
}

Plan draw_plan(const Box& inside, Random& random) {
    Plan plan;
    Pos last{random.between(inside.min.x, inside.max.x), random.between(inside.min.y, inside.max.y),
             random.between(inside.min.z, inside.max.z)};
    for (int rooms = random.between(2, 6); rooms > 0; --rooms) {
        const auto near = [&](int Pos::*axis) {
            return std::clamp(last.*axis + random.between(-25, 25), inside.min.*axis, inside.max.*axis);
        };
        Pos floor{near(&Pos::x), last.y, near(&Pos::z)};
        const int steps = std::min(8, std::abs(floor.x - last.x) + std::abs(floor.z - last.z));
        floor.y = std::clamp(last.y + random.between(-steps, steps), inside.min.y, inside.max.y);
        join(plan, last, floor);
        const Pos half{random.between(2, 4), 0, random.between(2, 4)};
        plan.spaces.push_back({floor - half, floor + half.above(random.between(3, 5))});
        last = floor;
    }
    return plan;
}

}  // namespace

void build_dungeon(NewLand& land, const Biomes& biomes, Random random) {
    if (!random.one_in(ONE_IN)) return;
    const Plan plan = draw_plan(land.box().grown(-MARGIN), random);
    for (const Box& space : plan.spaces)
        if (!land.buried(space.grown(1), 3)) return;

    const Pos door = plan.spaces.front().min;
    const Biome& biome = biomes.at(land.column(door.x, door.z).climate, door.y);
    // The walls are built first, and the rooms are then cut into them. Where a cave meets a wall, the wall stays open.
    for (const Box& space : plan.spaces)
        space.grown(1).for_each([&](Pos p) {
            if (land.at(p).id != AIR || p.y < space.min.y)
                land.set(p, random.one_in(4) ? biome.dungeon_alt : biome.dungeon);
        });
    for (const Box& space : plan.spaces) space.for_each([&](Pos p) { land.set(p, AIR); });
    for (const auto& [pos, rise] : plan.stairs) land.set(pos, Node(biome.dungeon_stair, dir_to_facing(rise)));
}

}  // namespace hearthvale
