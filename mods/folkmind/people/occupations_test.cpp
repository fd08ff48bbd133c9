/*
 * Tests which occupations a building offers and what a villager gets from one. The first case
 * registers occupations and compares the lists of names for several buildings and workplaces
 * nearby. The second makes one creature a smith twice and then a child, so that leftovers of an
 * earlier round would show.
 */
#include "mods/folkmind/people/occupations.h"

#include "mods/folkmind/folk_test.h"
#include "mods/folkmind/hands/inventory.h"
#include "mods/folkmind/mind/leisure.h"

namespace hearthvale {
namespace {

// The base class is built first, so `folkmind` exists when this reference is bound.
struct OccupationsTest : FolkTest {
    Occupations& occupations = folkmind.occupations;
};

TEST_F(OccupationsTest, FitTheBuildingsForWhichTheyWereMade) {
    occupations.register_occupation("a:anybody", {});
    occupations.register_occupation("b:miller", {.building_types = {"mill", "house"}});
    occupations.register_occupation(
        "c:farmer", {.building_types = {"farm"}, .surrounding_building_types = {{"field", {"house", "hut"}}}});
    occupations.register_occupation("d:dreamer", {.state_program = ProgramCall{.program_name = "d:dream"}});

    const Occupations::Nearby field{"field", "house"}, field_of_hut{"field", "hut"}, mill{"mill", "house"};
    using Names = std::vector<std::string>;
    EXPECT_EQ(occupations.get_for_building("tower", {}), Names{"a:anybody"});
    EXPECT_EQ(occupations.get_for_building("house", {mill}), (Names{"a:anybody", "b:miller"}));
    // The farmer can't live in a house, so both of his entries come from the two fields.
    EXPECT_EQ(occupations.get_for_building("house", {field, field}),
              (Names{"a:anybody", "b:miller", "c:farmer", "c:farmer"}));
    // Here he is listed once for living in the farm and once for the field, whose origin type is
    // compared instead of the building's own.
    EXPECT_EQ(occupations.get_for_building("farm", {field_of_hut}), (Names{"a:anybody", "c:farmer", "c:farmer"}));
    EXPECT_EQ(occupations.registered_occupations().size(), 3) << "nobody knows the program of the fourth";

    // The new definition replaces the old one as a whole, so the miller now fits the tower.
    occupations.register_occupation("b:miller", {.building_types = {"tower"}});
    EXPECT_EQ(occupations.get_for_building("tower", {}), (Names{"a:anybody", "b:miller"}));
}

// Both rounds use the same creature. The coal must still count 3 in the second, not 6, and the
// woman must not keep the man's picture.
TEST_F(OccupationsTest, MakeSomebodyOfAGrownUp) {
    occupations.register_occupation(
        "a:smith",
        {.textures = {{"smith.png", {"male", "adult", "a:smith"}}},
         .initial_inventory = {{.name = "a:coal", .count = 3}, {.name = "a:nail", .random = true, .min = 5, .max = 9}},
         .properties = {.initial_trader_status = TraderStatus::casual, .enable_gift_items_hints = false},
         .state_program = program(Idle{}),
         .schedules_entries = {{7, {program(Wander{})}}}});
    Creature& self = villager();
    for (const Gender gender : {Gender::male, Gender::female}) {
        folkmind.newcomers.initialize(self, nullptr, {.occupation_name = "a:smith", .gender = gender});
        const Villager& he = *FolkMind::villager(self);
        EXPECT_EQ(he.selected_texture, gender == Gender::male ? "smith.png" : "") << "there is no picture of her";
        EXPECT_EQ(inventory_contains(he, "a:coal")->count, 3);
        EXPECT_TRUE(inventory_contains(he, "a:nail")->count >= 5 && inventory_contains(he, "a:nail")->count <= 9);
        EXPECT_EQ(he.trader_data.trader_status, TraderStatus::casual);
        EXPECT_FALSE(he.gift_data.enable_gift_items_hints);
        EXPECT_EQ(he.execution.state_process->program_name, Idle::NAME);
        EXPECT_EQ(self.data<Habits>()->schedules.generic.at(0).at(7).front().program_name, Wander::NAME);
    }
    // The schedule of the last round has to be gone, although the occupation is named again.
    folkmind.newcomers.initialize(self, nullptr, {.occupation_name = "a:smith", .age = Age::child});
    EXPECT_TRUE(self.data<Habits>()->schedules.generic.empty()) << "a child has no occupation";
    EXPECT_TRUE(self.child);
}

}  // namespace
}  // namespace hearthvale
