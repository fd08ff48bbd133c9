#pragma once

#include <string>

#include "engine/base/settings.h"

namespace hearthvale {

// What is chosen in a world stands in its folder.
inline constexpr const char* SETTINGS_FILE = "settings.txt";

// Reads such a text: "KEY = VALUE" a line; '#' begins a comment.
Choices read_choices(const std::string& text);
// The text with another value for a key. All else in it stays as it is.
std::string with_choice(const std::string& text, const std::string& key, const std::string& value);

}  // namespace hearthvale
