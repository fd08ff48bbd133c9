#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

// The groups of most pieces: which tools dig them, and whether they burn.
inline constexpr const char* FITTED = "choppy 2, oddly_breakable_by_hand 2, furniture 1";
inline constexpr const char* WOODEN = "choppy 2, oddly_breakable_by_hand 2, furniture 1, flammable 1";
inline constexpr const char* BURNING = "choppy 2, oddly_breakable_by_hand 2, flammable 2";
inline constexpr const char* BURNING_FITTED = "choppy 2, oddly_breakable_by_hand 2, flammable 2, furniture 1";

// A piece of furniture. `Homewares::add` makes the definition of its node.
struct Furniture {
    enum Use { none, seat, storage };

    std::string name;  // without the prefix "homewares:"
    std::string description;
    // Textures by face, such as "top.png bottom.png sides.png", or those of the `mesh` in its order. "x_*.png" stands
    // for x_top.png, x_bottom.png and so on. If the first word ends with a colon, it is the base over which the words
    // that begin with "^" are drawn. A "^" alone stands for the base itself: "wood.png: ^ ^handle.png".
    std::string tiles;
    std::vector<Cuboid> boxes = {};  // empty for a full cube or a model
    std::string groups = FITTED;
    Use use = none;
    std::string family = {};       // the name without its colour; if set, a punch with dye changes the colour
    std::string state_of = {};     // the piece of which this is another state; digging yields that one
    std::string other_state = {};  // the piece into which a right click turns this one
    std::string mesh = {};         // drawn instead of the boxes
    bool turns = true;             // whether it faces the player who places it
    bool opaque = false;           // whether it keeps light out of its node
    int light = 0;
};

// Converts boxes whose coordinates are given in sixteenths of a node.
std::vector<Cuboid> sixteenths(std::vector<Cuboid> boxes);
// Returns four legs at the corners, and the boxes that they carry. All values are in sixteenths of a node. `reach` is
// the distance from the middle to the outer side of a leg, `top` the height at which the legs end.
std::vector<Cuboid> on_legs(double reach, double thickness, double top, std::vector<Cuboid> carried);
// Returns the boxes of both lists.
std::vector<Cuboid> with(std::vector<Cuboid> boxes, const std::vector<Cuboid>& more);

// The colours of dyes. The last three fields are the tints for lamps, kitchens and stools.
struct Hue {
    const char* name;
    const char* key;
    const char* lamp;
    const char* kitchen;  // null when there is no kitchen and no stool in this colour
    const char* stool;
};
inline constexpr Hue HUES[] = {
    {"Black", "black", "black:225", "black:200", "black:225"},
    {"Blue", "blue", "blue:225", "blue:125", "blue:150"},
    {"Brown", "brown", "brown:225", "brown:75", "brown:100"},
    {"Cyan", "cyan", "cyan:200", "cyan:125", "cyan:150"},
    {"Dark Green", "dark_green", "green:225", "green:190", "green:200"},
    {"Dark Grey", "dark_grey", "black:200", nullptr, nullptr},
    {"Green", "green", "#32cd32:150", "#32cd32:125", "#32cd32:150"},
    {"Grey", "grey", "black:100", nullptr, nullptr},
    {"Magenta", "magenta", "magenta:200", "magenta:190", "magenta:200"},
    {"Orange", "orange", "orange:225", "orange:125", "orange:150"},
    {"Pink", "pink", "pink:225", "pink:190", "pink:150"},
    {"Red", "red", "red:225", "red:125", "red:150"},
    {"Violet", "violet", "violet:225", "violet:125", "violet:150"},
    {"White", "white", "white:1", "white:125", "white:150"},
    {"Yellow", "yellow", "yellow:225", "yellow:125", "yellow:150"},
};

// An unpainted material for furniture.
struct Material {
    const char* name;
    const char* key;      // part of the names of its node and texture in `default`
    const char* kitchen;  // its name for kitchen furniture; null when there is none of it
};
inline constexpr Material MATERIALS[] = {
    {"Stone", "cobble", nullptr},          {"Wood", "wood", "Wooden"},         {"Acacia Wood", "acacia_wood", "Acacia"},
    {"Aspen Wood", "aspen_wood", "Aspen"}, {"Pine Wood", "pine_wood", "Pine"}, {"Jungle Wood", "junglewood", "Jungle"},
};
inline constexpr std::span<const Material> WOODS = std::span(MATERIALS).subspan(1);

}  // namespace hearthvale
