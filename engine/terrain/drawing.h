#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/terrain/schematic.h"

namespace hearthvale {

// The plans in a drawing, by name: a text that people write, with a small picture of every layer.
// mods/default/schematics/README.md shows how. Throws LoadError that names the source and the line.
std::map<std::string, Schematic> read_drawing(std::string_view text, const std::string& source);

}  // namespace hearthvale
