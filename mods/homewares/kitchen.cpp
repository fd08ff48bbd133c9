/*
 * Registers the kitchen: a table of pieces that is repeated for colours and woods, a list of
 * single appliances, and a trash can whose contents a button deletes. The table holds what differs
 * between the pieces, and `add_kitchen` joins it with the name, key and texture of one material.
 * All of them go through `Homewares::add`, which makes a node of the description. The boxes
 * written here are in sixteenths of a node, from -8 to 8.
 */
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// ---- Counters and cabinets

const std::vector<Cuboid> COUNTER = sixteenths({{-8, -7, -6, 8, 6, 8}, {-8, 6, -8, 8, 8, 8}, {-8, -8, -5, 8, -7, 8}});
// The doors lie in front of the body, whose front is at z = -6, and the handles stand out to -7.5,
// still under the worktop, which reaches -8. `COUNTER` has to be defined before this, as such
// globals of one source file are initialised in order.
const std::vector<Cuboid> WITH_DOORS = with(
    COUNTER,
    sixteenths({{-7, -6, -7, -0.5, 5, -6}, {0.5, -6, -7, 7, 5, -6}, {-2, 1, -7.5, -1, 3, -7}, {1, 1, -7.5, 2, 3, -7}}));
const std::vector<Cuboid> WITH_DRAWERS = with(
    COUNTER,
    sixteenths({{-7, -6, -7, 7, -1, -6}, {-7, 0, -7, 7, 5, -6}, {-3, -4, -7.5, 3, -3, -7}, {-3, 2, -7.5, 3, 3, -7}}));
const std::vector<Cuboid> UPPER_CABINET = sixteenths({{-8, -5, -6, 8, 8, 8},
                                                      {-7, -4, -7, -0.5, 7, -6},
                                                      {0.5, -4, -7, 7, 7, -6},
                                                      {-2, -3, -7.5, -1, -1, -7},
                                                      {1, -3, -7.5, 2, -1, -7}});

// A piece of furniture that exists in all colours of kitchens and in all woods.
struct KitchenPiece {
    // Doubles as the family in painted kitchens, so it has to be the exact part of the node's name
    // before the colour: `counter_` in `counter_red`.
    const char* name;  // is followed by the colour or the wood
    const char* description;
    const char* tiles;  // drawn over the texture of that colour or wood
    const std::vector<Cuboid>& boxes;
    Furniture::Use use = Furniture::storage;
    bool turns = true;
};
const std::vector<Cuboid> BLOCK{FULL_NODE};
// Entries that end with the boxes are storage and can turn. `counter2_` and `counter1_` give
// `none` instead, and the corner doesn't turn either.
const KitchenPiece KITCHEN[] = {
    {"counter_", "Counter (Vertical Drawers)",
     "^ hwr_enc_bottom.png ^hwr_enc_right.png ^hwr_enc_left.png ^hwr_enc_back.png ^hwr_enc_front.png", WITH_DOORS},
    {"counter2_", "Counter", "^ hwr_enc_bottom.png ^hwr_enc_right.png ^hwr_enc_left.png ^hwr_enc_back.png", COUNTER,
     Furniture::none},
    {"counter3_", "Counter (Horizontal Drawers)",
     "^ hwr_enc_bottom.png ^hwr_enc_right.png ^hwr_enc_left.png ^hwr_enc_back.png ^hwr_enc_front2.png", WITH_DRAWERS},
    {"counter1_", "Counter (Corner)", "^ hwr_corn_r_bottom.png ^hwr_enc_back.png", BLOCK, Furniture::none, false},
    {"sink_", "Counter (Sink)",
     "^hwr_sink_top.png hwr_enc_bottom.png ^hwr_enc_right.png ^hwr_enc_left.png ^hwr_enc_back.png ^hwr_enc_front.png",
     WITH_DOORS},
    {"upcabinet_", "Upper Cabinets",
     "^hwr_up_top.png ^hwr_up_bottom.png ^hwr_up_right.png ^hwr_up_left.png ^ ^hwr_up_front.png", UPPER_CABINET},
};

// Adds one complete kitchen. With the key `red`, the first piece becomes `counter_red` of the
// family `counter_`. Woods aren't painted and get no family, so dye leaves a `counter_wood` as it
// is.
void add_kitchen(Homewares& homewares, const std::string& name, const std::string& key, const std::string& texture,
                 bool painted) {
    for (const KitchenPiece& piece : KITCHEN)
        homewares.add({.name = piece.name + key,
                       .description = name + " " + piece.description,
                       .tiles = texture + ": " + piece.tiles,
                       .boxes = piece.boxes,
                       .use = piece.use,
                       .family = painted ? piece.name : "",
                       .turns = piece.turns});
}

// ---- Appliances, faucets and tiles

