/*
 * Holds the table of dye colours and registers an item for each when constructed. The table is
 * public and constant, so other code can go through the same colours.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

namespace hearthvale {

class Engine;

class Dye {
public:
    // The table is initialized before the constructor's body runs, so the body can loop over it.
    explicit Dye(Engine& engine);

    // The game's colours as pairs of identifier and English name.
    const std::vector<std::pair<std::string, std::string>> dyes{
        {"white", "White"},   {"grey", "Grey"},       {"dark_grey", "Dark Grey"}, {"black", "Black"},
        {"violet", "Violet"}, {"blue", "Blue"},       {"cyan", "Cyan"},           {"dark_green", "Dark Green"},
        {"green", "Green"},   {"yellow", "Yellow"},   {"brown", "Brown"},         {"orange", "Orange"},
        {"red", "Red"},       {"magenta", "Magenta"}, {"pink", "Pink"},
    };
};

}  // namespace hearthvale
