#pragma once

#include <string>

#include "engine/base/settings.h"

namespace hearthvale {

// The file in a world's folder that has the settings chosen for this world.
inline constexpr const char* SETTINGS_FILE = "settings.txt";

// Reads the text of such a file. It has a line "KEY = VALUE" for each setting; '#' begins a comment.
Choices read_choices(const std::string& text);
// Returns the text with this value for the key, in a new last line if the key had none. All other lines stay the same.
std::string with_choice(const std::string& text, const std::string& key, const std::string& value);

}  // namespace hearthvale
