#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/play/form_parts.h"

// Parts of the pages about villages. They escape the texts that they are given.
namespace hearthvale {

struct FormArea {
    double x, y, width, height;
};
// Returns a table whose first row is selected. `columns` has a letter for the alignment of each column: l, c or r.
// `cells` holds the texts row by row.
std::string table(const FormArea& area, std::string_view name, std::string_view columns,
                  const std::vector<std::string>& cells);

}  // namespace hearthvale
