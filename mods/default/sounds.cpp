/*
 * Builds sound tables for node materials by filling gaps: a caller's table keeps the sounds it
 * has, the material supplies what is lacking, and general defaults come last. The material
 * functions all go through fill_all, which runs fill with the material's sounds and then
 * node_sound_defaults, which runs fill once more. That order decides which sound wins, since fill
 * doesn't replace a sound that is present. Tables are shared pointers and are changed in place, so
 * everyone who holds the same table sees the additions.
 */
#include "mods/default/sounds.h"

namespace hearthvale {
namespace {

// Tests the four sounds one by one, so a table with only `dug` still gets the others. A sound that
// `kind` lacks stays unset and can be filled by a later call.
NodeSoundsPtr fill(NodeSoundsPtr table, const NodeSounds& kind) {
    // A null table becomes a new one here, before the lines below dereference it.
    if (!table) table = std::make_shared<NodeSounds>();
    if (!table->footstep) table->footstep = kind.footstep;
    if (!table->dig) table->dig = kind.dig;
    if (!table->dug) table->dug = kind.dug;
    if (!table->place) table->place = kind.place;
    return table;
}

// The material has to go first. Stone names no `place`, so the second step gives it
// "default_place_node_hard"; dirt has PLACE by then and keeps it.
NodeSoundsPtr fill_all(NodeSoundsPtr table, const NodeSounds& kind) {
    return node_sound_defaults(fill(std::move(table), kind));
}

// Materials that want this sound must name it, or they end up with the hard one from
// node_sound_defaults.
const Sound PLACE{"default_place_node", 1.0};

}  // namespace

// Fills nothing in, so gaps in `own` remain until the result is passed to a material function.
NodeSoundsPtr node_sounds(NodeSounds own) { return std::make_shared<NodeSounds>(std::move(own)); }

NodeSoundsPtr node_sound_defaults(NodeSoundsPtr table) {
    // There is no `dig` here: if neither the caller nor the material has one, it stays unset.
    return fill(std::move(table), {.footstep = Sound{"", 1.0},
                                   .dug = Sound{"default_dug_node", 0.25},
                                   .place = Sound{"default_place_node_hard", 1.0}});
}

NodeSoundsPtr node_sound_stone_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table),
                    {.footstep = Sound{"default_hard_footstep", 0.3}, .dug = Sound{"default_hard_footstep", 1.0}});
}

NodeSoundsPtr node_sound_dirt_defaults(NodeSoundsPtr table) {
    return fill_all(
        std::move(table),
        {.footstep = Sound{"default_dirt_footstep", 0.4}, .dug = Sound{"default_dirt_footstep", 1.0}, .place = PLACE});
}

NodeSoundsPtr node_sound_sand_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table), {.footstep = Sound{"default_sand_footstep", 0.05},
                                       .dug = Sound{"default_sand_footstep", 0.15},
                                       .place = PLACE});
}

NodeSoundsPtr node_sound_gravel_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table), {.footstep = Sound{"default_gravel_footstep", 0.1},
                                       .dig = Sound{"default_gravel_dig", 0.35},
                                       .dug = Sound{"default_gravel_dug", 1.0},
                                       .place = PLACE});
}

NodeSoundsPtr node_sound_wood_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table),
                    {.footstep = Sound{"default_wood_footstep", 0.3}, .dug = Sound{"default_wood_footstep", 1.0}});
}

NodeSoundsPtr node_sound_leaves_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table), {.footstep = Sound{"default_grass_footstep", 0.45},
                                       .dug = Sound{"default_grass_footstep", 0.7},
                                       .place = PLACE});
}

NodeSoundsPtr node_sound_glass_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table), {.footstep = Sound{"default_glass_footstep", 0.3},
                                       .dig = Sound{"default_glass_footstep", 0.5},
                                       .dug = Sound{"default_break_glass", 1.0}});
}

NodeSoundsPtr node_sound_ice_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table), {.footstep = Sound{"default_ice_footstep", 0.3},
                                       .dig = Sound{"default_ice_dig", 0.5},
                                       .dug = Sound{"default_ice_dug", 0.5}});
}

NodeSoundsPtr node_sound_metal_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table), {.footstep = Sound{"default_metal_footstep", 0.4},
                                       .dig = Sound{"default_dig_metal", 0.5},
                                       .dug = Sound{"default_dug_metal", 0.5},
                                       .place = Sound{"default_place_node_metal", 0.5}});
}

NodeSoundsPtr node_sound_water_defaults(NodeSoundsPtr table) {
    // Water has only a footstep of its own, so `dug` and `place` come from the general defaults.
    return fill_all(std::move(table), {.footstep = Sound{"default_water_footstep", 0.2}});
}

NodeSoundsPtr node_sound_snow_defaults(NodeSoundsPtr table) {
    return fill_all(std::move(table), {.footstep = Sound{"default_snow_footstep", 0.2},
                                       .dig = Sound{"default_snow_footstep", 0.3},
                                       .dug = Sound{"default_snow_footstep", 0.3},
                                       .place = PLACE});
}

}  // namespace hearthvale
