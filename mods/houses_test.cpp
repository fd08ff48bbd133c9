/*
 * Puts up the buildings of the villages one at a time on levelled ground and checks that people
 * can live in them. The first test follows the stored ways from beds and workplaces step by step
 * and compares the beds with those of the plan. The second only checks the lists of buildings
 * against the known village types. The third turns and mirrors the houses and lets the pathfinder
 * search ways to the furniture. Both tests that build depend on the corner that `build` returns,
 * and each call of it replaces the building before.
 */
#include <set>

#include "engine/base/package_files.h"
#include "mods/buildplan/rotation.h"
#include "mods/house_test.h"
#include "mods/townweave/building_list.h"
#include "mods/zudazer_ozarer_urivur/building_list.h"

namespace hearthvale {
namespace {

// The types of buildings in which somebody works, whether he lives there or not.
const std::set<std::string> WORKSHOPS{"mill",    "bakery",  "church",     "tower",       "school",
                                      "library", "tavern",  "pub",        "inn",         "hotel",
                                      "forge",   "shop",    "charachoal", "trader",      "sawmill",
                                      "chateau", "forrest", "townhall",   "horsestable", "village_square"};

// Holds the checks of single ways. They report most failures with EXPECT, so that one bad step
// doesn't hide the others; an ASSERT in a helper only leaves that helper, not the test that called
// it.
struct HousesTest : HouseTest {
    const PathInfo paths = PathInfo::read(package_files() / "townweave/townweave_path_info.data");

    // A person takes up two nodes, so the one at his feet and the one at his head must both be
    // free. The floor is checked separately by the callers.
    bool has_room(Pos p) const { return rules.is_free(p) && rules.is_free(p.above()); }

    // Checks that a villager can walk a way of `paths`, beginning with the place number `first`.
    void walk(const std::vector<std::vector<int>>& way, std::size_t first, Pos corner) const {
        // A way has to hold at least one place after those that are skipped, or nothing would be
        // checked.
        ASSERT_GT(way.size(), first);
        std::optional<Pos> last;
        for (std::size_t i = first; i < way.size(); ++i) {
            // Stored places count from 1, so {1, 1, 1} is the corner itself.
            const Pos at = corner + Pos{way[i][0] - 1, way[i][1] - 1, way[i][2] - 1};
            EXPECT_TRUE(has_room(at) && engine.map.def(at.below()).walkable) << position_text(at);
            // The first place has no predecessor: its step is zero and the expected distance 0.
            // Every later step must go exactly one node along x or z, never diagonally, and at
            // most one node up or down.
            const Pos step = at - last.value_or(at);
            EXPECT_EQ(std::abs(step.x) + std::abs(step.z), last ? 1 : 0) << position_text(at);
            EXPECT_LE(std::abs(step.y), 1) << position_text(at);
            last = at;
        }
    }
    // Checks all ways of a building, and returns the number of beds or workplaces from which they begin. `first` is 1
    // for beds, since the first place of such a way is the bed itself.
    std::size_t walk_all(const std::string& key, std::size_t first, Pos corner) const {
        // A building without an entry under this key counts as having no beds or workplaces, which
        // the caller then judges.
        const auto doors = paths.find(key);
        if (doors == paths.end()) return 0;
        for (const auto& ways : doors->second) {
            // Every door needs the same number of ways, because the count returned below is taken
            // from the first door alone.
            EXPECT_EQ(ways.size(), doors->second.front().size());
            for (const auto& way : ways) {
                // The last way of a door leads on from the place where the others end. It doesn't
                // begin at a bed, so its first place is checked even when `first` is 1.
                const bool leaves = &way == &ways.back();
                walk(way, leaves ? 0 : first, corner);
                // All ways of a door must meet in one place, where the last one begins, so that a
                // villager can change from one to the other.
                EXPECT_EQ(leaves ? ways.front().back() : way.back(), ways.back().front());
            }
        }
        // The last way isn't counted: three ways mean two beds.
        return doors->second.front().size() - 1;
    }

