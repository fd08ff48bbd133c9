/*
 * Checks how places are found, claimed, shared and freed, on a small map where things stand at y =
 * 9. `put` sets nodes and returns entries like those of a scan, which the tests hand to the `add_`
 * functions. The marks live in the map, where the three villagers of the fixture all meet them. In
 * the tests of beds and seats each step builds on the marks of the steps before, so their order
 * matters.
 */
#include "mods/folkmind/places/locations.h"

#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/folkmind/folk_test.h"

namespace hearthvale {
namespace {

using Places = std::vector<Pos>;

struct LocationsTest : FolkTest {
    LocationsTest()
        : FolkTest({}, [](MobsTest& test, FolkMind&) {
              Registry& content = test.mobs.engine.content;
              for (const char* name : {"beds:bed_bottom", "cottages:bench", "cottages:shelf", "doors:door_wood_a",
                                       "folkmind:workplace_marker"})
                  content.register_node(name, {});
              // `nodes.bed` and `nodes.sittable` select by this field and not by name, so without
              // it the scan would find neither beds nor benches.
              test.player_api.seats.rest.set("beds:bed_bottom", {Rest::On::bed_foot});
              test.player_api.seats.rest.set("cottages:bench", {Rest::On::seat});
              return nullptr;
          }) {
        ada.npc_id = "0001:Ada";
        otto.npc_id = "0002:Otto";
        eve.npc_id = "0003:Eve";
    }

    // The entries keep the order of `places` and have no owner, so the numbers in names such as
    // "sit_shared2" follow from the order given here.
    std::vector<NodeEntry> put(const std::string& node, const Places& places) {
        std::vector<NodeEntry> entries;
        for (const Pos& pos : places) {
            set(pos, node);
            entries.push_back({.node_pos = pos});
        }
        return entries;
    }
    static std::vector<std::string> names(const Villager& self) {
        std::vector<std::string> names;
        for (const auto& [name, place] : self.places_map) names.push_back(name);
        return names;
    }

