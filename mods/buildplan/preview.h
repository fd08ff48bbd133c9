#pragma once

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "mods/buildplan/building_record.h"
#include "mods/buildplan/replacements.h"

namespace hearthvale {

// How many nodes of each name a building has, by the name's index, the most frequent first.
using Statistic = std::vector<std::pair<int, int>>;
Statistic count_nodes(const BuildingRecord& building);

// A building as it is seen from one side: the indices of the names, row by row from below.
struct View {
    static constexpr int NOTHING = -1;

    int width = 0;
    std::vector<int> cells;
};
// Those of large buildings are missing.
using Views = std::array<std::optional<View>, 6>;
constexpr std::string_view VIEW_NAMES[] = {"front", "right", "back", "left", "top", "floor"};
Views preview_image_create_views(const BuildingRecord& building);

// The view of that name, else the front, in the materials of the list; with buttons "preview" for the others.
std::string preview_image_formspec(const Replacements& names, const BuildingRecord& building, const Views& views,
                                   const ReplacementList& list, const std::string& shown);

// A picture in a form: the image, or where that is empty the node's tile of that number, from 1 on. Nothing without
// either.
std::string draw_tile(const ItemDef* node, const std::string& image, double x, double y, double width, double height,
                      int tile = 1);

}  // namespace hearthvale
