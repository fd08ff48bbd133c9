#pragma once

#include <string>
#include <string_view>

// Functions that write elements of forms. `text` and `caption` may contain any characters, since they are escaped.
namespace hearthvale {

std::string label(double x, double y, std::string_view text);
// A button that closes the form.
std::string exit_button(double x, double y, double width, std::string_view name, std::string_view caption);

}  // namespace hearthvale
