// Furniture for bedrooms and studies, and a barrel, stairs and stools for any room.
#include <fmt/format.h>

#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// Groups shared by the console, with and without its cartridge, and by the loose cartridge.
constexpr const char* PLASTIC = "snappy 1, bendy 2, cracky 1";

// The front is at negative z: before the body lie two drawer fronts, with a gap between heights 0
// and 1, and a knob on each that reaches the face of the node at -8.
const std::vector<Cuboid> NIGHTSTAND = sixteenths({{-7, -8, -6, 7, 8, 8},
                                                   {-6, -7, -7, 6, 0, -6},
                                                   {-6, 1, -7, 6, 7, -6},
                                                   {-1, -4, -8, 1, -3, -7},
                                                   {-1, 4, -8, 1, 5, -7}});
// BEDROOM copies these boxes when it is initialised, so they have to be defined above it in this
// file.
const std::vector<Cuboid> CONSOLE = sixteenths(
    {{-6, -8, -5, 6, -6, 5}, {-5, -6, -4, 5, -5, 4}, {-4, -7.5, -5.5, -3, -6.5, -5}, {3, -7.5, -5.5, 4, -6.5, -5}});
// The boxes add four rails between the legs, a seat from 4 to 6 and a cushion on it that is one
// sixteenth narrower on each side.
const std::vector<Cuboid> STOOL = on_legs(6, 2, 4,
                                          {{-4, -4, -5.5, 4, -3, -4.5},
                                           {-4, -4, 4.5, 4, -3, 5.5},
                                           {-5.5, -4, -4, -4.5, -3, 4},
                                           {4.5, -4, -4, 5.5, -3, 4},
                                           {-6, 4, -6, 6, 6, 6},
                                           {-5, 6, -5, 5, 7, 5}});

// Boxes are in sixteenths where sixteenths() is called and otherwise in whole nodes, as for "ac",
// where 0.5 is the face of the node. The cartridge in "jOyBoX_cart" has the size of the loose one,
// raised by three sixteenths so that it stands on the console's top at -5.
const Furniture BEDROOM[] = {
    {"venext_console", "jOyBoX",
     "hwr_venext_top1.png hwr_venext_bottom.png hwr_venext_side.png hwr_venext_side2.png hwr_venext_back.png "
     "hwr_venext_front.png",
     CONSOLE, PLASTIC},
    {"jOyBoX_cart", "jOyBoX (with cartridge)",
     "hwr_venext_top.png hwr_venext_bottom.png hwr_venext_side.png hwr_venext_side2.png hwr_venext_back.png "
     "hwr_venext_front.png",
     with(CONSOLE, sixteenths({{-2, -5, -0.5, 2, -1, 0.5}})), PLASTIC},
    {"cartridge", "cartridge",
     "hwr_cartridge.png hwr_cartridge_bottom.png hwr_cartridge.png hwr_cartridge.png hwr_cartridge_back.png "
     "hwr_cartridge_front.png",
     sixteenths({{-2, -8, -0.5, 2, -4, 0.5}}), PLASTIC},
    {"boy_game", "BoyGame",
     "default_silver_sandstone.png: ^hwr_boygame.png ^hwr_boygame_back.png^[transformR180 ^hwr_boygame_right.png "
     "^hwr_boygame_left.png ^hwr_boygame_top.png ^hwr_boygame_front.png",
     sixteenths({{-2, -8, -3, 2, -7, 3}}), "choppy 1, oddly_breakable_by_hand 1"},
    {"ac",
     "AC",
     "hwr_ac_top.png hwr_ac_top.png hwr_ac_top.png hwr_ac_top.png hwr_ac_b.png hwr_ac_f.png",
     {{-0.5, -0.5, -0.5, 0.5, 0.2, 0.5}, {-0.5, 0.2, -0.4, 0.5, 0.5, 0.5}},
     BURNING},
    {"computer", "Computer", "hwr_s.png: ^hwr_top.png ^ ^ ^ ^ ^hwr_f.png",
     sixteenths({{-7, -8, 1, 7, -5, 7},
                 {-1, -5, 3, 1, -3, 5},
                 {-6, -3, 3, 6, 6, 5},
                 {-6, -8, -6, 3, -7, -2},
                 {4, -8, -5, 6, -7, -3}}),
     "snappy 2, oddly_breakable_by_hand 2, furniture 1, flammable 1"},
};

// The barrel lies on its side. It has the same facing however it is placed.
void add_barrel(Homewares& homewares) {
    // Two of the sides show the same picture turned by a quarter, so that the planks run along the
    // lying barrel.
    const char* const side =
        "hwr_barrel.png hwr_barrel.png hwr_barrel.png^[transformR90 hwr_barrel.png^[transformR90 "
        "hwr_barrel_top.png";
    // The barrel names no boxes and is marked opaque, unlike the other pieces here.
    homewares.add({.name = "barrel",
                   .description = "Barrel",
                   .tiles = side,
                   .groups = fmt::format("{}, wood 1", BURNING),
                   .opaque = true},
                  [&](ItemDef& def) {
                      homewares.store(def, 8, 5, false);
                      def.is_ground_content = false;
                      // A fixed value takes the place of a facing that would depend on the player.
                      def.place_param2 = 0;
                  });
}

// Two steps of half a node each: the lower tread ends at height 0 and the upper one at 8, the top
// of the node, so that stairs set diagonally above each other continue evenly. Narrow supports
// stand under the treads.
void add_stairs(Homewares& homewares) {
    // The selection box is set to the whole node, so that the stairs can be pointed at like a full
    // block, even between the thin treads and supports.
    homewares.add({.name = "stairs",
                   .description = "Stairs",
                   .tiles = "default_coral_skeleton.png: ^ ^ ^hwr_stairs_side.png ^(hwr_stairs_side.png^[transformFX) "
                            "^hwr_stairs_back.png ^hwr_stairs_front.png",
                   .boxes = sixteenths(
                       {{-8, -2, -8, 8, 0, 0}, {-8, 6, 0, 8, 8, 8}, {-1, -8, -8, 1, -2, 8}, {-1, -2, 0, 1, 6, 8}}),
                   .groups = "cracky 3, oddly_breakable_by_hand 3",
                   .mesh = "stairs.obj"},
                  [](ItemDef& def) { def.selection_box = NodeBox::of({FULL_NODE}); });
}

}  // namespace

void register_bedroom(Homewares& homewares) {
    // The key of a wood becomes part of the node's name and of its texture's name, so a new wood
    // needs a picture called "default_", its key and ".png".
    for (const Material& wood : WOODS)
        homewares.add({std::string("nightstand_") + wood.key, std::string(wood.name) + " Nightstand",
                       std::string("default_") + wood.key + ".png", NIGHTSTAND, WOODEN, Furniture::storage});
    for (const Furniture& piece : BEDROOM) homewares.add(piece);
    add_barrel(homewares);
    add_stairs(homewares);
    // A hue's stool value is the colour for the tint, and a hue without one gets no stool. Texture
    // modifiers work from left to right: the tint covers the first two pictures, and the last one
    // is laid over them in its own colours.
    for (const Hue& hue : HUES)
        if (hue.stool)
            homewares.add({.name = std::string("stool_") + hue.key,
                           .description = std::string(hue.name) + " Stool",
                           .tiles = std::string("hwr_stool_top1.png^hwr_stool_top.png^[colorize:") + hue.stool +
                                    "^hwr_stool_top1.png default_coral_skeleton.png",
                           .boxes = STOOL,
                           .use = Furniture::seat,
                           .family = "stool_"});
}

}  // namespace hearthvale
