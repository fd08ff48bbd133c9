#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

// How most pieces are moved.
inline constexpr const char* FITTED = "choppy 2, oddly_breakable_by_hand 2, furniture 1";
inline constexpr const char* WOODEN = "choppy 2, oddly_breakable_by_hand 2, furniture 1, flammable 1";
inline constexpr const char* BURNING = "choppy 2, oddly_breakable_by_hand 2, flammable 2";
inline constexpr const char* BURNING_FITTED = "choppy 2, oddly_breakable_by_hand 2, flammable 2, furniture 1";

// A row of a table of furniture.
struct Furniture {
    enum Use { none, seat, storage };

    std::string name;  // without "homewares:"
    std::string description;
    // Textures by face: "top.png bottom.png sides.png". "x_*.png" stands for x_top.png, x_bottom.png and so on. After a
    // first one with a colon, those that begin with ^ are drawn over it: "wood.png: ^ ^handle.png".
    std::string tiles;
    std::vector<Cuboid> boxes = {};  // left out: a full block
    std::string groups = FITTED;
    Use use = none;
    std::string family = {};       // its name without the colour, when a punch with dye gives it another one
    std::string state_of = {};     // the piece of which it is another state: that one is what players carry
    std::string other_state = {};  // what a right click makes of it
    std::string mesh = {};         // is drawn in place of the boxes
    bool turns = true;             // to who places it
    bool opaque = false;           // otherwise it lets light into its place
    int light = 0;
};

// Boxes in sixteenths of a node from its middle.
std::vector<Cuboid> sixteenths(std::vector<Cuboid> boxes);
// Four legs at the corners, so far from the middle, so thick and so high, and what they carry: all in sixteenths.
std::vector<Cuboid> on_legs(double reach, double thickness, double top, std::vector<Cuboid> carried);
// Both together.
std::vector<Cuboid> with(std::vector<Cuboid> boxes, const std::vector<Cuboid>& more);

// The colours of dyes. Some textures are tinted, each kind in its own strength.
struct Hue {
    const char* name;
    const char* key;
    const char* lamp;
    const char* kitchen;  // null: there is no such kitchen, and no such stool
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

// What furniture is made of without paint.
struct Material {
    const char* name;
    const char* key;  // of its node and texture in `default`
    const char* kitchen;
};
inline constexpr Material MATERIALS[] = {
    {"Stone", "cobble", nullptr},          {"Wood", "wood", "Wooden"},         {"Acacia Wood", "acacia_wood", "Acacia"},
    {"Aspen Wood", "aspen_wood", "Aspen"}, {"Pine Wood", "pine_wood", "Pine"}, {"Jungle Wood", "junglewood", "Jungle"},
};
inline constexpr std::span<const Material> WOODS = std::span(MATERIALS).subspan(1);

}  // namespace hearthvale
