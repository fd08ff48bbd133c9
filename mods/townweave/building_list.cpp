/*
 * Holds a fixed table of buildings and hands out a copy of it with the folder of the plans filled
 * in. An entry names its plan in `scm` and is tied to village types by the names in its `weight`
 * list. Entries of this kind go to Buildings::add_building, which reads the plan and gives the
 * building its number; Buildings::init_weights then turns the weights into shares of a random
 * draw. The fields of an entry have to be written in the order in which BuildingEntry declares
 * them, and a field that is left out keeps its default.
 */
#include "mods/townweave/building_list.h"

namespace hearthvale {
namespace {

// clang-format off
const BuildingEntry BUILDINGS[] = {
    {.scm = "house_1_0", .typ = "house", .weight = {{"orvel", 1}, {"single", 2}}, .yoff = 0, .inh = 4},
    {.scm = "wheat_field", .typ = "field", .weight = {{"orvel", 1}}, .yoff = 0, .inh = -1},
    {.scm = "cotton_field", .typ = "field", .weight = {{"orvel", 1}}, .yoff = 0, .inh = -1},
    {.scm = "lamp", .typ = "lamp", .weight = {{"orvel", 1.0 / 5}}, .yoff = 1, .no_rotate = true, .avoid = "lamp"},
    {.scm = "well", .typ = "well", .weight = {{"orvel", 1}}, .yoff = -5, .no_rotate = true, .pervillage = 1},
    {.scm = "fountain", .typ = "fountain", .weight = {{"orvel", 1.0 / 4}}, .yoff = 0, .axis = 1, .pervillage = 3},
    {.scm = "small_house_1_0", .typ = "house", .weight = {{"orvel", 1}, {"single", 2}}, .yoff = 0, .inh = 2},
    {.scm = "house_with_garden_1_0", .typ = "house", .weight = {{"orvel", 1}, {"single", 2}}, .yoff = 0, .inh = 3},
    {.scm = "church_1_0", .typ = "church", .weight = {{"orvel", 1}}, .yoff = 0, .inh = -1, .pervillage = 1},
    {.scm = "tower_1_0", .typ = "tower", .weight = {{"orvel", 1.0 / 7}, {"single", 1}}, .yoff = 0, .inh = -1},
    {.scm = "forge_1_0", .typ = "forge", .weight = {{"orvel", 1}, {"single", 1.0 / 3}}, .yoff = 0, .inh = -1, .pervillage = 2},
    {.scm = "library_1_0", .typ = "library", .weight = {{"orvel", 1}}, .yoff = 0, .inh = -1, .pervillage = 2},
    {.scm = "inn_1_0", .typ = "inn", .weight = {{"orvel", 1.0 / 2}, {"single", 1.0 / 3}}, .yoff = 0, .inh = -1, .guests = -2, .pervillage = 4},
    {.scm = "pub_1_0", .typ = "tavern", .weight = {{"orvel", 1.0 / 3}, {"single", 1.0 / 3}}, .yoff = 0, .inh = -1, .pervillage = 2},

    {.scm = "logcabin1", .typ = "hut", .weight = {{"logcabin", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 2},
    {.scm = "logcabin2", .typ = "hut", .weight = {{"logcabin", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 2},
    {.scm = "logcabin3", .typ = "hut", .weight = {{"logcabin", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 3},
    {.scm = "logcabin4", .typ = "hut", .weight = {{"logcabin", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 3},
    {.scm = "logcabin5", .typ = "hut", .weight = {{"logcabin", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 1},

    {.scm = "medieval_cottage", .typ = "house", .weight = {{"medieval", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 2},
    {.scm = "medieval_weaver", .typ = "house", .weight = {{"medieval", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 3},
    {.scm = "medieval_cooper", .typ = "house", .weight = {{"medieval", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 2},
    {.scm = "medieval_merchant", .typ = "house", .weight = {{"medieval", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 4},
    {.scm = "medieval_hut", .typ = "hut", .weight = {{"medieval", 1.0 / 2}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 1},
    {.scm = "medieval_farm_small", .typ = "farm_tiny", .weight = {{"medieval", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 2},
    {.scm = "medieval_farm_stable", .typ = "farm_tiny", .weight = {{"medieval", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 3},
    {.scm = "medieval_farm_barn", .typ = "farm_full", .weight = {{"medieval", 1}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 4},
    {.scm = "medieval_farm_large", .typ = "farm_full", .weight = {{"medieval", 1.0 / 2}, {"single", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 6},
    {.scm = "medieval_church", .typ = "church", .weight = {{"medieval", 3}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1, .pervillage = 1},
    {.scm = "medieval_smithy", .typ = "forge", .weight = {{"medieval", 2}, {"single", 1.0 / 3}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 2, .pervillage = 1},
    {.scm = "medieval_mill", .typ = "mill", .weight = {{"medieval", 1}, {"single", 1.0 / 3}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 2, .pervillage = 1},
    {.scm = "medieval_inn", .typ = "inn", .weight = {{"medieval", 2}, {"single", 1.0 / 3}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1, .guests = -2, .pervillage = 1},
    {.scm = "medieval_bakery", .typ = "bakery", .weight = {{"medieval", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = 2, .pervillage = 1},
    {.scm = "medieval_well", .typ = "well", .weight = {{"medieval", 1}}, .yoff = -5, .orients = {1}, .axis = 1, .pervillage = 1},
    {.scm = "medieval_market", .typ = "shop", .weight = {{"medieval", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1, .pervillage = 1},
    {.scm = "medieval_grain_field", .typ = "field", .weight = {{"medieval", 1.0 / 2}, {"fields", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1},
    {.scm = "medieval_garden", .typ = "field", .weight = {{"medieval", 1.0 / 3}, {"fields", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1},
    {.scm = "medieval_orchard", .typ = "field", .weight = {{"medieval", 1.0 / 4}, {"fields", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1},
    {.scm = "medieval_pasture", .typ = "pasture", .weight = {{"medieval", 1.0 / 4}, {"fields", 1}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1},
    {.scm = "medieval_hay_barn", .typ = "shed", .weight = {{"medieval", 1.0 / 4}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1},
    {.scm = "medieval_wagon", .typ = "wagon", .weight = {{"medieval", 1.0 / 6}}, .yoff = 0, .orients = {1}, .axis = 1, .inh = -1, .pervillage = 2},

    {.scm = "quessant_narrow_house", .typ = "house", .weight = {{"quessant", 3}, {"single", 1.0 / 3}}, .yoff = 0, .inh = 3},
    {.scm = "quessant_merchant_house", .typ = "house", .weight = {{"quessant", 2}}, .yoff = 0, .inh = 5},
    {.scm = "quessant_row_houses", .typ = "house", .weight = {{"quessant", 2}}, .yoff = 0, .inh = 4},
    {.scm = "quessant_cloth_shop", .typ = "shop", .weight = {{"quessant", 1}}, .yoff = 0, .inh = 2, .pervillage = 4},
    {.scm = "quessant_townhall", .typ = "townhall", .weight = {{"quessant", 1}}, .yoff = 0, .inh = -1, .pervillage = 1},
    {.scm = "quessant_well", .typ = "well", .weight = {{"quessant", 1}}, .yoff = -4, .no_rotate = true, .pervillage = 2},
    {.scm = "quessant_cotton_garden", .typ = "field", .weight = {{"quessant", 1}}, .yoff = 0, .inh = -1, .pervillage = 8},

    {.scm = "charachoal_hut", .typ = "hut", .weight = {{"charachoal", 3}, {"single", 1.0 / 3}}, .yoff = 0, .inh = 2},
    {.scm = "charachoal_house", .typ = "hut", .weight = {{"charachoal", 2}}, .yoff = 0, .inh = 2},
    {.scm = "charachoal_kiln", .typ = "charachoal", .weight = {{"charachoal", 4}, {"single", 1.0 / 3}}, .yoff = 0, .inh = -1, .pervillage = 1},
    {.scm = "charachoal_shed", .typ = "shed", .weight = {{"charachoal", 1.0 / 24}}, .yoff = 0, .pervillage = 1},

    {.scm = "lumberjack_hut", .typ = "lumberjack", .weight = {{"lumberjack", 3}, {"single", 1.0 / 3}}, .yoff = 0, .inh = 2},
    {.scm = "lumberjack_bunkhouse", .typ = "lumberjack", .weight = {{"lumberjack", 2}}, .yoff = 0, .inh = 4},
    {.scm = "lumberjack_clearing", .typ = "forrest", .weight = {{"lumberjack", 1}}, .yoff = 0, .inh = -1, .pervillage = 4},
    {.scm = "lumberjack_store", .typ = "shed", .weight = {{"lumberjack", 1.0 / 12}}, .yoff = 0, .pervillage = 2},

    {.scm = "claytrader_house", .typ = "house", .weight = {{"claytrader", 3}, {"single", 1.0 / 3}}, .yoff = 0, .inh = 3},
    {.scm = "claytrader_store", .typ = "trader", .weight = {{"claytrader", 1}}, .yoff = 0, .inh = 2, .pervillage = 2},
    {.scm = "claytrader_pottery", .typ = "shop", .weight = {{"claytrader", 1.0 / 12}}, .yoff = 0, .inh = -1, .pervillage = 1},
    {.scm = "claytrader_pit", .typ = "pit", .weight = {{"claytrader", 1}}, .yoff = -4, .pervillage = 3},

    {.scm = "tent_for_two", .typ = "hut", .weight = {{"tent", 3}}, .yoff = 0, .inh = 2},
    {.scm = "tent_for_one", .typ = "hut", .weight = {{"tent", 2}}, .yoff = 0, .inh = 1},
    {.scm = "tent_pavilion", .typ = "tent", .weight = {{"tent", 1}, {"single", 1.0 / 4}}, .yoff = 0, .inh = 1},
    {.scm = "tent_market", .typ = "shop", .weight = {{"tent", 1.0 / 4}}, .yoff = 0, .inh = -1, .pervillage = 1},
    {.scm = "tent_fire", .typ = "bench", .weight = {{"tent", 1}}, .yoff = 0, .pervillage = 1},

    // Buildings that only stand alone, and fields for medieval villages.
    {.scm = "watchtower", .typ = "tower", .weight = {{"tower", 1}, {"single", 1}}, .yoff = 0, .inh = 1},
    {.scm = "roadside_forge", .typ = "forge", .weight = {{"forge", 1}, {"single", 1.0 / 2}}, .yoff = 0, .inh = 1},
    {.scm = "roadside_inn", .typ = "tavern", .weight = {{"tavern", 1}, {"single", 1.0 / 2}}, .yoff = 0, .inh = 6, .guests = -2},
    {.scm = "wayside_well", .typ = "well", .weight = {{"well", 1}, {"single", 1.0 / 2}}, .yoff = -5},
    {.scm = "trading_post", .typ = "trader", .weight = {{"trader", 1}, {"single", 1.0 / 2}}, .yoff = 0, .inh = 1},
    {.scm = "chateau", .typ = "chateau", .weight = {{"chateau", 1}, {"single", 1.0 / 3}}, .yoff = 0, .inh = 7, .guests = -3},
    {.scm = "sawmill", .typ = "sawmill", .weight = {{"sawmill", 1}, {"single", 1.0 / 2}}, .yoff = -1, .inh = 2},
    {.scm = "smallholding", .typ = "farm_tiny", .weight = {{"farm_tiny", 1}, {"single", 1}}, .yoff = 0, .inh = 2},
    {.scm = "courtyard_farm", .typ = "farm_full", .weight = {{"farm_full", 1}, {"single", 1}}, .yoff = 0, .inh = 6},
    {.scm = "field_strips", .typ = "field", .weight = {{"fields", 1}, {"medieval", 1.0 / 4}}, .yoff = 0, .inh = -1},
    {.scm = "pasture", .typ = "pasture", .weight = {{"fields", 1}, {"medieval", 1.0 / 4}}, .yoff = 0, .inh = -1},
};
// clang-format on

}  // namespace

// A weight counts only against the other weights under the same name. The five log cabins each
// have "logcabin" 1: if all are added and no other building uses that name, the total is 5 and
// init_weights gives each 3000 / 5 = 600 of the 3000 draws. A sixth with weight 1 would lower each
// to 500, so a new entry also changes how often its neighbours appear. Fractions need the `1.0 /`:
// `1 / 4` would be a whole-number division with the result 0, and a building with weight 0 is left
// out of the draw.
std::vector<BuildingEntry> village_buildings() {
    // The copy keeps the table's order. In a world that has already saved its ids, an entry
    // inserted in the middle moves no older number, since Buildings::number_of puts unknown ids at
    // the end. The id is made of the ground size and `scm`, so renaming an entry makes it a new
    // building with a new number, while the old number stays taken. For the same reason `scm`
    // should be unique: two entries with the same name and ground size would share one number, and
    // the second record would replace the first.
    std::vector<BuildingEntry> buildings(std::begin(BUILDINGS), std::end(BUILDINGS));
    // The loop needs the reference, or the folder would be set on temporary copies and lost. The
    // slash at the end is needed too, because add_building joins `vxp_path` and `scm` with nothing
    // between them: "well" becomes "townweave/schems/well". The same string is the key under which
    // the ways through the building are looked up and the key of its entry in the build chest, so
    // a change of folder has to be made in the stored ways as well, or the buildings lose their
    // beds, workplaces and front doors.
    for (BuildingEntry& building : buildings) building.vxp_path = "townweave/schems/";
    // Being in this list doesn't yet make a building available. Buildings::add_building skips an
    // entry when none of its weight names besides "single" is a known village type, or when its
    // plan can't be read. That is why even the buildings that stand alone name another type, as
    // `watchtower` does with "tower"; with "single" as its only name it would be refused. Once an
    // entry is accepted, its "single" weight counts in the draw, whichever of its types got it
    // accepted.
    return buildings;
}

}  // namespace hearthvale
