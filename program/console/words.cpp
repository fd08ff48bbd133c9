#include "program/console/words.h"

#include "engine/base/text.h"

namespace hearthvale {
namespace {

constexpr std::string_view BLANKS = " \t";

std::string quoted_text(std::string_view& rest) {
    std::string text;
    for (std::size_t i = 1; i < rest.size(); ++i) {
        if (rest[i] == '"') {
            rest.remove_prefix(i + 1);
            return text;
        }
        if (rest[i] != '\\') {
            text += rest[i];
            continue;
        }
        const char escape = ++i < rest.size() ? rest[i] : ' ';
        if (escape == '"' || escape == '\\')
            text += escape;
        else if (escape == 'n')
            text += '\n';
        else if (escape == 'r')
            text += '\r';
        else
            throw NoCommand("a text knows \\\", \\\\, \\n and \\r, and no other sign behind \\");
    }
    throw NoCommand("a text without its closing quote");
}

std::string metadata(std::string_view& rest) {
    bool in_quotes = false;
    for (std::size_t i = 0; i < rest.size(); ++i) {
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
        if (rest.front() == '"' && (word.empty() || word.back() == '=')) {
            word += quoted_text(rest);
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
        line.remove_prefix(std::min(line.find_first_not_of(BLANKS), line.size()));
        if (line.empty()) return words;
        words.push_back(next_word(line));
    }
}

std::string word(const std::string& text) {
    return text.empty() || text.find_first_of(" \t\r\n\"\\{") != std::string::npos ? quote(text) : text;
}

}  // namespace hearthvale