    Locations& locations = folkmind.locations;
    Villager ada, otto, eve;
};

TEST_F(LocationsTest, OneStandsBesideAThingWhereThereIsAFloorAndRoom) {
    const Pos chest{0, 9, 0}, east{1, 9, 0}, west{-1, 9, 0}, north{0, 9, 1}, south{0, 9, -1};
    const struct {
        std::vector<std::pair<Pos, const char*>> changes;
        std::optional<Pos> place;
    } cases[] = {
        {{}, east},
        {{{east, "default:stone"}}, west},
        {{{east.above(), "default:stone"}}, west},
        {{{east.below(), "air"}, {west, "default:fence_wood"}}, north},
        {{{east, "default:stone"}, {west, "default:chest"}, {north, "doors:door_wood_a"}}, south},
        {{{east, "fire:permanent_flame"}, {west, "default:grass_1"}}, west},
        {{{east, "default:snow"}}, east},
        // Where no side has a floor, the first free side is used.
        {{{east, "default:stone"}, {west.below(), "air"}, {north.below(), "air"}, {south.below(), "air"}}, west},
        {{{east, "default:stone"}, {west, "default:stone"}, {north, "default:stone"}, {south, "default:stone"}}, {}},
        {{{east, "default:stone"}, {west, "default:stone"}, {north, "default:stone"}, {south, "cottages:bench"}},
         south},
    };
    for (const auto& c : cases) {
        // Each case starts from the same ground, a stone floor at y = 8 with air up to y = 11, so
        // the changes of one case don't reach the next.
        fill({{-2, 9, -2}, {2, 11, 2}}, "air");
        fill({{-2, 8, -2}, {2, 8, 2}}, "default:stone");
        set(chest, "default:chest");
        for (const auto& [pos, node] : c.changes) set(pos, node);
        EXPECT_EQ(locations.find_orthogonal_accessible_node(chest, {"cottages:bench"}), c.place) << &c - cases;
    }
}

TEST_F(LocationsTest, EveryBedHasOneOwner) {
    auto beds = put("beds:bed_bottom", {{0, 9, 0}, {3, 9, 0}});
    auto benches = put("cottages:bench", {{0, 9, 4}, {3, 9, 4}, {6, 9, 4}});
    const auto move_in = [&](Villager& self, std::size_t bed) {
        // Each villager gets fresh copies without owners, as from a new scan, so only the metadata
        // can tell what others have taken.
        auto free = beds, seats = benches;
        const NodeEntry* const own = locations.add_owned_accessible_place(self, free, place_type::BED_PRIMARY);
        EXPECT_EQ(own, bed < beds.size() ? &free[bed] : nullptr);
        locations.add_owned_accessible_place(self, seats, place_type::SIT_PRIMARY);
        locations.add_shared_accessible_place(self, seats, place_type::SIT_SHARED);
    };
    move_in(ada, 0);
    EXPECT_EQ(names(ada), (std::vector<std::string>{"bed_primary", "sit_primary", "sit_shared2", "sit_shared3"}));
    EXPECT_EQ(Locations::get_by_type(ada, "sit").size(), 3);
    // A villager who is sent to Ada's bed doesn't take it from her.
    EXPECT_TRUE(locations.add_shared_accessible_place(eve, beds[0].node_pos, place_type::CALCULATED_TARGET));
    // Ada's marks rule out the first bed and the first bench. Otto gets the second of each, which
    // leaves the shared numbers 1 and 3 for him.
    move_in(otto, 1);
    EXPECT_EQ(names(otto), (std::vector<std::string>{"bed_primary", "sit_primary", "sit_shared1", "sit_shared3"}));
    move_in(eve, 2);
    EXPECT_TRUE(Locations::get_by_type(eve, "bed").empty());

    const Place before = eve.places_map.at(place_type::CALCULATED_TARGET);
    fill({{8, 9, 8}, {12, 9, 12}}, "default:stone");
    EXPECT_FALSE(locations.add_shared_accessible_place(eve, {10, 9, 10}, place_type::CALCULATED_TARGET));
    EXPECT_EQ(eve.places_map.at(place_type::CALCULATED_TARGET).pos, before.pos);
}

TEST_F(LocationsTest, WhoseSeatIsTakenGetsAFreeOne) {
    const auto seats = put("cottages:bench", {{0, 9, 0}, {3, 9, 0}, {6, 9, 0}});
    const auto asked = [&](const Villager& self, const char* type) {
        // Asks for the first place of that type by name: for "sit_shared" this is x = 3 for Ada,
        // whose own seat is number 1, and x = 0 for Otto.
        const auto place = locations.find_unused_place(self, "sittable", type, Locations::get_by_type(self, type)[0]);
        return place ? place->pos.x : -1;
    };
    auto own = seats;
    locations.add_owned_accessible_place(ada, own, place_type::SIT_PRIMARY);
    locations.add_shared_accessible_place(ada, own, place_type::SIT_SHARED);
    locations.add_shared_accessible_place(otto, seats, place_type::SIT_SHARED);  // Otto has no seat of his own

    EXPECT_EQ(asked(ada, "sit_primary"), 0);
    EXPECT_TRUE(locations.mark_place_used({0, 9, 0}, true));
    EXPECT_FALSE(locations.mark_place_used({0, 9, 0}, true));
    // The mark is in the metadata of the node, so it has to survive the land being unloaded and
    // loaded again.
    engine.unload({0, 9, 0});
    engine.terrain.emerge({{0, 9, 0}, {0, 9, 0}});
    EXPECT_EQ(asked(ada, "sit_primary"), 3);
    // Otto has no "sit_primary" to fall back on, so the search goes on to his shared seats: x = 0
    // is used, x = 3 is free.
    EXPECT_EQ(asked(otto, "sit_shared"), 3);
    locations.mark_place_used({3, 9, 0}, true);
    EXPECT_EQ(asked(ada, "sit_shared"), 6);
    EXPECT_EQ(asked(otto, "sit_shared"), 6);
    locations.mark_place_used({6, 9, 0}, true);
    EXPECT_EQ(asked(ada, "sit_primary"), -1);
    locations.mark_place_used({0, 9, 0}, false);
    // The alternative type comes first, so she gets her own seat, which is free again.
    EXPECT_EQ(asked(ada, "sit_shared"), 0);
    player_api.seats.sit_down(*alice, {{0, 9, 0}}, {0, 9, 0});
    // The mark at x = 0 still says "false"; only the seats know of the player.
    EXPECT_EQ(asked(ada, "sit_shared"), -1) << "a player sits there";
    player_api.release(*alice);
}

TEST_F(LocationsTest, ServeInsteadOfEachOther) {
    // The category alone picks the rows: "bed" has no row that isn't primary, "openable" has none
    // that is, and "garden" has no rows at all.
    const struct {
        const char *category, *type, *alternative;
    } cases[] = {{"sittable", "sit_shared", "sit_primary"},
                 {"furnace", "furnace_primary", "furnace_shared"},
                 {"workplace", "workplace_primary", "workplace_tool"},
                 {"bed", "bed_primary", nullptr},
                 {"openable", "home_entrance_door", nullptr},
                 {"garden", "bed_primary", nullptr}};
    for (const auto& c : cases) EXPECT_STREQ(place_type::get_alternative(c.category, c.type), c.alternative) << c.type;
}

TEST_F(LocationsTest, ABuildingIsScannedOnceAllOfItIsThere) {
    put("beds:bed_bottom", {{0, 9, 0}, {4, 9, 0}});
    put("cottages:bench", {{2, 9, 2}});
    put("default:chest", {{2, 9, 4}});
    put("doors:door_wood_a", {{5, 9, 5}, {6, 9, 5}});
    // With 20 nodes around x = 0 to 6, the marker at x = 26 is just inside and the one at x = 27
    // just outside. The third is above the area, which isn't widened upwards.
    put("folkmind:workplace_marker", {{26, 9, 0}, {27, 9, 0}, {0, 11, 0}});
    engine.map.meta({26, 9, 0}).set("surrounding_workplace", "true");
    const auto found = locations.scan_area_for_usable_nodes({6, 10, 6}, {0, 8, 0});
    ASSERT_TRUE(found);
    EXPECT_EQ(to_value(*locations.scan_area_for_usable_nodes({0, 8, 0}, {6, 10, 6})), to_value(*found));
    ASSERT_EQ(found->workplace_type.size(), 1);
    EXPECT_EQ(found->workplace_type[0].building_type, "none");
    EXPECT_TRUE(found->workplace_type[0].surrounding_workplace);

    locations.mark_place_used({2, 9, 2}, true);
    // Two beds, a bench, a chest, two doors and one workplace.
    EXPECT_EQ(locations.clear_metadata_usable_nodes_in_area(*found), 7);
    EXPECT_FALSE(locations.is_used({2, 9, 2}));

    // Only land beside the building goes away, and still the scan has to fail, because it would
    // miss workplaces there.
    engine.unload({26, 9, 0});
    EXPECT_FALSE(locations.scan_area_for_usable_nodes({6, 10, 6}, {0, 8, 0}));
}

}  // namespace
}  // namespace hearthvale
