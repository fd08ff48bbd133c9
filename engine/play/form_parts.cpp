/*
 * Builds the text of labels and exit buttons. Numbers get at most 14 significant digits, so 0.1 +
 * 0.2 is written as 0.3.
 */
#include "engine/play/form_parts.h"

#include <fmt/format.h>

#include "engine/base/text.h"

namespace hearthvale {

std::string label(double x, double y, std::string_view text) {
    return fmt::format("label[{:.14g},{:.14g};{}]", x, y, escape_form(text));
}

std::string exit_button(double x, double y, double width, std::string_view name, std::string_view caption) {
    return fmt::format("exit_button[{:.14g},{:.14g};{:.14g},0.5;{};{}]", x, y, width, name, escape_form(caption));
}

}  // namespace hearthvale
