// Tests the people of villages and what is shown about them.
#include <set>

#include "engine/world/block_actions.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"
#include "mods/townweave/townweave_test.h"

namespace hearthvale {
namespace {

using Gender = Inhabitant::Gender;

// Checks that villages are filled with fitting people, that those people find their way out and
// back, and that the map's labels name them. The fixture starts a game in a temporary folder after
// adjusting a few buildings, and found_villages then lays out many villages and lone houses and
// assigns their people. Tests with this fixture walk over all plots and compare each person with
// the house, the workplace and the family. The tests of labels instead open the same folder twice
// in a row, to see what survives a restart. The folder is declared before the land, so it is
// destroyed after it.
struct PeopleTest : testing::Test {
    PeopleTest() {
        for (auto& [number, building] : land.buildplan.buildings) {
            // The game has no castle, so a house of lumberjacks becomes one.
            if (building.entry.scm == "lumberjack_bunkhouse") building.entry.typ = "castle";
            // In the game, chateaus are so rare that there may be none among the lone houses.
            if (building.entry.scm == "chateau") building.entry.weight = {{"chateau", 1}, {"single", 5}};
        }
        land.engine.start();
    }

    // Adds villages of all types in three sizes, and lone houses. Returns them all.
    std::vector<const Village*> found_villages() {
        const std::vector<std::string>& types = townweave.buildings.village_types();
        // Makes twelve villages for each type, 400 nodes apart in a row. The value of vs goes
        // through 15, 30 and 45 in turn.
        for (int i = 0; i < 12 * static_cast<int>(types.size()); ++i) {
            Village village;
            village.vx = 400 * i;
            village.vz = -5000;
            village.vs = 15 + 15 * (i % 3);
            village.village_type = types[static_cast<std::size_t>(i) % types.size()];
            // The order counts: the layout creates the plots, adding the village makes it known
            // under its id, and assign_mobs finds it by that id.
            townweave.layout.generate_village(village);
            townweave.inhabitants.assign_mobs(townweave.villages.add(village).id());
        }
        // Looks at 40 places along x, 240 nodes apart, from -32 to 9328.
        for (int x = 0; x < 40; ++x)
            for (Village& house : townweave.lone_houses.houses_in_mapchunk({-32 + 240 * x, -32, 4848})) {
                // A house that is already known is left alone, so it isn't laid out and peopled a
                // second time.
                if (townweave.villages.find(house.id()) != nullptr) continue;
                townweave.layout.generate_village(house);
                townweave.inhabitants.assign_mobs(townweave.villages.add(house).id());
            }
        // The pointers are collected after the last village has been added, so no later addition
        // can disturb them.
        std::vector<const Village*> villages;
        for (const VillageSummary* village : townweave.villages.by_number())
            villages.push_back(townweave.villages.find(village->id()));
        return villages;
    }
    const std::string& typ(const VillagePlot& plot) const {
        // The function returns a reference, so the text for roads has to outlive the call. Roads
        // are answered before the building is looked up.
        static const std::string road = "road";
        return plot.is_road() ? road : townweave.buildings.find(plot.btype)->entry.typ;
    }

