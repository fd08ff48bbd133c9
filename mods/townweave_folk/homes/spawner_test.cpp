/*
 * Checks who is drawn for a house, which places newcomers get, and how a player does the same with
 * the spawn egg, the workplace marker and a chat command. The fixture registers two kinds of
 * furniture and three occupations, and the expected results follow from their rules. The first two
 * tests call the spawner directly, while the last one goes through clicks, forms and chat. Later
 * steps in each test rely on what earlier ones left in the world, so their order matters.
 */
#include "mods/townweave_folk/homes/spawner.h"

#include <set>

#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "mods/folkmind/folk_test.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/townweave_folk/homes/commands.h"
#include "mods/townweave_folk/homes/spawn_egg.h"
#include "mods/townweave_folk/homes/workplace_marker.h"

namespace hearthvale {
namespace {

struct SpawnerTest : FolkTest {
    SpawnerTest()
        : FolkTest({}, [](MobsTest& test, FolkMind& folkmind) {
              // The facing matters for the bed, since the spawner finds its head from param2.
              for (const auto& [name, rest] :
                   {std::pair{"beds:bed_bottom", Rest::On::bed_foot}, {"cottages:bench", Rest::On::seat}}) {
                  ItemDef thing;
                  thing.paramtype2 = ParamType2::facedir;
                  test.player_api.seats.rest.set(thing, {rest});
                  test.mobs.engine.content.register_node(name, thing);
              }
              Occupations& occupations = folkmind.occupations;
              // Only one of the two hours uses the bed, which lets a test see which hours a child
              // takes over.
              occupations.register_occupation(
                  Occupations::BASIC_NAME,
                  {.schedules_entries = {{7, {program(UseBed{{.pos = "bed_primary"}})}}, {12, {program(Idle{})}}}});
              // A farmer can come from a farm, or from a house with a field nearby.
              occupations.register_occupation("test:farmer", {.title = "farmer",
                                                              .building_types = {"farm"},
                                                              .surrounding_building_types = {{"field", {"house"}}}});
              // A priest can come from a farm near a church, but his title keeps him out of the
              // draw in a village.
              occupations.register_occupation("test:priest", {.title = "priest",
                                                              .needs_title = true,
                                                              .building_types = {"church"},
                                                              .surrounding_building_types = {{"church", {"farm"}}}});
              register_restore_area(folkmind);
              return std::make_shared<Tools>(folkmind);
          }) {}

    // Held by a shared pointer so that the tools stay at one address: the egg's callback refers to
    // the egg itself, and the egg to the spawner.
    struct Tools {
        explicit Tools(FolkMind& folkmind)
            : spawner(folkmind), marker(folkmind.engine), egg(folkmind, spawner, "test:villager") {}
        Spawner spawner;
        WorkplaceMarker marker;
        SpawnEgg egg;
    };
    Spawner spawner{folkmind};
    static WorkplaceEntry workplace(Pos pos, const char* type, bool near_by) {
        WorkplaceEntry entry;
        entry.node_pos = pos;
        entry.building_type = type;
        entry.surrounding_workplace = near_by;
        return entry;
    }
    static VillagerEntry working_as(const char* occupation) { return {.occupation = occupation}; }

