/*
 * Reads and changes the text of a settings file without disturbing what people wrote around the
 * settings. `read_line` takes a line apart into key, value and the rest; `read_choices` collects
 * the keys and values, and `with_choice` rebuilds the lines of one key and copies the others.
 */
#include "program/console/settings_file.h"

namespace hearthvale {
namespace {

struct Line {
    std::string key, value;
    std::string rest;  // blanks and a comment behind the value
};

Line read_line(std::string_view text) {
    // Some editors put this mark at the beginning of a file.
    constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";
    if (text.starts_with(BYTE_ORDER_MARK)) text.remove_prefix(BYTE_ORDER_MARK.size());
    const std::string_view choice = trim(text.substr(0, text.find('#')));
    const std::size_t equals = choice.find('=');
    Line line{.key = std::string(trim(choice.substr(0, equals)))};
    if (equals != std::string_view::npos) line.value = trim(choice.substr(equals + 1));
    // `choice` has to be a view into `text` for this, as its end is found by subtracting pointers.
    if (!choice.empty()) line.rest = text.substr(choice.data() + choice.size() - text.data());
    return line;
}

}  // namespace

Choices read_choices(const std::string& text) {
    Choices choices;
    // For a key that appears twice, the later line counts.
    for (const std::string& line : split(text, '\n'))
        if (const auto [key, value, rest] = read_line(line); !key.empty()) choices[key] = value;
    return choices;
}

std::string with_choice(const std::string& text, const std::string& key, const std::string& value) {
    std::string changed;
    const std::string choice = key + " = " + value;
    bool found = false;
    std::vector<std::string> lines = split(text, '\n');
    // A final line break leaves an empty last piece, which would become a blank line.
    if (lines.back().empty()) lines.pop_back();
    for (const std::string& line : lines) {
        const Line old = read_line(line);
        found = found || old.key == key;
        changed += (old.key == key ? choice + old.rest : line) + "\n";
    }
    return found ? changed : changed + choice + "\n";
}

}  // namespace hearthvale
