#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/vec.h"

namespace hearthvale {

// Numbers in the shortest form that reads back the same.
std::string number_text(double n);
// Measured numbers: rounded to four decimals, never "-0".
std::string measured_text(double n);
// "(x,y,z)", without blanks: the form of places in log lines, forms and metadata.
std::string position_text(const Vec& v);
std::string measured_text(const Vec& v);
std::optional<Vec> parse_position(std::string_view text);

// The whole text as a number; nothing when it is none (or no finite one).
std::optional<double> parse_number(std::string_view text);
std::optional<int> parse_int(std::string_view text);

// A text in double quotes, with \" \\ \n and \r and \xNN for other control characters, so that it keeps to its line.
std::string quote(std::string_view text);
// Takes such a text off the beginning of `rest`; nothing when it is none.
std::optional<std::string> take_quoted(std::string_view& rest);

// Player text as others may read it: control characters don't pass, and line breaks only where lines are wanted. In
// one line, a blank takes their place.
std::string readable_text(std::string_view text);
std::string readable_line(std::string_view text);

// Player text inside a form: the form language's own signs lose their meaning.
std::string escape_form(std::string_view text);
// Player text inside a log line: control characters become visible escapes.
std::string escape_log(std::string_view text);

// The longest beginning of at most `bytes` bytes that ends at a character's end.
std::string_view cut_utf8(std::string_view text, std::size_t bytes);
bool valid_utf8(std::string_view text);

std::vector<std::string> split(std::string_view text, char separator);
std::string_view trim(std::string_view text);
std::string lower(std::string_view text);
// Whether `text` fits `pattern`, in which '*' stands for any text.
bool matches_pattern(std::string_view text, std::string_view pattern);
// The one of `known` that a mistyped word most likely means; nothing when none is like it.
std::optional<std::string> nearest(std::string_view word, const std::vector<std::string>& known);

// Texts that players read pass through `translate`: placeholders "@1", "@2" ... are filled with
// the arguments; one without an argument stays. English is the only language so far.
std::string translate(std::string_view text, const std::vector<std::string>& arguments = {});

// Replaces every occurrence.
std::string replace_all(std::string text, std::string_view from, std::string_view to);

}  // namespace hearthvale
