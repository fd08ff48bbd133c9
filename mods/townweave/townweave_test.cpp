/*
 * Checks how villages and lone houses are placed, planned, stored and built, using small worlds in
 * temporary folders. The TownWeaveTest cases share a fixture that opens one Land per case. The
 * TownWeaveLand cases open their own, because they restart the world, make it in another order or
 * pass other arguments. A case that needs terrain, shares or a start place calls engine.start()
 * first. The storage cases put a VillageStore of their own on the same files, write text by hand
 * and compare what a save leaves there. Loops over found villages or houses end with a minimum
 * count, so that a case can't pass by checking nothing.
 */
#include "mods/townweave/townweave_test.h"

#include <set>

#include "engine/world/map.h"
#include "mods/townweave/namegen.h"

namespace hearthvale {
namespace {

// googletest builds a new fixture for each case, so nothing that one case adds or writes reaches
// another. The order of the members matters: `land` opens the folder's path and `townweave` refers
// into `land`. They are destroyed in reverse, so the folder outlives the land that uses it.
struct TownWeaveTest : testing::Test {
    const TemporaryFolder folder;
    Land land{folder.path};
    TownWeave& townweave = land.townweave;

    // Returns a village of this type and size, with its plan.
    Village village(const std::string& type, int size, int x = 0, int z = 0) const {
        // Only the inputs are set here, and generate_village fills in the plan from them. The
        // result isn't in the store yet, so a case that looks it up by its id has to add it first.
        Village made;
        made.vx = x;
        made.vz = z;
        made.vs = size;
        made.village_type = type;
        townweave.layout.generate_village(made);
        return made;
    }
};

}  // namespace

TEST_F(TownWeaveTest, SeedsAndOutlinesFollowFromThePlace) {
    const VillagePlaces& places = townweave.places;
    // The cast makes the seeds signed, so that they can be compared with negative numbers. One
    // chunk further in x adds 9 and one further in z adds 767: -311 + 9 + 767 = 465.
    const auto bseed = [&](int x, int z) { return static_cast<std::int64_t>(places.get_bseed({x, 9, z})); };
    EXPECT_EQ(bseed(-32, -32), -311);
    EXPECT_EQ(bseed(48, 48), 465);
    EXPECT_EQ(bseed(-32, 48), 456);
    EXPECT_EQ(static_cast<std::int64_t>(places.get_bseed2({-32, -32, -32})), -169);

    Village village;
    village.vs = 20;
    // For a village of size 20 the values fit distance² / 10 - 40. At 28 that is 78.4 - 40 = 38.4,
    // and the sign changes at distance 20, the size of the village.
    for (const auto& [distance, value] : {std::pair{0, -40.0}, {28, 38.4}, {29, 44.1}, {35, 82.5}, {45, 162.5}})
        EXPECT_DOUBLE_EQ(VillagePlaces::get_vn(0, distance, 0, village), value);
}

TEST_F(TownWeaveTest, VillagesKeepAwayFromEachOtherAndFromWater) {
    land.engine.start();
    std::vector<Village> found;
    for (int x = -60; x < 60; ++x)
        for (int z = -60; z < 60; ++z) {
            // Chunks are 80 nodes wide and their grid starts at -32, so an x of 1 gives a corner
            // at 48. The loops cover 120 by 120 chunks.
            const Pos corner = Pos{-32, 0, -32} + Pos{x, 0, z} * 80;
            if (auto village = townweave.places.villages_at_point(corner)) {
                // The middle of a village has to lie in the chunk that was asked about. Otherwise
                // two chunks could claim the same village, or none would.
                EXPECT_EQ(chunk_corner({village->vx, 0, village->vz}), chunk_corner({corner.x, 0, corner.z}));
                found.push_back(*village);
            }
        }
    EXPECT_GT(found.size(), 100U);
    for (const Village& a : found) {
        // A village may lie in a river, but not in the sea.
        EXPECT_GE(land.engine.terrain.heightmap({a.vx, 0, a.vz}, 1)[0], -3);
        for (const Village& b : found) {
            // Corners of chunks differ by multiples of 80, so more than 160 in x or z means at
            // least 240, which leaves two whole chunks between the villages. The first half of the
            // condition lets a village pass when it meets itself.
            const Pos apart = chunk_corner({a.vx, 0, a.vz}) - chunk_corner({b.vx, 0, b.vz});
            EXPECT_TRUE(&a == &b || std::max(std::abs(apart.x), std::abs(apart.z)) > 2 * 80);
        }
    }
}

TEST_F(TownWeaveTest, ChunksAgreeOnLoneHouses) {
    land.engine.start();
    // Keys the houses by their id, so that the answers for two chunks can be compared whatever
    // order they come in.
    const auto houses = [&](Pos corner) {
        std::map<std::string, Village> houses;
        for (Village& house : townweave.lone_houses.houses_in_mapchunk(corner)) houses[house.id()] = house;
        return houses;
    };
    int shared = 0;
    for (int x = 0; x < 20; ++x) {
        // The two chunks are neighbours in x. Both have to know a house that reaches into both, or
        // one would build its part and the other would leave the rest out.
        const Pos here{-32 + 80 * x, -32, 48}, next = here + Pos{80, 0, 0};
        const auto known = houses(here), known_there = houses(next);
        for (const auto& [id, house] : known) {
            // With x = 0 the next chunk starts at 48, so houses whose middle is at -112 or farther
            // east are compared. The comparison runs one way: houses known there but not here
            // aren't looked at.
            if (house.vx < next.x - 160) continue;  // too far away to reach into the other chunk
            ++shared;
            EXPECT_TRUE(known_there.contains(id)) << id;
        }
    }
    EXPECT_GT(shared, 20);
}

// A house that dams a river splits one water into two that both reach the edge of the square, so
// the count would rise. The count before comes from the heights of the terrain, the count after
// from the nodes that were really built.
TEST_F(TownWeaveTest, LoneHousesLeaveRiversOpen) {
    land.engine.start();
    // Returns how many separate waters in a square of columns reach its edge.
    const auto count_waters = [](const Box& square, const auto& is_water) {
        // The squares passed in are one node high, so each position stands for one column.
        std::set<Pos> columns;
        square.for_each([&](Pos p) {
            if (is_water(p)) columns.insert(p);
        });
        // Each round takes one column that is left and removes everything connected to it, which
        // makes one water per round. A pool that lies wholly inside the square isn't counted, as
        // nothing flows through it.
        int count = 0;
        while (!columns.empty()) {
            bool reaches_edge = false;
            std::vector<Pos> next{columns.extract(columns.begin()).value()};
            while (!next.empty()) {
                const Pos p = next.back();
                next.pop_back();
                reaches_edge = reaches_edge || p.x == square.min.x || p.x == square.max.x || p.z == square.min.z ||
                               p.z == square.max.z;
                // erase returns 1 just for water that wasn't visited yet, so a column is pushed
                // once and the loop ends. Columns that touch only at a corner count as separate
                // waters.
                for (const Pos way : {Pos{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}})
                    if (columns.erase(p + way) != 0) next.push_back(p + way);
            }
            count += reaches_edge;
        }
        return count;
    };
    // Ice counts as water here, so a river that is frozen over isn't taken for a blocked one.
    const NodeSet water{"group:water", "default:ice"};
    int near_water = 0;
    for (int x = 0; x < 10; ++x)
        for (const Village& house : townweave.lone_houses.houses_in_mapchunk({-32 + 400 * x, -32, -32})) {
            // The square reaches one node farther than the size of the house on each side, so its
            // edge lies outside that size. A house of size 16 gets a square with sides of 2 * 17 +
            // 1 = 35 columns.
            const int far = house.vs + 1;
            const Pos corner{house.vx - far, Terrain::WATER_LEVEL, house.vz - far};
            const Box square{corner, corner + Pos{2 * far, 0, 2 * far}};
            const std::vector<int> heights = land.engine.terrain.heightmap(corner, 2 * far + 1);
            const int before = count_waters(square, [&](Pos p) {
                const Pos o = p - corner;
                // The heights are stored row by row, with x running fastest. A column is water
                // when its ground lies below the water level.
                return heights[static_cast<std::size_t>(o.x + (2 * far + 1) * o.z)] < Terrain::WATER_LEVEL;
            });
            if (before == 0) continue;
            // This has to come after the first count and before the look into the store: a house
            // that was announced for the chunk may still be left out when the land is made, and
            // then there is nothing to compare.
            land.engine.terrain.emerge(square);
            if (townweave.villages.find(house.id()) == nullptr) continue;
            ++near_water;
            // Fewer waters than before are allowed, since a house may cover the end of one. More
            // would mean that one was cut.
            EXPECT_LE(
                count_waters(square,
                             [&](Pos p) { return water.table(land.engine.content)[land.engine.map.get(p).id] != 0; }),
                before)
                << house.id();
        }
    EXPECT_GT(near_water, 3);
}

TEST_F(TownWeaveTest, HousesStandAtRoadsThatHangTogether) {
    land.engine.start();
    for (const std::string& type : townweave.buildings.village_types())
        for (const int size : {20, 35, 50}) {
            Village made = village(type, size, 7 * size, -3 * size);
            const std::vector<VillagePlot>& plots = made.to_add_data.bpos;
            std::map<int, VillagePlot> roads;
            for (const VillagePlot& plot : plots)
                if (plot.is_road()) roads[plot.road_nr] = plot;
            // The plots include the roads themselves, so a greater number means that at least one
            // house was placed.
            EXPECT_GT(plots.size(), roads.size()) << type << size;
            // The main road leads to the edge of the level land, and no farther.
            const Box main_road = roads.at(1).area();
            const auto level = [&](int x, int z) { return townweave.places.inside_village_area(x, z, made); };
            // The main road runs along x. At its low end the level land stops between the first
            // and second node of the road, at its high end between max.x - 3 and max.x - 2.
            EXPECT_TRUE(level(main_road.min.x + 1, main_road.min.z)) << type << size;
            EXPECT_FALSE(level(main_road.min.x, main_road.min.z)) << type << size;
            EXPECT_TRUE(level(main_road.max.x - 3, main_road.max.z)) << type << size;
            EXPECT_FALSE(level(main_road.max.x - 2, main_road.max.z)) << type << size;
            for (const VillagePlot& plot : plots) {
                if (plot.is_road()) continue;
                // A house may touch neither another house nor a road. Comparing addresses leaves
                // out the plot itself, which would collide with its own area.
                for (const VillagePlot& other : plots) EXPECT_FALSE(&other != &plot && collide(plot, other));
                // The road is a few steps away from some place in front of the house.
                const Box road = roads.at(plot.road_nr).area().grown(3);
                bool near = false;
                // The side `o` decides which way the front runs: along z for even values, so
                // bsizez places are tried, and along x for odd ones. One place near the road is
                // enough.
                for (int i = 0; i < (plot.o % 2 == 0 ? plot.bsizez : plot.bsizex); ++i) {
                    const Pos front = get_pos_in_front_of_house(plot, i).pos;
                    near = near || road.contains({front.x, plot.pos.y, front.z});
                }
                EXPECT_TRUE(near) << type << size << " side " << plot.o;
            }
            for (const DirtRoad& road : made.to_add_data.dirt_roads)
                for (const VillagePlot& plot : plots) EXPECT_FALSE(collide(road, plot));

            // get_road_list looks the village up by its id, so the village has to be in the store
            // before.
            townweave.villages.add(made);
            // Maps the number of a road to the number of its plot, counted from 1. A value of 3
            // therefore means bpos[2], which is why 1 is subtracted below.
            auto numbers = townweave.roads.get_road_list(made.id());
            EXPECT_EQ(numbers.size(), roads.size());
            // The plots are read from the stored village, not from `made`, because the links
            // between roads are looked for there. The road of each house needs a parent road,
            // while plots that are roads pass unchecked.
            const std::vector<VillagePlot>& linked = townweave.villages.find(made.id())->to_add_data.bpos;
            for (const VillagePlot& plot : linked)
                EXPECT_TRUE(linked[static_cast<std::size_t>(numbers[plot.road_nr]) - 1].parent_road_plot ||
                            plot.is_road())
                    << type << size << " road " << plot.road_nr;
        }
}

TEST_F(TownWeaveTest, NamesFollowFromTheSeedAndTellWhatALoneHouseIs) {
    land.engine.start();
    std::set<std::string> names;
    for (std::uint64_t seed = 0; seed < 50; ++seed) {
        // Two generators with the same seed must lead to the same name, since a name that depended
        // on anything else would differ when a village is planned again.
        Random random(seed), again(seed);
        const std::string name = generate_village_name(random);
        EXPECT_EQ(name, generate_village_name(again));
        EXPECT_TRUE(name[0] >= 'A' && name[0] <= 'Z') << name;
        names.insert(name);
    }
    // A few of the 50 seeds may share a name, but at least 46 names must differ.
    EXPECT_GT(names.size(), 45U);

    Village house;
    house.is_single_house = true;
    house.vs = 16;
    house.village_type = "orvel";
    // Pairs the plan of the building with the beginning of the name expected for it. The same
    // `house` goes through all rounds and keeps its last name, so generate_village has to replace
    // that name each time.
    for (const auto& [plan, beginning] :
         {std::pair{"tower_1_0", "Tower at "}, {"pub_1_0", "Inn at "}, {"", "Abandoned"}}) {
        VillagePlot plot;
        // Stays 999 when no registered building has this plan. Otherwise the loop puts the
        // building's number in its place.
        plot.btype = 999;
        for (const auto& [number, building] : land.buildplan.buildings)
            if (building.entry.scm == plan) plot.btype = number;
        // Drops what the round before planned, so that the plot set next is the only one
        // generate_village finds.
        house.to_add_data = {};
        house.to_add_data.bpos = {plot};
        townweave.layout.generate_village(house);
        EXPECT_TRUE(house.name.starts_with(beginning)) << house.name;
    }
}

TEST_F(TownWeaveTest, TheStoreKeepsWhatOthersWriteAndWhatDoesNotRead) {
    const std::string file = "tw_all_villages.data";
    Files& files = land.engine.files;
    // Puts a field that the store doesn't know at each level: beside the villages, in a village,
    // in a plot, in a bed, in a workplace and in a dirt road. Each has to survive reading and
    // saving.
    files.write(file, R"(return {note = "x", ["5:7"] = {vs = 20, vx = 5, vz = 7, nr = 1, visitors = {"alice"}, )"
                      R"(to_add_data = {bpos = {{btype = 3, rent = 5, beds = {{bnr = 1, mood = "well"}}, )"
                      R"(workplaces = {{tool = "saw"}}}}, dirt_roads = {{lamps = 2}}}}})");
    VillageStore store(files);
    // The text under "note" must not be counted as a village. The check is an ASSERT because the
    // next line uses the pointer to the village without testing it.
    ASSERT_EQ(store.anz_villages(), 1);
    store.change("5:7")->name = "Ham";
    store.save_data();
    const Value stored = *Value::parse(*files.read(file));
    EXPECT_EQ(*stored["note"].text(), "x");
    EXPECT_EQ(*stored["5:7"]["name"].text(), "Ham");
    // Lists in a Value are counted from 1, as in the Lua tables of the file.
    EXPECT_EQ(*stored["5:7"]["visitors"][1].text(), "alice");
    const Value &plans = stored["5:7"]["to_add_data"], &plot = plans["bpos"][1];
    EXPECT_EQ(plot["rent"].number(), 5);
    EXPECT_EQ(*plot["beds"][1]["mood"].text(), "well");
    EXPECT_EQ(*plot["workplaces"][1]["tool"].text(), "saw");
    EXPECT_EQ(plans["dirt_roads"][1]["lamps"].number(), 2);

    // A file that can't be parsed gives an empty store, and its text is copied to a second file
    // first. Without the copy, the next save would write over all that was in it.
    files.write(file, "return {");
    EXPECT_EQ(VillageStore(files).anz_villages(), 0);
    EXPECT_EQ(files.read(file + ".damaged"), "return {");
}

TEST_F(TownWeaveTest, WaterInHousesIsRiverWater) {
    Random random(1);
    const ReplacementList list = townweave.materials.get_replacement_list("orvel", random);
    // at() throws when the list has no entry for this node, so a missing replacement fails the
    // case too.
    EXPECT_EQ(land.buildplan.replacements.get_replacement_table(list).at("default:water_source"),
              "default:river_water_source");
}

TEST_F(TownWeaveTest, TypesNeedTheirPackages) {
    const auto add = [&](const std::string& package) {
        return townweave.types.add_village_type({.name = "ham", .min = 5, .max = 9, .mods = {package}});
    };
    // Whether a package is there can't be judged by its nodes, since this one has none. A type
    // whose package is missing is refused.
    EXPECT_TRUE(add("seasons")) << "it registers no node";
    EXPECT_FALSE(add("ghosts"));
}

// Numbers that are out of range aren't used for any calculation, and the damaged village stays in the file as it is.
TEST_F(TownWeaveTest, TheStoreLeavesDamagedVillagesUnread) {
    Files& files = land.engine.files;
    // The first damaged text goes to the plain name, the later ones to names with a number:
    // ".damaged", ".damaged2", ".damaged3". The files of earlier rounds stay, so each round also
    // shows that no older copy is written over.
    std::string kept = "tw_all_villages.data.damaged";
    int copies = 1;
    // Each entry has a value that is out of range at another place: size, position, number,
    // height, plot, dirt road or bed. In the one with x = 2147483647 and bsizex = 9, adding the
    // two would overflow a 32-bit int.
    for (const char* entry :
         {R"(["5:7"] = {vs = 2000000000, vx = 5, vz = 7})", R"(["2000000000:7"] = {vs = 20, vx = 2000000000, vz = 7})",
          R"(["5:7"] = {vs = 20, vx = 5, vz = 7, nr = 2147483647})",
          R"(["5:7"] = {vs = -1, vx = 5, vz = 7, optimal_height = 2147483647})",
          R"(["5:7"] = {vs = 20, vx = 5, vz = 7, to_add_data = {bpos = {{x = 2147483647, bsizex = 9}}}})",
          R"(["5:7"] = {vs = 20, vx = 5, vz = 7, to_add_data = {bpos = {{bsizez = 2147483647}}}})",
          R"(["5:7"] = {vs = 20, vx = 5, vz = 7, to_add_data = {dirt_roads = {{z = -2147483648}}}})",
          R"(["5:7"] = {vs = 20, vx = 5, vz = 7, to_add_data = {bpos = {{beds = {{x = 2147483647}}}}}})"}) {
        const std::string text = std::string("return {") + entry + "}";
        files.write("tw_all_villages.data", text);
        VillageStore store(files);
        EXPECT_EQ(store.find("5:7"), nullptr) << entry;
        // The village has to be hidden from each way of searching, not just from find, or its
        // numbers would still get into calculations.
        EXPECT_TRUE(store.by_number().empty() && store.around({5, 0, 7}).empty()) << entry;
        // A summary may still exist for a damaged village, but it must not hand on a height.
        const VillageSummary* summary = store.summary("5:7");
        EXPECT_TRUE(summary == nullptr || !summary->optimal_height) << entry;
        // The copy holds the text of the damaged entry alone, without the "return {" around it.
        EXPECT_EQ(files.read(kept), entry);
        kept = "tw_all_villages.data.damaged" + std::to_string(++copies);
        // Adding a sound village and saving writes the whole file anew. The damaged entry has to
        // come out of that unchanged, though the store never offered it as a village.
        Village other;
        other.vs = 20;
        store.add(other);
        store.save_data();
        const Value stored = *Value::parse(*files.read("tw_all_villages.data"));
        const Value before = *Value::parse(text);
        const auto& [id, damaged] = *before.entries().begin();
        EXPECT_EQ(stored[std::get<std::string>(id)], damaged);
    }
}

// Reading goes on after a damaged entry, and even a file that was cut off gives back the villages
// before the cut.
TEST_F(TownWeaveTest, OneDamagedVillageCostsNoOther) {
    Files& files = land.engine.files;
    const auto village = [](int x) {
        Village village;
        village.vx = x;
        village.vs = 20;
        return village;
    };
    const std::string damaged = R"(["2:0"] = {vx = 2, vs = 20, nr = 3, to_add_data = {bpos = {{bsizex = -1}}}})";
    const std::string whole = R"(return {["1:0"] = {vx = 1, vs = 20, nr = 1}, )" + damaged;
    // The first ending closes the table properly. The second breaks off inside a third village, as
    // when writing was interrupted.
    for (const char* end : {"}", R"(, ["3:0"] = {vx = 3, v)"}) {
        files.write("tw_all_villages.data", whole + end);
        VillageStore store(files);
        EXPECT_EQ(store.find("1:0")->nr, 1) << end;
        EXPECT_EQ(store.find("2:0"), nullptr) << end;
        // The number 3 still belongs to the damaged village, although find doesn't return it.
        // Counting only the readable villages would give 2 here, and later two villages could
        // share a number.
        EXPECT_EQ(store.add(village(9)).nr, 4) << end;
        EXPECT_EQ(store.add(village(2)).nr, 3) << "planned anew, it keeps its number";
        EXPECT_EQ(store.add(village(10)).nr, 5) << end;
        // These are the villages at x = 1, 2, 9 and 10. The one that was cut off at x = 3 doesn't
        // count.
        EXPECT_EQ(store.around({2, 0, 0}).size(), 4U) << end;
    }
}

// Villages at the edge of the world reach beyond it, and some that lie outside reach into it.
TEST_F(TownWeaveTest, VillagesAtTheEdgeOfTheWorldAreKept) {
    Files& files = land.engine.files;
    for (const int x : {WORLD_LIMIT - 5, WORLD_LIMIT + 100}) {
        Village village;
        village.vx = x;
        village.vs = 80;
        VillagePlot plot;
        // The plot and its bed lie beyond the limit in both rounds, at WORLD_LIMIT + 55 and
        // WORLD_LIMIT + 160. The checks for damaged numbers therefore can't simply use the limit
        // of the world.
        plot.pos = {x + 60, 2, 0};
        plot.beds.push_back({.pos = plot.pos});
        village.to_add_data.bpos = {plot};
        VillageStore store(files);
        store.add(village);
        store.save_data();
        // A new store reads the file again, so this tests the checks made while reading and not
        // what `store` still holds in memory.
        EXPECT_NE(VillageStore(files).find(village.id()), nullptr) << x;
    }
}

TEST_F(TownWeaveTest, BuildingsKeepTheirNumbersAndShares) {
    Buildings& buildings = townweave.buildings;
    townweave.types.add_village_type({.name = "ham", .min = 5, .max = 9});
    const auto add = [&](const char* plan, double weight) {
        return buildings.add_building({.scm = plan, .vxp_path = "townweave/schems/", .weight = {{"ham", weight}}});
    };
    // Returns the number of the building with this plan, or 0 when there is none.
    const auto number = [&](const std::string& plan) {
        for (const auto& [number, building] : land.buildplan.buildings)
            if (building.entry.scm == plan) return number;
        return 0;
    };
    const int well = number("well"), lamp = number("lamp");
    // Adding a known plan again gives it a weight for another type and keeps its number. Stored
    // plots refer to buildings by number, so a new one would turn them into other houses.
    EXPECT_TRUE(add("well", 1));
    EXPECT_TRUE(add("lamp", 0.2));
    EXPECT_FALSE(add("nowhere", 1));
    EXPECT_FALSE(buildings.add_building({.scm = "well", .vxp_path = "townweave/schems/", .weight = {{"single", 1}}}));
    EXPECT_EQ(number("well"), well);
    EXPECT_EQ(number("lamp"), lamp);
    land.engine.start();
    const auto at = [&](int weight) { return buildings.at_weight("ham", weight); };
    // The weights are spread over the numbers 1 to 3000. The lamp has 0.2 of 1.2 in all, which
    // gives 3000 / 6 = 500 numbers, and the well gets the other 2500, from 501 on.
    EXPECT_EQ(at(1), lamp);
    EXPECT_EQ(at(500), lamp);
    EXPECT_EQ(at(501), well);
    EXPECT_EQ(at(3000), well);
    EXPECT_EQ(buildings.at_weight("ghosts", 1), std::nullopt);
}

TEST_F(TownWeaveTest, GroundTakesTheHeightOfAVillage) {
    land.engine.start();
    const VillageGround ground(land.engine.content, land.buildplan);
    // Each row gives the old ground, the height wanted and the nodes expected around the new
    // surface. `level` is passed on as it is, and the rows without it are the ones that keep a
    // plant or lie under water.
    const struct {
        const char* what;
        const char* surface;
        int old_height, height;
        bool level;
        std::vector<const char*> layers;  // downwards, from one node above the new ground
    } rows[] = {
        {"lower",
         "default:dirt_with_grass",
         20,
         12,
         true,
         {"air", "default:dirt_with_grass", "default:dirt", "default:stone"}},
        {"higher",
         "default:dirt_with_grass",
         3,
         12,
         true,
         {"air", "default:dirt_with_grass", "default:dirt", "default:stone", "default:stone"}},
        {"sand",
         "default:desert_sand",
         3,
         12,
         true,
         {"air", "default:desert_sand", "default:desert_sand", "default:desert_stone"}},
        {"its plant comes along",
         "default:dirt_with_grass",
         5,
         4,
         false,
         {"default:grass_3", "default:dirt_with_grass"}},
        {"into the sea", "default:sand", 5, -2, false, {"default:water_source", "default:sand", "default:sand"}},
        {"in a river", "default:sand", -6, -3, false, {"default:river_water_source", "default:sand", "default:sand"}},
        {"above the chunk", "default:dirt_with_grass", 40, 60, true, {}},
    };
    const Box column{{0, -32, 0}, {0, 47, 0}};
    const auto id = [&](const char* name) { return land.engine.content.id(name); };
    for (const auto& row : rows) {
        VoxelBuffer buffer(column);
        // Builds the old land from below: stone, one dirt, the surface, then river water up to the
        // water level. The water is tested before the plant, so a ground at -6 gets no grass on
        // it. The leaves four nodes above the surface stand for remains that have to go.
        for (Pos p = column.min; p.y <= column.max.y; ++p.y)
            buffer.set(p, p.y < row.old_height - 1      ? id("default:stone")
                          : p.y < row.old_height        ? id("default:dirt")
                          : p.y == row.old_height       ? id(row.surface)
                          : p.y <= Terrain::WATER_LEVEL ? id("default:river_water_source")
                          : p.y == row.old_height + 1   ? id("default:grass_3")
                          : p.y == row.old_height + 4   ? id("default:leaves")
                                                        : AIR);
        Random random(1);
        ground.lower_or_raise_terrain_at_point(
            buffer, column, {.old_height = row.old_height, .height = row.height, .level = row.level}, random);
        // Starts one node above the new ground and goes down by one with each layer read. The
        // message adds 1 again to name the node that was compared.
        int y = row.height + 1;
        for (const char* expected : row.layers)
            EXPECT_EQ(land.engine.content.name(buffer.get({0, y--, 0}).id), expected) << row.what << " at " << y + 1;
        // There are no holes in the ground, and nothing of the old land is left above it.
        for (y = std::min(row.height, 47); y > row.height - 30 && y >= -32; --y)
            EXPECT_NE(buffer.get({0, y, 0}).id, AIR) << row.what << " at " << y;
        // The node right above the ground was checked with the layers, as it may hold a plant.
        // With a height of 60 this loop doesn't run, because the column ends at 47.
        for (y = row.height + 2; y <= 47; ++y)
            EXPECT_TRUE(buffer.get({0, y, 0}).id == AIR || y <= Terrain::WATER_LEVEL) << row.what << " at " << y;
    }
}

TEST_F(TownWeaveTest, SaplingsAreTreesAtOnce) {
    land.engine.start();
    const VillageTrees trees(land.engine.content, land.default_);
    const auto id = [&](const char* name) { return land.engine.content.id(name); };
    for (const auto& [sapling, trunk] : {std::pair{"default:sapling", "default:tree"},
                                         {"default:junglesapling", "default:jungletree"},
                                         {"default:pine_sapling", "default:pine_tree"},
                                         {"default:acacia_sapling", "default:acacia_tree"},
                                         {"default:aspen_sapling", "default:aspen_tree"}}) {
        VoxelBuffer buffer({{-8, 0, -8}, {8, 24, 8}});
        // With air everywhere, each other node counted below comes from the tree.
        std::fill(buffer.ids.begin(), buffer.ids.end(), AIR);
        buffer.set({0, 1, 0}, id(sapling));
        Random random(1);
        EXPECT_TRUE(trees.grow_a_tree(buffer, {0, 1, 0}, id(sapling), false, random)) << sapling;
        // The trunk has to take the place of the sapling itself, or the tree would stand on a
        // sapling that could grow once more.
        EXPECT_EQ(buffer.get({0, 1, 0}).id, id(trunk)) << sapling;
        EXPECT_GT(std::count_if(buffer.ids.begin(), buffer.ids.end(), [](NodeId node) { return node != AIR; }), 30);
        EXPECT_FALSE(trees.grow_a_tree(buffer, {0, 1, 0}, id("default:grass_1"), false, random));
    }
}

TEST_F(TownWeaveTest, WaysFollowTheRoads) {
    Village made;
    made.vs = 20;
    const auto add = [&](Pos pos, int size_x, int size_z, int btype, int road) {
        VillagePlot plot;
        plot.pos = pos;
        plot.bsizex = size_x;
        plot.bsizez = size_z;
        plot.btype = btype;
        plot.road_nr = road;
        made.to_add_data.bpos.push_back(plot);
    };
    // The main road covers x 0 to 39 and z 0 to 3. Road 2 leaves it towards higher z at x 10 to
    // 12, road 3 towards lower z at x 30 to 32, and the house stands beside road 3.
    add({0, 4, 0}, 40, 4, Plot::ROAD, 1);
    add({10, 4, 4}, 3, 20, Plot::ROAD, 2);
    add({30, 4, -20}, 3, 20, Plot::ROAD, 3);
    add({34, 4, -18}, 6, 6, 1, 3);
    townweave.villages.add(made);
    // Plots are counted from 1, so 4 is the house. The way goes down road 2 to the main road at z
    // = 3, along it to x = 30, down road 3 to z = -14 and across to the house. Its y is 5, one
    // above the roads.
    const auto way = townweave.roads.get_path_from_pos_to_plot_via_roads(made.id(), {12, 5, 20}, 4);
    ASSERT_TRUE(way);
    EXPECT_EQ(*way, (std::vector<Pos>{{12, 5, 20}, {12, 5, 3}, {30, 5, 3}, {30, 5, -14}, {34, 5, -14}}));
    // The two failures differ: a start that lies on no plot gives nullopt, while a plot that
    // doesn't exist gives an empty way.
    EXPECT_EQ(townweave.roads.get_path_from_pos_to_plot_via_roads(made.id(), {20, 5, 20}, 4), std::nullopt);
    EXPECT_EQ(townweave.roads.get_path_from_pos_to_plot_via_roads(made.id(), {12, 5, 20}, 9), std::vector<Pos>{});
}

// Returns the leaves in a box that aren't connected to any trunk.
std::vector<Pos> loose_leaves(const Map& map, Box box) {
    // Looks 8 nodes farther than asked, so that leaves in the box can be held by a trunk outside
    // it.
    const Box around = box.grown(8);
    const std::vector<Pos> leaves = map.find_in(around, {"group:leafdecay"});
    std::set<Pos> loose(leaves.begin(), leaves.end());
    std::vector<Pos> held = map.find_in(around, {"group:tree"});
    while (!held.empty()) {
        const Pos next = held.back();
        held.pop_back();
        // Spreads from the trunks through leaves that touch, also at edges and corners. A leaf
        // that is reached leaves `loose` and holds its own neighbours in turn, so each is handled
        // once.
        Box::around(next, 1).for_each([&](Pos p) {
            if (loose.erase(p) > 0) held.push_back(p);
        });
    }
    // Leaves in the margin may belong to trunks beyond it, so nothing can be said about them.
    std::erase_if(loose, [&](Pos p) { return !box.contains(p); });
    return {loose.begin(), loose.end()};
}

// Makes the chunks around the nearest village in one order and in the reverse one. Only the chunk where players start
// comes first both times.
TEST(TownWeaveLand, IsTheSameInWhateverOrderItIsMade) {
    std::vector<std::map<Pos, Node>> built;
    for (const bool backwards : {false, true}) {
        // Each round needs a folder of its own, or the second would load the land that the first
        // one made.
        const TemporaryFolder folder;
        Land land(folder.path);
        land.engine.start();
        const Pos start = node_at(land.engine.players.start_place());
        const Village& village = land.first_village();
        std::vector<std::pair<int, int>> chunks;
        for (int x = -1; x <= 1; ++x)
            for (int z = -1; z <= 1; ++z) chunks.emplace_back(start.x + 80 * x, start.z + 80 * z);
        if (backwards) std::reverse(chunks.begin(), chunks.end());
        for (const auto& [x, z] : chunks) land.emerge(x, z);

        const int x = village.vx, z = village.vz, far = village.vs;
        // A tree that crosses into a chunk made earlier or later must be whole, so no leaves may
        // be left without a trunk.
        EXPECT_EQ(loose_leaves(land.engine.map, {{x - far, 0, z - far}, {x + far, 40, z + far}}), std::vector<Pos>{});

        // Collects the nodes on the plots by position. Air is left out, so a node that is missing
        // in one round shows up as a missing key when the two maps are compared.
        std::map<Pos, Node>& nodes = built.emplace_back();
        for (const VillagePlot& plot : village.to_add_data.bpos) {
            const BuildingRecord* building = land.townweave.buildings.find(plot.btype);
            // Plots without a building, such as roads, are compared two nodes high: the surface
            // and what lies on it.
            const int height = building == nullptr ? 2 : building->plan.size.y;
            Box{plot.pos, plot.pos + Pos{plot.bsizex - 1, height - 1, plot.bsizez - 1}}.for_each([&](Pos p) {
                if (const Node node = land.engine.map.get(p); node.id != AIR) nodes[p] = node;
            });
        }
        EXPECT_GT(nodes.size(), 1000U);
    }
    EXPECT_EQ(built[0], built[1]);
}

TEST(TownWeaveLand, StaysAsPlayersLeftIt) {
    const TemporaryFolder folder;
    std::string file;
    Pos changed;
    {
        // The block destroys the first land before the second one opens the same folder.
        Land land(folder.path);
        land.engine.start();
        const Pos start = node_at(land.engine.players.start_place());
        // The last columns of the chunk, into which trees of the next chunk may reach, are filled with layers of cobble
        // and air.
        const Pos corner = chunk_corner(start);
        const Box edge{{corner.x + 72, 0, corner.z}, {corner.x + 79, 40, corner.z + 79}};
        const NodeId cobble = land.engine.content.id("default:cobble");
        // Cobble lies at even heights and air at odd ones, so the check can tell a node that was
        // replaced from one that was put into free space.
        edge.for_each([&](Pos p) { land.engine.map.set(p, p.y % 2 == 0 ? Node(cobble) : Node(AIR)); });
        land.emerge(start.x + 80, start.z);
        int hanging = 0;
        edge.for_each([&](Pos p) {
            const NodeId id = land.engine.map.get(p).id;
            EXPECT_TRUE(p.y % 2 != 0 || id == cobble);
            hanging += p.y % 2 != 0 && id != AIR;
        });
        // Leaves of the next chunk may fill some of the air, but not much: the odd layers hold 20
        // * 8 * 80 = 12800 nodes.
        EXPECT_LT(hanging, 200);
        changed = edge.min;
        // Saving has to come before the read, so that the file holds the state the second land
        // will find.
        land.engine.save();
        file = *land.engine.files.read("tw_all_villages.data");
    }
    // After a restart, villages have the same names, numbers and layout.
    Land land(folder.path);
    land.engine.start();
    // Nothing is loaded here yet. The cobble found after emerge therefore comes from the saved
    // map, as newly made land wouldn't have it.
    EXPECT_EQ(land.engine.map.name(changed), "ignore");
    land.engine.terrain.emerge({changed, changed});
    EXPECT_EQ(land.engine.map.name(changed), "default:cobble");
    // Nothing is altered through change, so the next save must give the same text, character by
    // character.
    land.townweave.villages.change(land.first_village().id());
    land.engine.save();
    EXPECT_EQ(*land.engine.files.read("tw_all_villages.data"), file);
}

// Players dig shafts, pour lava and build towers where the game begins.
TEST(TownWeaveLand, WhoArrivesStandsInSafety) {
    const TemporaryFolder folder;
    Land land(folder.path, 1, "bare");
    land.engine.start();
    constexpr Pos FEET{0, 9, 0}, STREET = FEET.below();
    const Box wide = Box::around(FEET, 6);
    // Nodes are centred on whole numbers, so the upper face of the street at y = 8 is 8.5. Where
    // the middle is blocked or harmful, the nearest free column is expected: lava reaches from -1
    // to 1, which gives -2. When everything near is filled up to y = 15, the place is on top, at
    // 15.5.
    const struct {
        const char* what;
        std::vector<std::pair<Box, const char*>> changes;
        Vec place;
    } rows[] = {
        {"a street", {}, {0, 8.5, 0}},
        {"snow on it", {{{FEET, FEET}, "default:snow"}}, {0, 9.5, 0}},
        {"a shaft", {{{STREET.below(9), STREET}, "air"}}, {-1, 8.5, 0}},
        {"under an open hatch",
         {{{STREET.below(9), STREET}, "air"}, {{STREET, STREET}, "doors:trapdoor_open"}},
         {-1, 8.5, 0}},
        {"lava", {{Box::around(FEET, 1), "default:lava_source"}}, {-2, 8.5, 0}},
        {"water", {{Box::around(FEET, 1), "default:water_source"}}, {-2, 8.5, 0}},
        {"a tower", {{{FEET, FEET.above(9)}, "default:cobble"}}, {-1, 8.5, 0}},
        {"no place near", {{wide, "default:cobble"}}, {0, 15.5, 0}},
    };
    const auto fill = [&](const Box& box, const char* name) {
        box.for_each([&](Pos pos) { land.engine.map.set(pos, land.engine.content.id(name)); });
    };
    // The land is made before it is changed, so that making it later can't write over the nodes
    // set below.
    land.engine.terrain.emerge(wide.grown(9));
    for (const auto& row : rows) {
        fill({wide.min, {wide.max.x, STREET.y - 1, wide.max.z}}, "default:stone");
        fill({{wide.min.x, STREET.y, wide.min.z}, {wide.max.x, STREET.y, wide.max.z}}, "townweave:road");
        // Clears up to y = 15 + 4 = 19, as the tower of an earlier row reaches 18. The changes of
        // a row come after this reset, so no row sees what another one left.
        fill({{wide.min.x, FEET.y, wide.min.z}, wide.max.above(4)}, "air");
        for (const auto& [box, name] : row.changes) fill(box, name);
        EXPECT_EQ(land.townweave.room_to_stand(FEET), row.place) << row.what;
    }
}

// Once another village was found, a planned one may be left out, as the nearest one is here.
TEST(TownWeaveLand, PlayersStartInAVillageThatStands) {
    const TemporaryFolder folder;
    // The second argument is larger than 32 bits can hold, so it has to be passed on without being
    // cut.
    Land land(folder.path, 300'000'000'000);
    land.engine.start();
    Village other;
    // This village is stored before the start place is asked for, so the store isn't empty when
    // the first village is chosen.
    other.vs = 20;
    other.vx = 5000;
    land.townweave.villages.add(other);
    const Pos start = node_at(land.engine.players.start_place());
    // The id of a village is made of its x and z, so this finds one only if the player starts
    // exactly at the middle of a village that was really stored.
    EXPECT_NE(land.townweave.villages.find(fmt::format("{}:{}", start.x, start.z)), nullptr) << position_text(start);
}

// The first village has a type and a height of its own, which others wouldn't get at its place.
TEST(TownWeaveLand, ADamagedFirstVillageIsPlannedAnewAsItWas) {
    // Puts the type, the size and each plot with its building and place into one text, so that two
    // plans can be compared at once and a difference can be read in the message.
    const auto outline = [](const Village& village) {
        std::string text = fmt::format("{} of size {}:", village.village_type, village.vs);
        for (const VillagePlot& plot : village.to_add_data.bpos)
            text += fmt::format(" {} at {}", plot.btype, position_text(plot.pos));
        return text;
    };
    const TemporaryFolder folder;
    std::string id, before;
    Pos start;
    {
        Land land(folder.path);
        land.engine.start();
        start = node_at(land.engine.players.start_place());
        id = land.first_village().id();
        Village& village = *land.townweave.villages.change(id);
        before = outline(village);
        // A negative size counts as damage when the file is read again. The outline was taken
        // before, so it describes the sound plan.
        village.to_add_data.bpos.front().bsizex = -1;
        Village other;
        other.vs = 20;
        other.vx = 5000;
        land.townweave.villages.add(other);
    }
    Land land(folder.path);
    land.engine.start();
    // First makes sure that the damaged village wasn't read. Otherwise the comparison at the end
    // would just look at the old plan again.
    EXPECT_EQ(land.townweave.villages.find(id), nullptr);
    // Making a chunk beside the start has the village planned anew.
    land.emerge(start.x + 80, start.z);
    ASSERT_NE(land.townweave.villages.find(id), nullptr);
    EXPECT_EQ(outline(*land.townweave.villages.find(id)), before);
}

}  // namespace hearthvale
