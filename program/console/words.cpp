/*
 * Takes typed lines apart into words, and writes texts so that they read back as one word.
 * `split_words` skips blanks and lets `next_word` consume the front of the line, which turns to
 * `metadata` at an opening brace. `word` goes the other way, and `key_values` works on words
 * already split.
 */
#include "program/console/words.h"

#include "engine/base/text.h"

namespace hearthvale {
namespace {

constexpr std::string_view BLANKS = " \t";

std::string metadata(std::string_view& rest) {
    bool in_quotes = false;
    for (std::size_t i = 0; i < rest.size(); ++i) {
        // A backslash counts only within quotes; there it hides the next character, so \" doesn't
        // end the text.
        if (rest[i] == '\\' && in_quotes)
            ++i;
        else if (rest[i] == '"')
            in_quotes = !in_quotes;
        else if (rest[i] == '}' && !in_quotes) {
            std::string text(rest.substr(0, i + 1));
            rest.remove_prefix(i + 1);
            return text;
        }
    }
    throw NoCommand("metadata without its closing brace");
}

std::string next_word(std::string_view& rest) {
    if (rest.starts_with('{')) return metadata(rest);
    std::string word;
    while (!rest.empty() && BLANKS.find(rest.front()) == std::string_view::npos) {
        // Elsewhere a quote is an ordinary character: x=5" keeps it.
        if (rest.front() == '"' && (word.empty() || word.back() == '=')) {
            const auto text = take_quoted(rest);
            if (!text) throw NoCommand("a text needs its closing quote, and knows only \\\", \\\\, \\n, \\r and \\xNN");
            word += *text;
        } else {
            word += rest.front();
            rest.remove_prefix(1);
        }
    }
    return word;
}

}  // namespace

std::vector<std::string> split_words(std::string_view line) {
    std::vector<std::string> words;
    for (;;) {
        // `find_first_not_of` returns `npos` when only blanks are left; `std::min` turns that into
        // the whole rest.
        line.remove_prefix(std::min(line.find_first_not_of(BLANKS), line.size()));
        if (line.empty()) return words;
        words.push_back(next_word(line));
    }
}

std::string word(const std::string& text) {
    // Quoting adds just two characters when nothing has to be escaped. For a"b it adds three, so
    // that text isn't plain.
    const bool plain =
        !text.empty() && text.find_first_of(" {") == std::string::npos && quote(text).size() == text.size() + 2;
    return plain ? text : quote(text);
}

std::map<std::string, std::string> key_values(const std::vector<std::string>& words) {
    std::map<std::string, std::string> values;
    for (const std::string& text : words) {
        const std::size_t equals = text.find('=');
        if (equals == std::string::npos)
            throw CommandError(word(text) + " is no KEY=VALUE; a text with blanks needs quotes");
        values[text.substr(0, equals)] = text.substr(equals + 1);
    }
    return values;
}

}  // namespace hearthvale
