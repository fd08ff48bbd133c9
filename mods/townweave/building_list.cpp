#include "mods/townweave/building_list.h"

namespace hearthvale {
namespace {

// clang-format off
const BuildingEntry BUILDINGS[] = {
    {.scm = "house_1_0", .typ = "house", .weight = {{"orvel", 1}, {"single", 2}}, .yoff = 0, .inh = 4},
    {.scm = "wheat_field", .typ = "field", .weight = {{"orvel", 1}}, .yoff = 0, .inh = -1},
    {.scm = "cotton_field", .typ = "field", .weight = {{"orvel", 1}}, .yoff = 0, .inh = -1},
    {.scm = "lamp", .typ = "lamp", .weight = {{"orvel", 1.0 / 5}}, .yoff = 1, .no_rotate = true},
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
};
// clang-format on

}  // namespace

std::vector<BuildingEntry> village_buildings() {
    std::vector<BuildingEntry> buildings(std::begin(BUILDINGS), std::end(BUILDINGS));
    for (BuildingEntry& building : buildings) building.vxp_path = "townweave/schems/";
    return buildings;
}

}  // namespace hearthvale
