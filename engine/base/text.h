#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/vec.h"

namespace hearthvale {

// Returns a number as text, with as few decimals as needed to read back the same number.
std::string number_text(double n);
// Returns a number rounded to four decimals and never "-0", for measured values such as positions.
std::string measured_text(double n);
// Returns "(x,y,z)" without blanks: the form of positions in log lines, forms and metadata.
std::string position_text(const Vec& v);
std::string measured_text(const Vec& v);
std::optional<Vec> parse_position(std::string_view text);

// These return nullopt unless the whole text is a number: a finite one, and for `parse_int` a whole one.
std::optional<double> parse_number(std::string_view text);
std::optional<int> parse_int(std::string_view text);

// Returns a text in double quotes and on one line: with \" \\ \n and \r, and \xNN for other control characters.
std::string quote(std::string_view text);
// Reads such a quoted text and removes it from the beginning of `rest`. Returns nullopt when no valid one is there.
std::optional<std::string> take_quoted(std::string_view& rest);

// These remove control characters from a text that a player has written for others. `readable_text` keeps line breaks
// and turns tabs into blanks. `readable_line` returns a single line, with blanks in place of the control characters.
std::string readable_text(std::string_view text);
std::string readable_line(std::string_view text);

// Escapes the characters that have a meaning in the language of forms. Player text in a form has to go through it.
std::string escape_form(std::string_view text);
// Makes control characters visible as escapes. Player text in a log line has to go through it.
std::string escape_log(std::string_view text);

// Returns the longest beginning that takes at most `bytes` bytes and doesn't cut a character apart.
std::string_view cut_utf8(std::string_view text, std::size_t bytes);
bool valid_utf8(std::string_view text);

std::vector<std::string> split(std::string_view text, char separator);
std::string_view trim(std::string_view text);
std::string lower(std::string_view text);  // only changes A to Z
// Whether `text` fits `pattern`, in which '*' stands for any text.
bool matches_pattern(std::string_view text, std::string_view pattern);
// Returns the text in `known` that a mistyped word most likely means, or nullopt when none is similar.
std::optional<std::string> nearest(std::string_view word, const std::vector<std::string>& known);

// Returns a text for players, with the arguments in place of the placeholders "@1", "@2" ... A placeholder without
// an argument stays. Most texts that players read come from here, though English is the only language so far.
std::string translate(std::string_view text, const std::vector<std::string>& arguments = {});

std::string replace_all(std::string text, std::string_view from, std::string_view to);

}  // namespace hearthvale