    // Returns all jobs that may be drawn: their occupations, with a "+" when they have a workplace.
    std::set<std::string> jobs(const char* building_type, const std::vector<WorkplaceEntry>& workplaces,
                               const std::vector<VillagerEntry>& npcs = {}, bool in_village = false) {
        std::set<std::string> found;
        // The draw is random, so many tries are needed to see each outcome. A job with one chance
        // in three is missed 200 times in a row with a probability of (2/3)^200, which is
        // practically zero.
        for (int i = 0; i < 200; ++i) {
            const Spawner::Job job = spawner.determine_npc_occupation(building_type, workplaces, npcs, in_village);
            found.insert(job.name + (job.workplace["x"].is_nothing() ? "" : "+"));
        }
        return found;
    }
};

TEST_F(SpawnerTest, TheFirstOfAHouseHasWorkOfHisOwn) {
    const WorkplaceEntry field = workplace({9, 9, 0}, "field", true), other_field = workplace({0, 9, 9}, "field", true),
                         mill = workplace({9, 9, 9}, "mill", true);
    using Jobs = std::set<std::string>;
    EXPECT_EQ(jobs("house", {}), Jobs{"default_basic"});
    EXPECT_EQ(jobs("house", {mill}), Jobs{"default_basic"});
    // The mill suits nobody. The field puts the farmer behind the basic occupation as the only
    // other entry, and the first villager skips the one in front.
    EXPECT_EQ(jobs("house", {mill, field}), Jobs{"test:farmer+"});
    // The basic occupation can be drawn here because it is listed a second time, among those who
    // may live in a farm.
    EXPECT_EQ(jobs("farm", {}), (Jobs{"default_basic", "test:farmer"}));
    EXPECT_EQ(jobs("farm", {mill}), (Jobs{"default_basic", "test:farmer"})) << "no farmer works at a mill";
    const WorkplaceEntry church = workplace({5, 9, 5}, "church", true);
    EXPECT_EQ(jobs("farm", {church}), (Jobs{"default_basic", "test:farmer", "test:priest+"}));
    EXPECT_EQ(jobs("farm", {church}, {}, true), (Jobs{"default_basic", "test:farmer"})) << "the village has its priest";
    // The farmer is present already and is passed over, which leaves only the basic occupation.
    EXPECT_EQ(jobs("house", {field}, {working_as("test:farmer")}), Jobs{"default_basic"});
    // The farmer is in the list this time, but a second villager gets the entry in front.
    EXPECT_EQ(jobs("house", {field}, {working_as("default_basic")}), Jobs{"default_basic"});
    // Three different occupations open the whole list. The draw only compares the names a and b,
    // so they needn't be registered.
    EXPECT_EQ(jobs("house", {field}, {working_as("default_basic"), working_as("a"), working_as("b")}),
              (Jobs{"default_basic", "test:farmer+"}));

    Home home{.building_type = "house"};
    spawner.spawn_npc("test:villager", {0, 9, 0}, home,
                      {.npc_info = {.occupation_name = "test:farmer"}, .workplace = to_value(field.node_pos)});
    // No villagers are passed to this draw, so it is the entry in the field's metadata that rules
    // the farmer out.
    EXPECT_EQ(jobs("house", {field}), Jobs{"default_basic"}) << "the field has its farmer";
    EXPECT_EQ(jobs("house", {field, other_field}), Jobs{"test:farmer+"});
}

TEST_F(SpawnerTest, EverybodySleepsInHisOwnBed) {
    // These are the feet of the beds; the heads are one node further, at z = 1.
    for (const int x : {0, 3, 6}) set({x, 9, 0}, "beds:bed_bottom");
    set({0, 9, 4}, "cottages:bench");
    // All three share this house, because the order of its beds carries over from one villager to
    // the next.
    Home home{.building_type = "house",
              .node_data = *folkmind.locations.scan_area_for_usable_nodes({0, 9, 0}, {7, 9, 5})};
    const auto come = [&](const Spawner::Settler& settler) -> const Creature& {
        return *spawner.spawn_npc("test:villager", {3, 9, 8}, home, settler);
    };
    const Villager& ada = *FolkMind::villager(
        come({.npc_info = {.gender = Gender::female, .name = "Ada"}, .bed_nr = 2, .bed = Pos{3, 9, 1}}));
    const Creature& child = come({{.gender = Gender::male, .age = Age::child, .name = "Otto"}});
    const Villager& otto = *FolkMind::villager(child);
    const Villager& eve = *FolkMind::villager(come({{.gender = Gender::female, .age = Age::adult, .name = "Eve"}}));
    // Ada's bed moved to the front, so the order became x = 3, 0, 6. Otto found 3 taken and got 0,
    // which left 6 for Eve.
    EXPECT_EQ(ada.places_map.at("bed_primary").pos, Pos(3, 9, 0)) << "the one whose head is hers";
    EXPECT_EQ(otto.places_map.at("bed_primary").pos, Pos(0, 9, 0));
    EXPECT_EQ(eve.places_map.at("bed_primary").pos, Pos(6, 9, 0));
    EXPECT_FALSE(eve.places_map.contains("sit_primary")) << "there are fewer seats than beds";
    EXPECT_TRUE(eve.places_map.contains("sit_shared1"));
    EXPECT_EQ(eve.places_map.at("home_plotmarker").pos, Pos(3, 9, 8));

    // A child wanders about all day, and sleeps when the others do.
    EXPECT_EQ(otto.execution.state_process->program_name, Wander::NAME);
    EXPECT_EQ(child.data<Habits>()->schedules.generic.at(0).size(), 1);
    EXPECT_TRUE(child.data<Habits>()->schedules.generic.at(0).contains(7));

    // Ada was given no age and counts as an adult.
    EXPECT_EQ(shown(home.npc_stats()),
              "{adult_total=2, child_total=1, female={adult=2, child=0, total=2}, male={adult=0, child=1, total=1}}");
    EXPECT_EQ(home.npcs.front().bed_nr, 2);
    EXPECT_EQ(home.npcs.front().id, ada.npc_id);
}

TEST_F(SpawnerTest, PlayersSettleVillagersAndMarkTheirWork) {
    engine.privileges.grant("alice", "server");
    set({-15, 9, 5}, "beds:bed_bottom");
    set({5, 9, 5}, "beds:bed_bottom");
    set({2, 9, 5}, "folkmind:workplace_marker");
    const auto click = [&] { engine.player_actions.place(*alice, face({2, 9, 5})); };
    const auto submit = [&](const Fields& fields) { engine.forms.submit(*alice, fields); };
    const auto marked = [&](const char* key) { return engine.map.meta({2, 9, 5}).text(key); };
    alice->set_wielded({});
    click();
    // The tick comes before the text and has to be remembered: a farmer in a house gets this field
    // below only if it counts as surrounding.
    submit({{"is_surrounding", "true"}});
    submit({{"text", "field"}, {"enter", "text"}});
    EXPECT_EQ(marked("infotext"), "field (workplace)");

    const auto people = [&] {
        std::vector<const Villager*> people;
        for (Object* const object : engine.objects.all())
            if (const Creature* const creature = Mobs::creature(object))
                people.push_back(FolkMind::villager(*creature));
        return people;
    };
    // Returns the number of all villagers so far, not just of those whom this egg added.
    const auto spawn = [&](const Fields& fields) {
        place({"test:villager_spawn_egg"}, face({0, 8, 4}));
        submit(fields);
        return people().size();
    };
    EXPECT_EQ(spawn({{"quit", "true"}}), 0);
    EXPECT_EQ(spawn({{"exit", "Spawn"}, {"radius", "far"}, {"height", "2"}}), 0) << "that is no number";
    // Radius and height aren't sent, so 20 and 2 apply and both beds are within reach. The field
    // is the only job for a house besides the basic one, so the draw is sure to match the chosen
    // farmer.
    EXPECT_EQ(spawn({{"exit", "Spawn"}, {"building_type", "house"}, {"occupation_name", "test:farmer"}}), 1);
    const Villager& he = *people().front();
    EXPECT_EQ(he.occupation_name, "test:farmer");
    EXPECT_EQ(he.places_map.at("bed_primary").pos, Pos(5, 9, 5)) << "the nearest one";
    EXPECT_EQ(he.places_map.at("workplace_primary1").pos, Pos(2, 9, 5));
    EXPECT_NE(marked("work_data"), "");

    for (const char* wrong : {"/restore_area", "/restore_area 5", "/restore_area 5 high"})
        EXPECT_EQ(say(wrong), "Please specify horizontal and vertical radius.");
    // The area is centred on a height of 8.5, and a vertical radius of 3 makes that 5.5 to 11.5.
    // The bed at x = -15 lies outside, so the two nodes are the nearer bed and the marker.
    EXPECT_EQ(say("/restore_area 10 3 1"), "Restored 2 nodes in area from (-10,5.5,-10) to (10,11.5,10)");
    EXPECT_EQ(engine.map.meta({5, 9, 5}).text("folkmind:owner"), "");
    EXPECT_EQ(marked("work_data"), "");

    click();
    submit({{"reset_btn", "Reset"}});
    EXPECT_EQ(marked("infotext"), "Unconfigured workplace marker");
    EXPECT_EQ(marked("building_type"), "");

    // The form stays open while its marker turns to air, and submitting it then must leave no text
    // at that position.
    click();
    set({2, 9, 5}, "air");
    submit({{"exit_btn", "Proceed"}, {"text", "house"}});
    EXPECT_EQ(marked("infotext"), "") << "it was dug meanwhile";
}

}  // namespace
}  // namespace hearthvale
