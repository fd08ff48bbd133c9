/*
 * Runs a whole world with its packages and follows the villagers of one village through several
 * stages. First the homes fill up and their beds and occupations are compared with the data of the
 * plots. Then the priest loses his church and finds it again, and at last the plot markers are
 * replaced and restored. The stages share one engine and build on each other, so their order
 * matters: `living`, `homes` and `markers` from the first serve as the measure for the last.
 */
#include <map>

#include "engine/play/chat.h"
#include "engine/world/map.h"
#include "mods/game_test.h"
#include "mods/packages.h"
#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {
namespace {

// Reads the villagers from the part of the plot's data that the folk package keeps under its own
// key.
std::vector<VillagerEntry> people_of(const VillagePlot& plot) {
    std::vector<VillagerEntry> people;
    from_value(plot.unknown["townweave_folk:npcs"], people);
    return people;
}

// Uses the first village of the world, whose houses face in all directions.
TEST(SettlementTest, EveryHomeHasItsPeopleWithinAMinute) {
    // Declared before the engine and so destroyed after it, which keeps the folder there as long
    // as the engine uses it.
    const TemporaryFolder folder;
    Engine engine({.world = folder.path,
                   .seed = 1,
                   .scripted = true,
                   .active = 5,
                   .loaded = 8,
                   .settings = {{"mobs_spawn", "false"}}});
    const Packages packages(engine);
    engine.start();
    Player& alice = *engine.players.join("alice");
    const VillageStore& villages = packages.townweave().villages;
    const Village& village = *villages.find(villages.by_number().front()->id());
    const Pos middle{village.vx, village.vh, village.vz};
    alice.set_position(Vec(middle.above(3)));
    // Keyed by the id of the villager, and creatures without villager data are left out.
    const auto people = [&] {
        std::map<std::string, const Villager*> people;
        for (Object* const object : engine.objects.all())
            if (const Creature* const creature = Mobs::creature(object))
                if (const Villager* const he = FolkMind::villager(*creature)) people[he->npc_id] = he;
        return people;
    };
    // Goes on in steps of half a second, 120 for a minute, and checks after each that at most two
    // villagers were added.
    const auto wait = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.5) {
            const std::size_t before = people().size();
            engine.step(0.5);
            EXPECT_LE(people().size(), before + 2) << "one step has no time for more";
        }
    };
    wait(60);

    // The pointers in it are used before the next wait. Later stages only compare its size.
    const auto living = people();
    int homes = 0;
    std::vector<Pos> beds;
    const std::vector<Pos> markers = engine.map.find_in(Box::around(middle, 60), {"townweave:plotmarker"});
    for (const Pos& marker : markers) {
        const NodeMeta& meta = *engine.map.find_meta(marker);
        const VillagePlot* const plot = village.plot(meta.integer("plot_nr"));
        // Passes over markers of other villages and of plots without a building, where nobody is
        // expected.
        if (plot == nullptr || meta.text("village_id") != village.id() || meta.text("building_type").empty()) continue;
        SCOPED_TRACE(meta.text("infotext"));
        ++homes;
        const auto npcs = people_of(*plot);
        // One villager for two beds, rounded down but at least one: 5 beds give 2, and a single
        // bed gives 1.
        EXPECT_EQ(npcs.size(), std::max<std::size_t>(1, plot->beds.size() / 2));
        EXPECT_TRUE(Value::parse(meta.text("entrance"))->entries().size() == 3);
        for (const VillagerEntry& npc : npcs) {
            ASSERT_TRUE(living.contains(npc.id));
            const Villager& he = *living.at(npc.id);
            const Pos bed = he.places_map.at("bed_primary").pos;
            // The bed may be on an upper floor, so its height is replaced by that of the plot and
            // only x and z count.
            EXPECT_TRUE(plot->area().contains({bed.x, plot->pos.y, bed.z})) << position_text(bed);
            // `beds` collects over all homes, so this also finds a bed that is shared between two
            // houses.
            EXPECT_EQ(std::count(beds.begin(), beds.end(), bed), 0) << "two sleep at " << position_text(bed);
            beds.push_back(bed);
            // A result of 0 means that the text begins this way. The blank at the end keeps a
            // longer name with the same beginning from matching.
            EXPECT_EQ(engine.map.find_meta(bed)->text("infotext").find("Bed of " + he.npc_name + " "), 0)
                << he.npc_name << " sleeps in the " << engine.map.find_meta(bed)->text("infotext");
            const std::string title = plot->inhabitant(npc.bed_nr.value_or(0))->title.value_or("");
            if (title == "farmer" || title == "priest") {
                EXPECT_EQ(he.occupation_name, "townweave_folk:" + title);
            }
        }
    }
    // Without this the test would pass even if the loop had skipped all markers.
    EXPECT_GT(homes, 8);

    // The priest stays at home while the land of his church isn't loaded, here because the church is moved away. He
    // goes there as soon as he can, even if he had to work elsewhere until then.
    auto& plots = packages.townweave().villages.change(village.id())->to_add_data.bpos;
    // A reference into the village's own data, so moving `church` below moves the plot for the
    // packages too. The village needs a plot with a priest as its worker, as the result of the
    // search isn't checked.
    VillagePlot& church = *std::find_if(plots.begin(), plots.end(), [](const VillagePlot& plot) {
        return plot.worker && plot.worker->title == "priest";
    });
    Creature* priest = nullptr;
    for (Object* const object : engine.objects.all())
        if (Creature* const creature = Mobs::creature(object))
            if (const Villager* const he = FolkMind::villager(*creature))
                if (he->occupation_name == "townweave_folk:priest") priest = creature;
    ASSERT_NE(priest, nullptr);
    // Near means less than 1.5 nodes from the access node of the first place of this type. Without
    // such a place he isn't there.
    const auto is_at = [&](const char* type) {
        const auto places = Locations::get_by_type(*FolkMind::villager(*priest), type);
        return !places.empty() && distance(priest->position(), Vec(places.front().access_node)) < 1.5;
    };
    // Takes the known workplace from him, so that he has to look for the church, which is now 1000
    // nodes away.
    priest->change_data<Villager>().places_map["workplace_primary"].pos = {};
    church.pos.x += 1000;
    for (const double hour : {7.5, 8.0}) {
        // The clock takes a fraction of the day: half past seven is 7.5 / 24 = 0.3125.
        engine.clock.set_time_of_day(hour / 24);
        wait(20);
    }
    EXPECT_TRUE(is_at("home_inside"));
    // Nor does he go to a church that he knows while neither its land nor that of his home is loaded.
    auto& places = priest->change_data<Villager>().places_map;
    // A copy, since the next lines change the original through the reference.
    const auto places_before = places;
    places["home_plotmarker"].pos.x += 1000;
    places["workplace_primary"] = {.type = "workplace_primary", .pos = church.pos, .access_node = church.pos};
    packages.folkmind().npc(*priest).interrupt({.program_name = "townweave_folk:priest:find_church"});
    // No step has run since the interruption, so the program has dropped the place at once.
    EXPECT_FALSE(places.contains("workplace_primary"));
    // Brings back the real place of the home marker. With the church back as well, he has a minute
    // to reach it.
    places = places_before;
    church.pos.x -= 1000;
    wait(60);
    EXPECT_TRUE(is_at("workplace_primary"));
    const Pos workplace = FolkMind::villager(*priest)->places_map.at("workplace_primary").pos;
    EXPECT_TRUE(church.area().contains({workplace.x, church.pos.y, workplace.z}));

    // Protection replaces a lost plot marker by one that only knows its village and plot. It must not bring the
    // villagers a second time.
    for (const Pos& marker : markers) {
        NodeMeta& meta = engine.map.meta(marker);
        // Copied as text before the node is set again, because that clears the metadata they come
        // from.
        const std::string id = meta.text("village_id"), plot = meta.text("plot_nr");
        engine.map.set(marker, engine.map.get(marker));
        engine.map.meta(marker).set("village_id", id);
        engine.map.meta(marker).set("plot_nr", plot);
    }
    wait(60);
    // After another minute the number is the same, so the bare markers brought nobody.
    EXPECT_EQ(people().size(), living.size());

    // Restoring the markers by command brings new villagers to all homes.
    engine.chat.typed(alice, "/restore_plotmarkers 60");
    // `replaced` tells whether the villagers of a marker have come: no marker has it right after
    // the command, and a minute later as many as there are homes.
    const auto is_settled = [&](Pos marker) { return engine.map.find_meta(marker)->text("replaced") == "true"; };
    EXPECT_EQ(std::count_if(markers.begin(), markers.end(), is_settled), 0);
    wait(60);
    EXPECT_EQ(std::count_if(markers.begin(), markers.end(), is_settled), homes);
    EXPECT_GT(people().size(), living.size()) << "those who lived there stay";
    engine.stop();
}

}  // namespace
}  // namespace hearthvale