const Furniture APPLIANCES[] = {
    {"upcabinet_corner", "Upper Cabinets(corner)", "hwr_grif_sides.png", sixteenths({{-8, -5, -8, 8, 8, 8}}), FITTED,
     Furniture::storage},
    {"dw", "Dishwasher", "hwr_dw_*.png",
     sixteenths({{-8, -7, -7, 8, 8, 8}, {-8, -8, -6, 8, -7, 8}, {-8, -7, -8, 8, 5, -7}, {-8, 6, -8, 8, 8, -7}})},
    {"oven_overhead", "Oven Overhead", "hwr_camp_*.png", sixteenths({{-8, 4, -8, 8, 7, 8}, {-7, 7, -7, 7, 8, 7}})},
    {"coffee_maker", "Coffee Maker", "hwr_cof_*.png",
     sixteenths({{-7, -8, 0, -1, -7, 7},
                 {-7, -7, 5, -1, 0, 7},
                 {-7, 0, 0, -1, 3, 7},
                 {-6, -7, 1, -2, -2, 4.5},
                 {-4.5, -6, -0.5, -3.5, -3, 1}})},
    {"coffee_cup", "Coffee Cup",
     "hwr_cof_top.png hwr_cof_top.png hwr_cof_right.png hwr_cof_left.png hwr_cof_back.png hwr_cof_front.png",
     sixteenths({{1, -8, 1, 6, -3, 6}, {6, -7, 3, 7, -4, 4}})},
    {"faucet_kitchen", "Kitchen Faucet", "hwr_grif_top.png hwr_grif_sides.png",
     sixteenths({{-1, -8, 5, 1, -2, 7},
                 {-1, -3, -2, 1, -2, 5},
                 {-1, -4, -2, 1, -3, 0},
                 {-4, -8, 5, -3, -6, 6},
                 {3, -8, 5, 4, -6, 6}}),
     BURNING},
    {"cutting_board", "Cutting Board", "default_wood.png", sixteenths({{-5, -8, -4, 5, -7, 4}, {5, -8, -1, 8, -7, 1}}),
     BURNING},
    {"tile_kitchen", "White Kitchen Tile", "hwr_kitchen_tile.png", {}, BURNING},
    {"tile_floor_kitchen", "Checker Kitchen Floor Tile", "hwr_kitchen_floor_tile.png", {}, BURNING},
};

void add_trash_can(Homewares& homewares) {
    Engine& engine = homewares.engine;
    const Furniture can{"trash_can", "Trash Can", "default_steel_block.png",
                        sixteenths({{-6, -8, -6, 6, 6, 6}, {-7, 6, -7, 7, 7, 7}, {-2, 7, -1, 2, 8, 1}}),
                        "cracky 2, oddly_breakable_by_hand 2, furniture 1"};
    homewares.add(can, [&](ItemDef& def) {
        // Six slots that may still be full when the can is dug, unlike those of storage furniture.
        homewares.default_.store_things(def, {.lists = {{"trashlist", 6}},
                                              .infotext = "Trash Can",
                                              .form = "size[8,5]button[0.5,0.5;3,1;empty;Empty Trash]"
                                                      "list[node;trashlist;4,0;3,2;]list[player;main;0,2.2;8,2;]"
                                                      "exit_button[2.5,4.3;3,1;;CLOSE]",
                                              .log = {.move = "moves stuff in trash can",
                                                      .put = "moves stuff to trash can",
                                                      .take = "takes stuff from trash can"},
                                              .dug_with_contents = true});
        // The handler is called long after this function has returned. It therefore holds the
        // engine, which lives on, and nothing that is local here, such as `can`.
        def.on_receive_fields = [&engine](Pos pos, const std::string&, const Fields& fields, Actor sender) {
            // Closing the form also sends fields, and that must leave the contents alone.
            if (!fields.contains("empty")) return;
            Inventory& inventory = engine.map.meta(pos).inventory();
            // Puts in a list of empty stacks of the same size. With a size of 0, the six slots
            // would be gone after the first click.
            inventory.set_list("trashlist", Inventory::List(inventory.list("trashlist").size()));
            engine.feed.play({"trash"}, {.to_player = sender.name()});
            engine.log.action(escape_log(sender.name()) + " empties trash can at " + position_text(pos));
        };
    });
}

}  // namespace

void register_kitchen(Homewares& homewares) {
    // A hue without a colour for kitchens is skipped. The check also guards the string below, to
    // which a null pointer must not be appended.
    for (const Hue& hue : HUES)
        if (hue.kitchen)
            add_kitchen(homewares, hue.name, hue.key,
                        std::string("default_coral_skeleton.png^[colorize:") + hue.kitchen, true);
    // For woods, `kitchen` is the start of the description and not a colour. The texture follows
    // from the key, as `default_wood.png` does from `wood`.
    for (const Material& wood : WOODS)
        add_kitchen(homewares, wood.kitchen, wood.key, std::string("default_") + wood.key + ".png", false);
    for (const Furniture& piece : APPLIANCES) homewares.add(piece);
    add_trash_can(homewares);
}

}  // namespace hearthvale
