/*
 * Registers bathroom furniture. Plain pieces come from a table and go to Homewares::add() as they
 * are, while toilets and mirror cabinets are pairs of nodes that turn into each other when
 * punched. Such a pair is tied together by names: each handler holds the full name of the other
 * state, and state_of names the closed one as the basic form. The handlers keep a reference to the
 * Homewares object, which therefore has to outlive the registered items.
 */
#include "engine/engine.h"
#include "engine/world/map.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// Boxes are given in sixteenths of a node, measured from its centre, so -8 and 8 are its faces.
// The floor of the shower base, from -8 to -7, is one sixteenth thick. Without field names, the
// values are the name, description, tiles, boxes and groups, in this order.
const Furniture BATHROOM[] = {
    {"bath_faucet", "Bathroom Faucet", "hwr_knob_*.png",
     sixteenths({{-1, -8, 4, 1, -3, 6}, {-1, -4, -1, 1, -3, 4}, {-4, -8, 4, -3, -6, 5}, {3, -8, 4, 4, -6, 5}}),
     BURNING},
    {"toilet_paper_roll_dispenser", "Toilet Paper Roll Dispenser", "hwr_tp_*.png",
     sixteenths({{-3, -2, 7, 3, 3, 8}, {-2.5, -1.5, 3, 2.5, 2, 7}}), BURNING},
    {"br_sink", "Sink (Bathroom)", "hwr_hw_*.png",
     sixteenths({{-6, 4, -3, 6, 5, 8},
                 {-6, 5, -3, 6, 8, -2},
                 {-6, 5, 6, 6, 8, 8},
                 {-6, 5, -2, -5, 8, 6},
                 {5, 5, -2, 6, 8, 6},
                 {-2, -8, 2, 2, 4, 6}}),
     BURNING},
    {"shower_base", "Shower Base", "hwr_showbas_top.png hwr_showbas_top.png hwr_showbas_sides.png",
     sixteenths({{-8, -8, -8, 8, -7, 8},
                 {-8, -7, -8, 8, -5, -7},
                 {-8, -7, 7, 8, -5, 8},
                 {-8, -7, -7, -7, -5, 7},
                 {7, -7, -7, 8, -5, 7},
                 {-1, -7, -1, 1, -6.5, 1}}),
     BURNING},
    {"shower_top", "Shower Head", "hwr_shk_*.png",
     sixteenths({{-2, -8, 7, 2, 8, 8},
                 {-0.5, 6, -1, 0.5, 7, 7},
                 {-2, 5, -3, 2, 6, 1},
                 {-5, -1, 6, -3, 1, 8},
                 {3, -1, 6, 5, 1, 8}}),
     BURNING},
    {.name = "br_tile",
     .description = "Bathroom Tile",
     .tiles = "hwr_bathroom_tile.png",
     .boxes = {FULL_NODE},
     .groups = "cracky 2, oddly_breakable_by_hand 5, furniture 1",
     .turns = false},
};

// A punch opens or closes the lid. A right click on the top lets the player sit down.
void add_toilets(Homewares& homewares) {
    // Each state is paired with the one that a punch leads to. The closed toilet is the basic
    // form, so its state_of is empty.
    const std::pair<std::string, std::string> states[] = {{"toilet_close", "toilet_open"},
                                                          {"toilet_open", "toilet_close"}};
    for (const auto& [state, other] : states)
        homewares.add({.name = state,
                       .description = "Toilet",
                       .tiles = "default_coral_skeleton.png default_wood.png",
                       .boxes = {{-0.35, -0.5, -0.35, 0.35, 0, 0.5}, {-0.35, 0, 0.2, 0.35, 0.5, 0.5}},
                       .use = Furniture::seat,
                       .state_of = state == "toilet_close" ? "" : "toilet_close",
                       .mesh = "FM_" + state + ".obj"},
                      [&](ItemDef& def) {
                          // Leaves the node without a condition for digging, in both states.
                          def.can_dig = {};
                          // The other state's name is copied into the handler, because the array
                          // of states is gone by the time somebody punches the toilet. A punch on
                          // "toilet_close" gives "homewares:toilet_open", whose own handler leads
                          // back.
                          def.on_punch = [&homewares, other = "homewares:" + other](
                                             Pos pos, Node, Actor, const Pointed&) { homewares.become(pos, other); };
                      });
}

// A mirror cabinet opens and closes together with those above and below it. A closed one has no form, so that nobody
// gets at its contents.
void add_mirrors(Homewares& homewares) {
    Map& map = homewares.engine.map;
    const std::string shut = "homewares:mirror_closed", open = "homewares:mirror";
    // Makes the punch handler for one direction. It turns the punched cabinet first, then runs the
    // new state's on_construct on it, which on closing empties the form, and last hands the
    // position and both names to window_operate() for the neighbours. The new definition is looked
    // up only at the punch, so the closed mirror can name the open one before that is registered.
    const auto turning = [&homewares](const std::string& from, const std::string& to) {
        return [&homewares, from, to](Pos pos, Node, Actor, const Pointed&) {
            homewares.become(pos, to);
            homewares.engine.content.item(to).on_construct(pos);
            homewares.window_operate(pos, from, to);
        };
    };
    // Both states share this body, so that only the doors move: closed, they lie in front of it
    // with a gap of half a sixteenth between them, and open, they stand out at the sides.
    const Cuboid cabinet{-8, -6, 5, 8, 8, 8};
    homewares.add(
        {"mirror_closed", "Mirror",
         "hwr_mirror_top.png hwr_mirror_bottom.png hwr_mirror_right.png hwr_mirror_left.png "
         "default_wood.png hwr_mirror_front.png",
         sixteenths({cabinet, {-8, -6, 4, -0.25, 8, 5}, {0.25, -6, 4, 8, 8, 5}}), BURNING, Furniture::storage},
        [&](ItemDef& def) {
            // Only existing metadata is changed, so none is created just to hold an empty form.
            // The stored items aren't touched and can be reached again once the mirror is open.
            def.on_construct = [&map](Pos pos) {
                if (map.find_meta(pos)) map.meta(pos).set("formspec", "");
            };
            def.on_punch = turning(shut, open);
        });
    homewares.add({.name = "mirror",
                   .description = "Mirror (Open)",
                   .tiles = "hwr_mirror_open_top.png hwr_mirror_open_bottom.png hwr_mirror_open_right.png "
                            "hwr_mirror_open_left.png hwr_mirror_front.png hwr_mirror_open_front.png",
                   .boxes = sixteenths({cabinet, {-8, -6, -3, -7, 8, 5}, {7, -6, -3, 8, 8, 5}}),
                   .groups = BURNING,
                   .use = Furniture::storage,
                   .state_of = "mirror_closed"},
                  [&](ItemDef& def) { def.on_punch = turning(open, shut); });
}

}  // namespace

void register_bathroom(Homewares& homewares) {
    for (const Furniture& piece : BATHROOM) homewares.add(piece);
    add_toilets(homewares);
    add_mirrors(homewares);
}

}  // namespace hearthvale
