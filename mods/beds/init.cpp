/*
 * Sets up the beds when the game starts, from two sets of constant data and a constructor that
 * hands them to the engine. Each set goes through `register_bed`, which makes a foot node and a
 * head node from it. Placing, turning, sleeping and waking then run through callbacks that capture
 * this object, so it has to stay at its address for as long as the engine can call them.
 */
#include "mods/beds/beds.h"

#include "engine/content/registry.h"
#include "engine/engine.h"

namespace hearthvale {
namespace {

const BedDef FANCY{
    .description = "Fancy Bed",
    .image = "beds_bed_fancy.png",
    .bottom = {.tiles = {"beds_bed_top1.png", "beds_bed_under.png", "beds_bed_side1.png",
                         "beds_bed_side1.png^[transformFX", "beds_bed_foot.png", "beds_bed_foot.png"},
               .nodebox = {{-0.5, -0.5, -0.5, -0.375, -0.065, -0.4375},
                           {0.375, -0.5, -0.5, 0.5, -0.065, -0.4375},
                           {-0.5, -0.375, -0.5, 0.5, -0.125, -0.4375},
                           {-0.5, -0.375, -0.5, -0.4375, -0.125, 0.5},
                           {0.4375, -0.375, -0.5, 0.5, -0.125, 0.5},
                           {-0.4375, -0.3125, -0.4375, 0.4375, -0.0625, 0.5}}},
    .top = {.tiles = {"beds_bed_top2.png", "beds_bed_under.png", "beds_bed_side2.png",
                      "beds_bed_side2.png^[transformFX", "beds_bed_head.png", "beds_bed_head.png"},
            .nodebox = {{-0.5, -0.5, 0.4375, -0.375, 0.1875, 0.5},
                        {0.375, -0.5, 0.4375, 0.5, 0.1875, 0.5},
                        {-0.5, 0, 0.4375, 0.5, 0.125, 0.5},
                        {-0.5, -0.375, 0.4375, 0.5, -0.125, 0.5},
                        {-0.5, -0.375, -0.5, -0.4375, -0.125, 0.5},
                        {0.4375, -0.375, -0.5, 0.5, -0.125, 0.5},
                        {-0.4375, -0.3125, -0.5, 0.4375, -0.0625, 0.4375}}},
    .selectionbox = {-0.5, -0.5, -0.5, 0.5, 0.06, 1.5},
};

const BedDef SIMPLE{
    .description = "Simple Bed",
    .image = "beds_bed.png",
    .bottom = {.tiles = {"beds_bed_top_bottom.png^[transformR90", "beds_bed_under.png", "beds_bed_side_bottom_r.png",
                         "beds_bed_side_bottom_r.png^[transformfx", "beds_transparent.png", "beds_bed_side_bottom.png"},
               .nodebox = {{-0.5, -0.5, -0.5, 0.5, 0.0625, 0.5}}},
    .top = {.tiles = {"beds_bed_top_top.png^[transformR90", "beds_bed_under.png", "beds_bed_side_top_r.png",
                      "beds_bed_side_top_r.png^[transformfx", "beds_bed_side_top.png", "beds_transparent.png"},
            .nodebox = {{-0.5, -0.5, -0.5, 0.5, 0.0625, 0.5}}},
    .selectionbox = {-0.5, -0.5, -0.5, 0.5, 0.0625, 1.5},
};

}  // namespace

Beds::Beds(Engine& engine, PlayerApi& player_api)
    : player(engine.players),
      engine_(engine),
      player_api_(player_api),
      night_skip_enabled_(engine.settings, "enable_bed_night_skip", true, "The night ends when all players sleep.") {
    // The respawn callback searches `spawn` when it is called, so it can be added before
    // `read_spawns` fills the map.
    register_sleeping();
    register_bed("beds:fancy_bed", FANCY);
    register_bed("beds:bed", SIMPLE);
    // The targets are the names that `register_bed` makes by adding _bottom and _top to beds:bed.
    engine.content.register_alias("beds:bed_bottom_red", "beds:bed_bottom");
    engine.content.register_alias("beds:bed_top_red", "beds:bed_top");
    read_spawns();
}

}  // namespace hearthvale
