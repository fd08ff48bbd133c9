#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/play/form_parts.h"

// Pieces of the pages about villages. Texts may hold anything.
namespace hearthvale {

struct FormArea {
    double x, y, width, height;
};
// `columns` has a letter for each: l, c or r, as its cells stand in it. The first row is selected.
std::string table(const FormArea& area, std::string_view name, std::string_view columns,
                  const std::vector<std::string>& cells);

}  // namespace hearthvale