    const TemporaryFolder folder;
    Land land{folder.path};
    TownWeave& townweave = land.townweave;
};

int age(const Inhabitant& person) { return person.age; }

// Beds numbered up to `relatives` belong to the family, those behind them to guests, or to
// servants if `servants` is set. The plot needs at least one bed, for the father.
void expect_family(const VillagePlot& plot, int relatives, bool servants) {
    const Inhabitant& father = plot.beds[0];
    EXPECT_TRUE(father.gender == Gender::m && father.generation == Inhabitant::ADULT);
    int seniors = 0, oldest_child = 0;
    std::set<std::string> names;
    // Starts behind the father, so his name isn't in the set and a son may share it. All others in
    // the house must have different names.
    for (std::size_t i = 1; i < plot.beds.size(); ++i) {
        const Inhabitant& bed = plot.beds[i];
        EXPECT_TRUE(names.insert(bed.first_name).second) << "two are called " << bed.first_name;
        if (i == 1) {
            EXPECT_TRUE(bed.gender == Gender::f && bed.generation == Inhabitant::ADULT && !bed.title);
        } else if (bed.bnr > relatives) {
            const char* title = !servants ? "guest" : bed.gender == Gender::m ? "servant" : "housemaid";
            EXPECT_EQ(bed.title, title);
            EXPECT_TRUE(!servants || (bed.works_at && bed.workplace));
        } else if (bed.generation == Inhabitant::SENIOR) {
            ++seniors;
            // A senior has to be at least 18 years older than the father, as a parent would be.
            EXPECT_GE(age(bed), age(father) + 18);
            EXPECT_LE(bed.bnr, 7);
        } else {
            EXPECT_EQ(bed.generation, Inhabitant::CHILD);
            EXPECT_LE(age(bed), 18);
            oldest_child = std::max(oldest_child, age(bed));
        }
    }
    EXPECT_LE(seniors, 2);
    // The value is still 0 if the house has no children, and then there is nothing to compare the
    // parents with. With an oldest child of 12, both parents must be at least 30.
    if (oldest_child == 0) return;
    EXPECT_GE(age(father), oldest_child + 18);
    EXPECT_GE(age(plot.beds[1]), oldest_child + 18);
}

}  // namespace

TEST_F(PeopleTest, EachBedHasSomebodyWhoBelongsThere) {
    const std::vector<const Village*> villages = found_villages();
    EXPECT_GT(villages.size(), 130U);
    std::map<std::string, int> seen;                 // number of homes, by type of building
    std::set<std::tuple<int, int, bool>> looked_at;  // building, rotation and mirroring
    for (const Village* village : villages) {
        SCOPED_TRACE(village->village_type + " " + village->id());
        for (const VillagePlot& plot : village->to_add_data.bpos) {
            if (plot.is_road()) continue;
            // The result of emplace tells whether this building was already seen with the same
            // rotation and mirroring, so each combination is placed once.
            if (looked_at.emplace(plot.btype, plot.brotate, plot.mirror).second) {
                VoxelBuffer buffer(plot.area().grown(30));
                // Starts from plain air with a margin of 30 nodes around the plot, so the beds
                // found come from the building alone.
                std::fill(buffer.ids.begin(), buffer.ids.end(), AIR);
                std::vector<VillagePlot> alone{plot};
                std::map<Pos, int> placed, known;
                for (const PlacedNode& bed : land.buildplan.place_buildings(buffer, buffer.area(), {}, alone).beds)
                    placed[bed.pos] = bed.p2;
                for (const Inhabitant& bed : plot.beds) known[bed.pos] = bed.p2;
                // The beds that the people know and the ones really placed must agree in position
                // and in direction, which shows that both calculations turn and mirror alike.
                EXPECT_EQ(placed, known) << land.buildplan.buildings[plot.btype].entry.scm;
                // Two people with the same bed would fall together in the map, and its size would
                // be too small.
                EXPECT_EQ(known.size(), plot.beds.size());
            }
            if (plot.beds.empty()) continue;
            ++seen[typ(plot)];
            for (const Inhabitant& bed : plot.beds) EXPECT_TRUE(!bed.first_name.empty() && age(bed) > 0);
            // Soldiers and lumberjacks live without a family: they are all men with a workplace
            // and different names. The loop then moves on, as the family rules don't fit them.
            if (typ(plot) == "castle" || typ(plot) == "lumberjack") {
                std::set<std::string> names;
                for (const Inhabitant& bed : plot.beds) {
                    EXPECT_TRUE(bed.gender == Gender::m && bed.workplace && names.insert(bed.first_name).second);
                    EXPECT_TRUE(typ(plot) == "lumberjack" ? bed.title.has_value() : bed.title == "soldier");
                }
                continue;
            }
            // A negative number of guests gives the size of the family instead: with -4, beds 1 to
            // 4 are relatives and the rest have titles. Otherwise 99 is meant to lie above any bed
            // number, so that everybody counts as a relative.
            const int guests = townweave.buildings.find(plot.btype)->entry.guests;
            expect_family(plot, guests < 0 ? -guests : 99, typ(plot) == "chateau");
        }
    }
    // Makes sure that the rules above were really tried on each of these types. Looking up a type
    // that wasn't seen adds it with 0, which fails under its name.
    for (const char* typ : {"castle", "lumberjack", "chateau", "inn", "house", "hut", "farm_full"})
        EXPECT_GT(seen[typ], 0) << typ;
}

TEST_F(PeopleTest, EachWorkplaceHasAWorkerAsLongAsHomesAreLeft) {
    static const std::set<std::string> HOMES{"house", "hut", "farm_tiny", "farm_full", "lumberjack", "castle", "tent"};
    int workers = 0, missing = 0, owned = 0;
    for (const Village* village : found_villages()) {
        SCOPED_TRACE(village->village_type + " " + village->id());
        const std::vector<VillagePlot>& plots = village->to_add_data.bpos;
        bool homes_left = false;  // whether a house has work of its own, though a worker could live there
        // Goes over the whole village first, because the second loop needs the final answer even
        // at its first plot.
        for (int nr = 1; village->plot(nr) != nullptr; ++nr) {
            const VillagePlot& plot = *village->plot(nr);
            homes_left = homes_left || (plot.worker && plot.worker->lives_at == nr && HOMES.contains(typ(plot)));
        }
        for (int nr = 1; village->plot(nr) != nullptr; ++nr) {
            const VillagePlot& plot = *village->plot(nr);
            // A plot without an owner asks for plot 0, which isn't there. Plots owned by a castle
            // are left out.
            if (const VillagePlot* owner = village->plot(plot.belongs_to.value_or(0));
                owner && typ(*owner) != "castle") {
                ++owned;
                // A missing list becomes an empty one, so the search fails as an expectation
                // instead of reading an empty optional.
                const std::vector<int> owns = owner->inhabitant(1)->owns.value_or(std::vector<int>());
                EXPECT_NE(std::find(owns.begin(), owns.end(), nr), owns.end());
            }
            if (!plot.worker) continue;
            // A workplace may stay empty, but then no suitable home in the village may still be
            // without an outside job.
            if (!plot.worker->lives_at) {
                ++missing;
                EXPECT_FALSE(homes_left) << "nobody works on plot " << nr;
                continue;
            }
            // The worker is the first inhabitant of the home, so the link is checked in both
            // directions: from the plot to the home and back through works_at.
            const Inhabitant& worker = *village->plot(*plot.worker->lives_at)->inhabitant(1);
            if (worker.title == "soldier") continue;
            ++workers;
            EXPECT_EQ(worker.works_at, nr);
            EXPECT_EQ(worker.title, plot.worker->title);
            // In a village with three bakers each of them must have a uniq of 3. A trade with one
            // worker may leave uniq empty, which counts as 1 here.
            EXPECT_EQ(worker.uniq.value_or(1), std::count_if(plots.begin(), plots.end(), [&](const VillagePlot& other) {
                          return other.worker && other.worker->title == plot.worker->title;
                      }));
        }
    }
    // These bounds show that each branch above was reached; without them the test would pass in
    // villages without any work.
    EXPECT_GT(workers, 500);
    EXPECT_GT(missing, 0);
    EXPECT_GT(owned, 0);
}

TEST_F(PeopleTest, KnowTheWayOutOfTheirHouses) {
    const Houses& houses = townweave.houses;
    int ways = 0;
    for (const Village* village : found_villages())
        for (int nr = 1; village->plot(nr) != nullptr; ++nr) {
            const VillagePlot& plot = *village->plot(nr);
            for (const Inhabitant& bed : plot.beds) {
                const auto way = houses.get_path_from_bed_to_outside(village->id(), nr, bed.bnr);
                // Stops the test here, since the way is dereferenced below.
                ASSERT_TRUE(way);
                ++ways;
                EXPECT_EQ(way->front(), bed.pos);
                // The way has to lead through the first front door, not merely end somewhere
                // outside.
                const Pos door = houses.get_front_doors(plot).front();
                EXPECT_NE(std::find(way->begin(), way->end(), door), way->end());
                // Begins with the second step, as getting out of the bed may cover a different
                // distance. After that each step goes one node along x or z, never diagonally,
                // while the height may change.
                for (std::size_t i = 2; i < way->size(); ++i) {
                    const Pos step = (*way)[i] - (*way)[i - 1];
                    EXPECT_EQ(std::abs(step.x) + std::abs(step.z), 1);
                }
                // The way home must be the same way in reverse.
                auto back = *houses.get_path_from_outside_to_bed(village->id(), nr, bed.bnr);
                std::reverse(back.begin(), back.end());
                EXPECT_EQ(back, way);
            }
            // One number behind the last bed is still accepted and gives a way that starts at the
            // front door. With two beds, 3 works and 4 gives nothing.
            const int behind_last = static_cast<int>(plot.beds.size()) + 1;
            if (plot.beds.empty()) continue;
            EXPECT_EQ(houses.get_path_from_bed_to_outside(village->id(), nr, behind_last)->front(),
                      houses.get_front_doors(plot).front());
            EXPECT_EQ(houses.get_path_from_bed_to_outside(village->id(), nr, behind_last + 1), std::nullopt);
        }
    EXPECT_GT(ways, 500);
}

TEST_F(PeopleTest, AreDescribedByTheirFamily) {
    // The two bakers differ in uniq: with 3 the text says "a baker", without it "the baker". The
    // stranger has no trade at all.
    const Inhabitant baker{.first_name = "John", .middle_name = "K", .age = 40, .title = "baker", .uniq = 3},
        only_baker{.first_name = "John", .age = 40, .title = "baker"}, stranger{.first_name = "Hugh", .age = 30};
    // The child stays the same in each row, so differences in the text come from the title or from
    // the worker.
    const auto child = [](std::optional<std::string> title = {}) {
        return Inhabitant{
            .first_name = "Ida", .gender = Gender::f, .generation = Inhabitant::CHILD, .age = 9, .title = title};
    };
    const struct {
        Inhabitant person, worker;
        const char* name;
    } rows[] = {
        {baker, baker, "John K., age 40, a baker"},
        {only_baker, only_baker, "John, age 40, the baker"},
        {child(), baker, "Ida, age 9, baker John's daughter"},
        {child(), only_baker, "Ida, age 9, the baker's daughter"},
        {child(), stranger, "Ida, age 9 (daughter)"},
        {child("guest"), baker, "Ida, age 9, a guest staying at baker John's house"},
        {child("housemaid"), baker, "Ida, age 9, a housemaid"},
    };
    // The worker decides how a child is described. A trade shared with others adds the worker's
    // name, a guest is placed at the worker's house, and a housemaid is described without the
    // worker.
    for (const auto& [person, worker, name] : rows) EXPECT_EQ(mob_get_full_name(&person, &worker), name);
    EXPECT_EQ(mob_get_full_name(nullptr, &baker), "- unkown -");
}

// ---- Labels in the map

namespace {

// The labels on the nodes of a village: `labels` returns those in the map, `expected` those that should be there.
using Written = std::map<Pos, std::string>;
// Looks at the nodes with metadata inside the box and keeps those whose infotext starts like a
// label, so chests or signs don't disturb the comparison.
Written labels(const Land& land, Box box) {
    Written written;
    for (const Pos pos : land.engine.map.with_meta(box)) {
        const std::string& text = land.engine.map.find_meta(pos)->text("infotext");
        if (text.starts_with("Bed of") || text.starts_with("Workplace of")) written[pos] = text;
    }
    return written;
}
// The direction p2 is the index here and has to lie between 0 and 3. A bed with p2 = 1 has its
// foot one node towards negative x.
Pos foot_of(const Inhabitant& bed) {
    constexpr Pos beside[] = {{0, 0, -1}, {-1, 0, 0}, {0, 0, 1}, {1, 0, 0}};
    return bed.pos + beside[bed.p2];
}
// Works the labels out anew from the people and buildings, without reading the map, so that the
// two can be compared.
Written expected(const Land& land, const Village& village) {
    Written written;
    for (const VillagePlot& plot : village.to_add_data.bpos)
        for (const Inhabitant& bed : plot.beds) {
            const std::string text = "Bed of " + mob_get_full_name(&bed, plot.inhabitant(1));
            // Both halves of a bed carry the same text, so each bed adds two entries.
            written[bed.pos] = written[foot_of(bed)] = text;
            const VillagePlot* work = village.plot(bed.works_at.value_or(0));
            if (work == nullptr || !bed.workplace) continue;
            const auto& workplaces = land.townweave.buildings.dwelling(work->btype).workplace_list;
            // A workplace number beyond the end of the building's list has no place in the map, so
            // no label is expected. The numbers start at 1, hence the - 1 below.
            if (static_cast<std::size_t>(*bed.workplace) > workplaces.size()) continue;
            const BuildingRecord::Bed place = workplaces[static_cast<std::size_t>(*bed.workplace) - 1];
            written[land.townweave.houses.transform_coordinates(*work, place.pos)] =
                "Workplace of " + mob_get_full_name(&bed, &bed);
        }
    return written;
}

}  // namespace

TEST(LabelsTest, TellWhoseBedsAndWorkplacesTheyAre) {
    const TemporaryFolder folder;
    std::string id;
    Box box;
    Written before;
    {
        // This land ends with the block, before another one opens the same folder. What the second
        // one shows can't come from the first one's memory.
        Land land(folder.path);
        land.engine.start();
        const Pos start = node_at(land.engine.players.start_place());
        // Loads nine places around the start, 80 nodes apart, so that the first village has its
        // land.
        for (int x = -1; x <= 1; ++x)
            for (int z = -1; z <= 1; ++z) land.emerge(start.x + 80 * x, start.z + 80 * z);
        const Village& village = land.first_village();
        id = village.id();
        box = {{village.vx - 80, -10, village.vz - 80}, {village.vx + 80, 40, village.vz + 80}};

        before = labels(land, box);
        EXPECT_GT(before.size(), 50U);
        EXPECT_EQ(before, expected(land, village));
        // Four directions, each mirrored or not, make eight ways to lie. At least five must occur,
        // or mistakes in turning could go unnoticed.
        std::set<std::pair<int, bool>> turned;
        for (const VillagePlot& plot : village.to_add_data.bpos)
            if (!plot.beds.empty()) turned.emplace(plot.brotate, plot.mirror);
        EXPECT_GE(turned.size(), 5U) << "houses lie in many ways";
        for (const auto& [pos, text] : before) {
            const NodeMeta& meta = *land.engine.map.find_meta(pos);
            // The foot shares the label but can't match the position of the person's bed, so
            // labelled nodes without a bed number are passed over. The rest must lead back to the
            // person who sleeps there.
            if (text.starts_with("Workplace of") || meta.integer("bed_nr") == 0) continue;
            EXPECT_EQ(land.townweave.houses.get_mob_data(id, meta.integer("plot_nr"), meta.integer("bed_nr"))->pos,
                      pos);
        }
    }
    Land land(folder.path);
    land.engine.start();
    const Village& village = *land.townweave.villages.find(id);
    // The land has to be loaded again before its labels are read.
    land.engine.terrain.emerge(box);
    EXPECT_EQ(labels(land, box), before);

    // Other people move in. Beds in land that isn't loaded get new labels too. A player has put a chest in the place of
    // a bed, which gets none.
    const std::vector<VillagePlot>& plots = village.to_add_data.bpos;
    const auto home = std::find_if(plots.begin(), plots.end(), [](const VillagePlot& p) { return !p.beds.empty(); });
    // Both positions are copied now, before the people in the house are replaced.
    const Pos chest = home->beds[0].pos, gone = foot_of(home->beds[0]);
    land.engine.map.set(chest, land.engine.content.id("default:chest"));
    // Unloads the land around the last labelled position, so that at least one block isn't in
    // memory when the labels are renewed.
    land.engine.unload(before.rbegin()->first);
    // A fixed seed makes the new people the same in each run.
    land.engine.random.reseed(7);
    land.townweave.inhabitants.assign_mobs(id, true);
    land.townweave.labels.prepare_metadata(village);
    Written others = expected(land, village);
    // If the same people had come back, the comparison at the end would prove nothing.
    EXPECT_NE(others, before);
    // The chest took the place of the bed's head, so neither half of that bed may have a label.
    for (const Pos pos : {chest, gone}) others.erase(pos);
    EXPECT_EQ(labels(land, box), others);
}

// A village of an older world gets its people when it is read, and its beds get their labels when their land is loaded.
TEST(LabelsTest, OlderVillagesGetPeople) {
    const TemporaryFolder folder;
    Village village;
    village.vs = 20;
    village.village_type = "logcabin";
    village.vz = 3000;
    {
        // This land isn't started and assigns nobody, so the village is saved with a plot that has
        // no beds.
        Land land(folder.path);
        VillagePlot plot;
        plot.pos = {0, 8, 3000};
        // Finds the building by its scheme, since its number isn't fixed, and takes the size of
        // the plot from its plan.
        for (const auto& [number, building] : land.buildplan.buildings)
            if (building.entry.scm == "logcabin1") {
                plot.btype = number;
                plot.bsizex = building.plan.size.x;
                plot.bsizez = building.plan.size.z;
            }
        village.to_add_data.bpos = {plot};
        land.townweave.villages.add(village);
        land.engine.save();
    }
    Land land(folder.path);
    land.engine.start();
    const VillagePlot& house = land.townweave.villages.find(village.id())->to_add_data.bpos.front();
    // Stops here if the people are missing, because the beds are used by index below.
    ASSERT_EQ(house.beds.size(), 2U);

    const Pos head = house.beds[0].pos;
    land.townweave.labels.prepare_metadata(*land.townweave.villages.find(village.id()));
    EXPECT_FALSE(land.engine.map.loaded(head)) << "land that isn't made yet stays so";
    // Now the land is made, and the bed is set by hand at the place and in the direction that the
    // inhabitant knows.
    land.engine.terrain.emerge({head, head});
    land.engine.map.set(head, Node(land.engine.content.id("beds:bed_top"), house.beds[0].p2));
    // Runs the action for labels directly, as if the block with the bed had just been loaded.
    for (const LoadAction& action : land.engine.actions.at_load())
        if (action.name == "townweave:label") action.action(head, land.engine.map.get(head));
    EXPECT_EQ(land.engine.map.meta(head).text("infotext"),
              "Bed of " + mob_get_full_name(house.inhabitant(1), house.inhabitant(1)));
}

}  // namespace hearthvale
