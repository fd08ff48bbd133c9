#pragma once

#include <charconv>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace hearthvale {

// A command can't be carried out, or has had no effect.
struct CommandError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
// A line is no valid command: its name is unknown, or its words don't fit.
struct NoCommand : CommandError {
    using CommandError::CommandError;
};

// Returns the words of a line. Text with blanks stands in double quotes, also behind an equals sign: name="two words".
// The metadata of an item, in braces, is a single word and stays as it is written.
std::vector<std::string> split_words(std::string_view line);

// Splits words of the form KEY=VALUE.
std::map<std::string, std::string> key_values(const std::vector<std::string>& words);

template <class T>
T whole_number(const std::string& text);

// Returns a text as it would be typed: in quotes where it needs them.
std::string word(const std::string& text);

template <class T>
T whole_number(const std::string& text) {
    T n = 0;
    const char* const end = text.data() + text.size();
    if (const auto [at, error] = std::from_chars(text.data(), end, n); error == std::errc{} && at == end) return n;
    throw NoCommand(word(text) + " is no whole number that fits");
}

}  // namespace hearthvale