    // Checks the way that a villager finds from `start` to `goal`: he goes on foot, and has room wherever he climbs,
    // drops or turns a corner.
    void walk_to(Pos goal, Pos start) const {
        // Names both ends in each failure, since this runs for many pairs of places.
        SCOPED_TRACE(position_text(start) + " to " + position_text(goal));
        const auto path = folkmind.ways.pathfinder.find_path(start, goal, {});
        Pos last = start;
        for (const PathStep& step : path) {
            const Pos at = step.node, way = at - last;
            // A step may go to a diagonal neighbour, climb up to four nodes or drop up to two.
            EXPECT_TRUE(std::abs(way.x) <= 1 && std::abs(way.z) <= 1 && way.y >= -2 && way.y <= 4) << position_text(at);
            EXPECT_TRUE(has_room(at) && engine.map.def(at.below()).walkable) << position_text(at);
            EXPECT_EQ(engine.map.def(at.below()).group("fence"), 0) << position_text(at);
            // Whoever climbs rises at his old place first, so his head needs room there: for one
            // node up, the first and second nodes above `last` must be free.
            for (int y = 1; y <= way.y + 1; ++y) EXPECT_TRUE(rules.is_free(last.above(y))) << position_text(last);
            // Whoever drops moves sideways first, so the new column must be free up to his head at
            // the old height: for a drop of two, that is up to three nodes above `at`.
            for (int y = 0; y < -way.y; ++y) EXPECT_TRUE(has_room(at.above(y + 1))) << position_text(at);
            // On a diagonal step, both neighbouring columns must have room at the old height, or
            // he would cut through a corner.
            const bool straight = way.x == 0 || way.z == 0;
            EXPECT_TRUE(straight || (has_room(last + Pos{way.x, 0, 0}) && has_room(last + Pos{0, 0, way.z})))
                << position_text(at);
            last = at;
        }
        // An empty path leaves `last` at the start, so a way that wasn't found fails here, unless
        // start and goal are the same.
        EXPECT_EQ(last, goal);
    }
};

// Beds must agree in three sources: the stored ways, the dwelling's list and the plan itself.
TEST_F(HousesTest, PeopleFindBedsWorkAndTheirWay) {
    EXPECT_GE(buildplan.buildings.size(), 22U);
    for (const auto& [number, building] : buildplan.buildings) {
        const BuildingEntry& entry = building.entry;
        SCOPED_TRACE(entry.scm);
        const Pos corner = build(building);

        const std::string path = entry.vxp_path + entry.scm;
        // Ways from beds begin with the bed, where nobody can stand, and thus are walked from
        // place 1. Ways from workplaces are walked from place 0.
        const std::size_t beds = walk_all(path, 1, corner), workplaces = walk_all(path + "|WORKPLACE", 0, corner);
        const Dwelling& dwelling = buildings.dwelling(number);
        const auto drawn = buildplan.analyze_file(entry)->bed_list;
        // Has to stop the test, since the loop below reads `drawn` up to `beds`.
        ASSERT_EQ(drawn.size(), beds);
        for (std::size_t i = 0; i < beds; ++i) {
            EXPECT_EQ(dwelling.bed_list[i].pos, drawn[i].pos);
            EXPECT_GE(engine.map.light(corner + drawn[i].pos, 0), 5) << "somebody sleeps in the dark";
        }
        // A positive `inh` must be the exact number of beds; zero or less demands nothing here.
        EXPECT_TRUE(entry.inh <= 0 || beds == static_cast<std::size_t>(entry.inh)) << beds;
        // `guests` is expected to be zero or negative. With -2, there must be at least three beds.
        // A positive number would become a huge unsigned one and fail.
        EXPECT_TRUE(entry.guests == 0 || beds > static_cast<std::size_t>(-entry.guests)) << beds;
        EXPECT_TRUE(!WORKSHOPS.contains(entry.typ) || workplaces > 0);

        for (const Pos& chest : engine.map.find_in({corner, corner + building.plan.size}, {"default:chest"}))
            EXPECT_EQ(name(chest.above()), "air") << "the chest doesn't open";
    }
}

// A misspelt type would keep a building out of the villages meant for it. The type "fields" is
// accepted without being looked up.
TEST_F(HousesTest, AreChosenForVillagesThatExist) {
    std::vector<BuildingEntry> entries = village_buildings(), modern = modern_buildings();
    entries.insert(entries.end(), modern.begin(), modern.end());
    for (const BuildingEntry& entry : entries)
        for (const auto& [type, weight] : entry.weight)
            EXPECT_TRUE(type == "fields" || packages.townweave().types.find(type) != nullptr)
                << entry.scm << " names " << type;
}

// Villagers reach everything that they use, from the front door and from a road far away, however the house is turned.
TEST_F(HousesTest, PeopleGetAtAllThatTheyUse) {
    constexpr int FAR = 40;
    // Indexed by the building's orientation: 0 is towards -x, 1 towards -z, 2 towards +x and 3
    // towards +z, as seen in the unturned plan.
    constexpr Pos TO_ROAD[] = {{-1, 0, 0}, {0, 0, -1}, {1, 0, 0}, {0, 0, 1}};
    engine.terrain.emerge({{-FAR, GROUND - FAR, -FAR}, {2 * FAR, GROUND + FAR, 2 * FAR}});
    for (const auto& [number, building] : buildplan.buildings) {
        SCOPED_TRACE(building.entry.scm);
        // Eight successive numbers cover all four turns, plain and mirrored. Number 6, for
        // instance, is turned by 180 degrees and mirrored.
        const BuildPlan::Placement how{.rotate = number % 4 * 90, .mirror = number % 8 >= 4, .axis = building.axis};
        const Orientation orientation(how.rotate / 90, how.mirror, how.axis);
        const Pos corner = build(building, how), size = building.plan.size;
        // Doors and starts are given in cells of the unturned plan, so they must pass through here
        // to follow the house as it stands.
        const auto in_world = [&](Pos cell) { return corner + orientation.place_of(cell, size); };

        const auto& doors = buildings.dwelling(number).front_door_list;
        // Without a front door, the middle of the plan serves to line up the start on the road.
        const Pos door = doors.empty() ? Pos{size.x / 2, 0, size.z / 2} : doors.front();
        const Pos to_road = TO_ROAD[building.orients.front()];
        // The road start lies 40 nodes beyond the plan's edge, in line with the door. The corner
        // is at height 8 + `yoff`, so the cell height 1 - `yoff` comes to 9, just above the
        // ground.
        std::vector<Pos> starts{in_world({to_road.x == 0  ? door.x
                                          : to_road.x < 0 ? -FAR
                                                          : size.x - 1 + FAR,
                                          1 - building.yoff,
                                          to_road.z == 0  ? door.z
                                          : to_road.z < 0 ? -FAR
                                                          : size.z - 1 + FAR})};
        if (!doors.empty()) starts.push_back(in_world(door));

        // The area has to use the turned size, since a quarter turn exchanges width and depth.
        const auto found = folkmind.locations.scan_area_for_usable_nodes(corner, corner + orientation.size_of(size));
        ASSERT_TRUE(found);
        for (const auto* things : {&found->bed_type, &found->sittable_type, &found->furnace_type, &found->storage_type})
            for (const NodeEntry& thing : *things) {
                // Furniture itself can't be stood on as a goal, so the way leads to a place beside
                // it. Without one the test stops, before the empty value is used.
                const auto beside = folkmind.locations.find_orthogonal_accessible_node(thing.node_pos);
                ASSERT_TRUE(beside && rules.stands(*beside)) << name(thing.node_pos);
                for (const Pos& start : starts) walk_to(*beside, start);
            }
    }
}

}  // namespace
}  // namespace hearthvale
