#pragma once

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "mods/buildplan/building_record.h"
#include "mods/buildplan/replacements.h"

namespace hearthvale {

// The number of nodes of each name in a building, as pairs of the name's index and the count. The most frequent name
// comes first.
using Statistic = std::vector<std::pair<int, int>>;
Statistic count_nodes(const BuildingRecord& building);

// A building seen from one side: the index of the visible name for each cell, row by row from below.
struct View {
    static constexpr int NOTHING = -1;

    int width = 0;
    std::vector<int> cells;
};
// The views in the order of VIEW_NAMES. Some or all are missing when the building is too large.
using Views = std::array<std::optional<View>, 6>;
constexpr std::string_view VIEW_NAMES[] = {"front", "right", "back", "left", "top", "floor"};
Views preview_image_create_views(const BuildingRecord& building);

// Returns form elements that draw the view `shown`, or the front when there is no view of that name. `list` gives the
// materials. Buttons named "preview" lead to the other views.
std::string preview_image_formspec(const Replacements& names, const BuildingRecord& building, const Views& views,
                                   const ReplacementList& list, const std::string& shown);

// Returns a form element with `image` or, if that is empty, with the tile number `tile` of `node`, counted from 1.
// Returns "" when `image` is empty and `node` is null.
std::string draw_tile(const ItemDef* node, const std::string& image, double x, double y, double width, double height,
                      int tile = 1);

}  // namespace hearthvale
