/*
 * Builds the form text of a table from column letters and a flat list of cells, escaping each
 * cell.
 */
#include "mods/townweave/form_parts.h"

#include <fmt/format.h>

#include "engine/base/text.h"

namespace hearthvale {

std::string table(const FormArea& area, std::string_view name, std::string_view columns,
                  const std::vector<std::string>& cells) {
    std::string options, contents;
    for (const char column : columns)
        options += std::string(options.empty() ? "" : ";") + (column == 'r'   ? "text,align=right"
                                                              : column == 'c' ? "text,align=center"
                                                                              : "text,align=left");
    // Recognizes the first cell by its address, not by `contents` being empty: the cells "" and
    // "a" must give ",a", or later cells would move up a column.
    for (const std::string& cell : cells) contents += (&cell == &cells.front() ? "" : ",") + escape_form(cell);
    return fmt::format("tablecolumns[{}]table[{},{};{},{};{};{};1]", options, area.x, area.y, area.width, area.height,
                       name, contents);
}

}  // namespace hearthvale
