// The types of villages that the game brings.
#include "mods/townweave/townweave.h"

namespace hearthvale {

// Fills `types` from one table with a row for each type. A field that a row leaves out keeps the
// default that `VillageType` gives it, so the last rows hold little more than a name. Designated
// initializers must follow the order in which the fields are declared; a field out of its place
// doesn't compile.
void TownWeave::register_village_types() {
    // Lone houses of the last ones are named after what they are.
    const auto made_of = [this](void (Materials::*draw)(Random&, ReplacementList&) const) {
        // `draw` is copied into the function, while `materials` is reached through `this` each
        // time the function runs. The `TownWeave` object must therefore outlive these functions
        // and stay at its address. `random` and `list` are passed on by reference, so what `draw`
        // does to them reaches the caller.
        return [this, draw](Random& random, ReplacementList& list) { (materials.*draw)(random, list); };
    };
    // Shared by the rows that need the cottages package; orvel, quessant and chateau, for example,
    // keep the default instead.
    const std::vector<std::string> rural{"cottages"};
    // The rows up to `tent` give `min` and `max`. From `tower` on, each row sets `only_single` and
    // leaves both out. `well` borrows the replacement function of `medieval`, so a change to that
    // function alters both types.
    const VillageType rows[] = {
        {.name = "orvel",
         .min = 20,
         .max = 40,
         .texture = "default_stone_brick.png",
         .replacement_function = made_of(&Materials::replacements_orvel)},
        {.name = "quessant",
         .min = 30,
         .max = 70,
         .texture = "default_brick.png",
         .sapling_divisor = 5,
         .plant_type = "farming:cotton_8",
         .plant_frequency = 1,
         .replacement_function = made_of(&Materials::replacements_quessant)},
        {.name = "medieval",
         .min = 25,
         .max = 60,
         .space_between_buildings = 2,
         .mods = rural,
         .texture = "cottages_oldstone_straw.png",
         .plant_type = "farming:wheat_8",
         .plant_frequency = 1,
         .roadsize_list = {2, 3, 4, 5, 6},
         .replacement_function = made_of(&Materials::replacements_medieval)},
        {.name = "charachoal",
         .min = 10,
         .max = 15,
         .mods = rural,
         .texture = "default_coal_block.png",
         .replacement_function = made_of(&Materials::replacements_charachoal)},
        {.name = "lumberjack",
         .min = 10,
         .max = 30,
         .mods = rural,
         .texture = "default_tree.png",
         .name_prefix = "Camp ",
         .sapling_divisor = 1,
         .plant_type = "default:junglegrass",
         .plant_frequency = 24,
         .replacement_function = made_of(&Materials::replacements_lumberjack)},
        {.name = "claytrader",
         .min = 10,
         .max = 20,
         .mods = rural,
         .texture = "default_clay.png",
         .replacement_function = made_of(&Materials::replacements_claytrader)},
        {.name = "logcabin",
         .min = 15,
         .max = 30,
         .mods = rural,
         .texture = "default_wood.png",
         .replacement_function = made_of(&Materials::replacements_logcabin)},
        {.name = "tent",
         .min = 5,
         .max = 20,
         .space_between_buildings = 2,
         .mods = rural,
         .texture = "wool_white.png",
         .name_prefix = "Tent at ",
         .replacement_function = made_of(&Materials::replacements_tent)},
        // Only lone houses are of these.
        {.name = "tower",
         .mods = rural,
         .texture = "default_mese.png",
         .name_prefix = "Tower at ",
         .only_single = true,
         .replacement_function = made_of(&Materials::replacements_tower)},
        {.name = "chateau",
         .texture = "default_gold_block.png",
         .name_prefix = "Chateau ",
         .only_single = true,
         .replacement_function = made_of(&Materials::replacements_chateau)},
        {.name = "forge", .name_prefix = "Forge at ", .only_single = true},
        {.name = "tavern", .name_prefix = "Inn at ", .only_single = true},
        {.name = "well",
         .name_prefix = "Well at ",
         .only_single = true,
         .replacement_function = made_of(&Materials::replacements_medieval)},
        {.name = "trader", .name_prefix = "Trading post ", .only_single = true},
        {.name = "sawmill", .name_prefix = "Sawmill at ", .only_single = true},
        {.name = "farm_tiny", .name_prefix = "House ", .only_single = true},
        {.name = "farm_full", .name_prefix = "Farm ", .only_single = true},
        {.name = "single", .name_prefix = "House ", .only_single = true},  // all that may stand alone
    };
    // Types are added in the order of the rows. The array ends with this method, so `types`
    // mustn't keep references to its rows.
    for (const VillageType& type : rows) types.add_village_type(type);
}

}  // namespace hearthvale
