#pragma once

#include <fmt/format.h>

#include <string>

#include "engine/base/text.h"

namespace hearthvale {

// What the forms of villagers are made of. Texts are escaped here.
inline std::string label(double x, double y, const std::string& text) {
    return fmt::format("label[{:g},{:g};{}]", x, y, escape_form(text));
}
inline std::string exit_button(double x, double y, double width, const std::string& name, const std::string& caption) {
    return fmt::format("exit_button[{:g},{:g};{:g},0.5;{};{}]", x, y, width, name, escape_form(caption));
}

}  // namespace hearthvale
