#include "mods/townweave/townweave.h"

#include <set>

#include "engine/engine.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/cottages/cottages.h"
#include "mods/doors/doors.h"
#include "mods/farming/farming.h"
#include "mods/game_test.h"
#include "mods/player_api/player_api.h"
#include "mods/stairs/stairs.h"
#include "mods/townweave/namegen.h"

namespace hearthvale {
namespace {

// A world with villages, as far as these packages build them.
struct Land {
    explicit Land(const std::filesystem::path& folder, std::uint64_t seed = 1, const std::string& generator = "hills")
        : engine({.world = folder, .seed = seed, .generator = generator, .scripted = true}, {}) {}
    ~Land() { engine.stop(); }

    void emerge(int x, int z) { engine.terrain.emerge({{x, 0, z}, {x, 0, z}}); }

    Engine engine;
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Stairs stairs{engine};
    Doors doors{engine, default_};
    Farming farming{engine, stairs};
    Cottages cottages{engine, default_, stairs};
    BuildPlan buildplan{engine, farming};
    TownWeave townweave{engine, buildplan, default_};
};

struct TownWeaveTest : testing::Test {
    const TemporaryFolder folder;
    Land land{folder.path};
    TownWeave& townweave = land.townweave;

    // A village of a type, planned.
    Village village(const std::string& type, int size, int x = 0, int z = 0) const {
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
    const auto bseed = [&](int x, int z) { return static_cast<std::int64_t>(places.get_bseed({x, 9, z})); };
    EXPECT_EQ(bseed(-32, -32), -311);
    EXPECT_EQ(bseed(48, 48), 465);
    EXPECT_EQ(bseed(-32, 48), 456);
    EXPECT_EQ(static_cast<std::int64_t>(places.get_bseed2({-32, -32, -32})), -169);

    Village village;
    village.vs = 20;
    for (const auto& [distance, value] : {std::pair{0, -40.0}, {28, 38.4}, {29, 44.1}, {35, 82.5}, {45, 162.5}})
        EXPECT_DOUBLE_EQ(VillagePlaces::get_vn(0, distance, 0, village), value);
}

TEST_F(TownWeaveTest, VillagesKeepAwayFromEachOtherAndFromWater) {
    land.engine.start();
    std::vector<Village> found;
    for (int x = -60; x < 60; ++x)
        for (int z = -60; z < 60; ++z) {
            const Pos corner = Pos{-32, 0, -32} + Pos{x, 0, z} * 80;
            if (auto village = townweave.places.villages_at_point(corner)) {
                EXPECT_EQ(chunk_corner({village->vx, 0, village->vz}), chunk_corner({corner.x, 0, corner.z}));
                found.push_back(*village);
            }
        }
    EXPECT_GT(found.size(), 100U);
    for (const Village& a : found) {
        // A river may run there, but not the sea.
        EXPECT_GE(land.engine.terrain.heightmap({a.vx, 0, a.vz}, 1)[0], -3);
        for (const Village& b : found) {
            const Pos apart = chunk_corner({a.vx, 0, a.vz}) - chunk_corner({b.vx, 0, b.vz});
            EXPECT_TRUE(&a == &b || std::max(std::abs(apart.x), std::abs(apart.z)) > 2 * 80);
        }
    }
}

TEST_F(TownWeaveTest, ChunksAgreeOnLoneHouses) {
    land.engine.start();
    const auto houses = [&](Pos corner) {
        std::map<std::string, Village> houses;
        for (Village& house : townweave.lone_houses.houses_in_mapchunk(corner)) houses[house.id()] = house;
        return houses;
    };
    int shared = 0;
    for (int x = 0; x < 20; ++x) {
        const Pos here{-32 + 80 * x, -32, 48}, next = here + Pos{80, 0, 0};
        const auto known = houses(here), known_there = houses(next);
        for (const auto& [id, house] : known) {
            if (house.vx < next.x - 160) continue;  // too far away for the other
            ++shared;
            EXPECT_TRUE(known_there.contains(id)) << id;
        }
    }
    EXPECT_GT(shared, 20);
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
            EXPECT_GT(plots.size(), roads.size()) << type << size;
            for (const VillagePlot& plot : plots) {
                if (plot.is_road()) continue;
                for (const VillagePlot& other : plots) EXPECT_FALSE(&other != &plot && collide(plot, other));
                // From its front it is a few steps to the road.
                const Pos front = get_pos_in_front_of_house(plot).pos;
                EXPECT_TRUE(roads.at(plot.road_nr).area().grown(3).contains({front.x, plot.pos.y, front.z}))
                    << type << size << " side " << plot.o;
            }
            for (const DirtRoad& road : made.to_add_data.dirt_roads)
                for (const VillagePlot& plot : plots) EXPECT_FALSE(collide(road, plot));

            townweave.villages.add(made);
            auto numbers = townweave.roads.get_road_list(made.id());
            EXPECT_EQ(numbers.size(), roads.size());
            const std::vector<VillagePlot>& linked = townweave.villages.find(made.id())->to_add_data.bpos;
            for (const VillagePlot& plot : linked)
                EXPECT_TRUE(linked[static_cast<std::size_t>(numbers[plot.road_nr]) - 1].parent_road_plot || plot.is_road())
                    << type << size << " road " << plot.road_nr;
        }
}

TEST_F(TownWeaveTest, NamesFollowFromTheSeedAndTellWhatALoneHouseIs) {
    land.engine.start();
    std::set<std::string> names;
    for (std::uint64_t seed = 0; seed < 50; ++seed) {
        Random random(seed), again(seed);
        const std::string name = generate_village_name(random);
        EXPECT_EQ(name, generate_village_name(again));
        EXPECT_TRUE(name[0] >= 'A' && name[0] <= 'Z') << name;
        names.insert(name);
    }
    EXPECT_GT(names.size(), 45U);

    Village house;
    house.is_single_house = true;
    house.vs = 16;
    house.village_type = "orvel";
    for (const auto& [plan, beginning] : {std::pair{"tower_1_0", "Tower at "}, {"pub_1_0", "Inn at "}, {"", "Abandoned"}}) {
        VillagePlot plot;
        plot.btype = 999;
        for (const auto& [number, building] : land.buildplan.buildings)
            if (building.entry.scm == plan) plot.btype = number;
        house.to_add_data = {};
        house.to_add_data.bpos = {plot};
        townweave.layout.generate_village(house);
        EXPECT_TRUE(house.name.starts_with(beginning)) << house.name;
    }
}

// The chunks around the nearest village, all but the first in either order.
TEST(TownWeaveLand, IsTheSameInWhateverOrderItIsMade) {
    std::vector<std::map<Pos, Node>> built;
    for (const bool backwards : {false, true}) {
        const TemporaryFolder folder;
        Land land(folder.path);
        land.engine.start();
        const Pos start = node_at(land.engine.players.start_place());
        const Village* village = land.townweave.villages.by_number().front();
        std::vector<std::pair<int, int>> chunks;
        for (int x = -1; x <= 1; ++x)
            for (int z = -1; z <= 1; ++z) chunks.emplace_back(start.x + 80 * x, start.z + 80 * z);
        if (backwards) std::reverse(chunks.begin(), chunks.end());
        for (const auto& [x, z] : chunks) land.emerge(x, z);

        std::map<Pos, Node>& nodes = built.emplace_back();
        for (const VillagePlot& plot : village->to_add_data.bpos) {
            const BuildingRecord* building = land.townweave.buildings.find(plot.btype);
            const int height = building == nullptr ? 2 : building->plan.size.y;
            Box{plot.pos, plot.pos + Pos{plot.bsizex - 1, height - 1, plot.bsizez - 1}}.for_each([&](Pos p) {
                if (const Node node = land.engine.map.get(p); node.id != AIR) nodes[p] = node;
            });
        }
        EXPECT_GT(nodes.size(), 5000U);
    }
    EXPECT_EQ(built[0], built[1]);
}

TEST(TownWeaveLand, StaysAsPlayersLeftIt) {
    const TemporaryFolder folder;
    std::string file;
    Pos changed;
    {
        Land land(folder.path);
        land.engine.start();
        const Pos start = node_at(land.engine.players.start_place());
        // Everything in the chunk's last columns, into which trees of the neighbour may hang.
        const Pos corner = chunk_corner(start);
        const Box edge{{corner.x + 72, 0, corner.z}, {corner.x + 79, 40, corner.z + 79}};
        const NodeId cobble = land.engine.content.id("default:cobble");
        edge.for_each([&](Pos p) { land.engine.map.set(p, p.y % 2 == 0 ? Node(cobble) : Node(AIR)); });
        land.emerge(start.x + 80, start.z);
        int hanging = 0;
        edge.for_each([&](Pos p) {
            const NodeId id = land.engine.map.get(p).id;
            EXPECT_TRUE(p.y % 2 != 0 || id == cobble);
            hanging += p.y % 2 != 0 && id != AIR;
        });
        EXPECT_LT(hanging, 200);
        changed = edge.min;
        land.engine.save();
        file = *land.engine.files.read("tw_all_villages.data");
    }
    // A restart keeps names, numbers and layout.
    Land land(folder.path);
    land.engine.start();
    EXPECT_EQ(land.engine.map.name(changed), "ignore");
    land.engine.terrain.emerge({changed, changed});
    EXPECT_EQ(land.engine.map.name(changed), "default:cobble");
    land.townweave.villages.change(land.townweave.villages.by_number().front()->id());
    land.engine.save();
    EXPECT_EQ(*land.engine.files.read("tw_all_villages.data"), file);
}

}  // namespace hearthvale
