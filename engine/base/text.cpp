/*
 * Turns numbers, positions and strings into text and back, cleans and escapes text, and compares
 * words and patterns. The functions share no state, and the larger ones build on the smaller:
 * positions are written with `number_text` and read with `trim`, `split` and `parse_number`.
 * `take_quoted` undoes what `quote` does. Input that doesn't parse gives nullopt instead of an
 * exception. Text is handled byte by byte, and only `cut_utf8` and `valid_utf8` look at whole
 * characters.
 */
#include "engine/base/text.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <ostream>

namespace hearthvale {

std::string number_text(double n) {
    if (n == 0) return "0";  // also for -0
    // The size is checked first, which also keeps infinity and NaN away from the cast. Below 1e15
    // each whole number is exact both as a double and as a long long.
    if (std::abs(n) < 1e15 && n == std::floor(n)) return fmt::format("{}", static_cast<long long>(n));
    return fmt::format("{}", n);
}

// For example, 1.23456 becomes 12345.6, then 12346, then 1.2346. A tiny negative number rounds to
// -0, which `number_text` writes as "0".
std::string measured_text(double n) { return number_text(std::round(n * 1e4) / 1e4); }

std::string position_text(const Vec& v) {
    return fmt::format("({},{},{})", number_text(v.x), number_text(v.y), number_text(v.z));
}

std::ostream& operator<<(std::ostream& out, const Vec& v) { return out << position_text(v); }

std::string measured_text(const Vec& v) {
    return fmt::format("({},{},{})", measured_text(v.x), measured_text(v.y), measured_text(v.z));
}

std::optional<Vec> parse_position(std::string_view text) {
    text = trim(text);
    // At least two characters are needed, since the slice below leaves out the first and the last
    // one.
    if (text.size() < 2 || text.front() != '(' || text.back() != ')') return {};
    const auto parts = split(text.substr(1, text.size() - 2), ',');
    if (parts.size() != 3) return {};
    const auto x = parse_number(trim(parts[0])), y = parse_number(trim(parts[1])), z = parse_number(trim(parts[2]));
    if (!x || !y || !z) return {};
    return Vec{*x, *y, *z};
}

std::optional<double> parse_number(std::string_view text) {
    double n = 0;
    // `std::from_chars` doesn't accept a leading plus sign.
    if (text.starts_with('+')) text.remove_prefix(1);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), n);
    // `std::from_chars` stops at the first character that doesn't fit, so `end` shows whether
    // something is left over. It also reads "inf" and "nan", which are refused here.
    if (error != std::errc{} || end != text.data() + text.size() || !std::isfinite(n)) return {};
    return n;
}

std::optional<int> parse_int(std::string_view text) {
    int n = 0;
    // A number too large for an int sets `error`, so 2147483648 gives nullopt where int has 32
    // bits. A leading plus sign is refused, unlike in `parse_number`.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), n);
    if (error != std::errc{} || end != text.data() + text.size()) return {};
    return n;
}

// Without the cast, the bytes of UTF-8 characters beyond ASCII would be negative where char is
// signed, and would count as control characters.
static bool is_control(char c) { return static_cast<unsigned char>(c) < 32 || c == 127; }

std::string readable_text(std::string_view text) {
    std::string out;
    for (const char c : text)
        if (!is_control(c) || c == '\n' || c == '\r')
            out += c;
        else if (c == '\t')
            out += ' ';
    return out;
}

std::string readable_line(std::string_view text) {
    std::string out;
    for (const char c : text) {
        // A run of control characters gives one blank at most, and none at the beginning or after
        // another blank. One left at the end is trimmed below.
        if (!is_control(c))
            out += c;
        else if (!out.empty() && out.back() != ' ')
            out += ' ';
    }
    return std::string(trim(out));
}

std::string quote(std::string_view text) {
    std::string out;
    out.reserve(text.size() + 2);
    out += '"';
    for (const char c : text) {
        switch (c) {
            case '"': out += "\\\""; break;
            case '\\': out += "\\\\"; break;
            case '\n': out += "\\n"; break;
            case '\r': out += "\\r"; break;
            default:
                // The code has two digits even when one would do, because `take_quoted` reads
                // exactly two. A tab becomes \x09.
                if (is_control(c))
                    out += fmt::format("\\x{:02x}", static_cast<unsigned char>(c));
                else
                    out += c;
        }
    }
    return out + '"';
}

// `rest` only changes when the closing quotation mark is found. On failure the caller still has
// the whole text.
std::optional<std::string> take_quoted(std::string_view& rest) {
    if (!rest.starts_with('"')) return {};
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
        // A backslash at the very end is treated like an unknown escape, so that nothing is read
        // past the text.
        switch (++i < rest.size() ? rest[i] : ' ') {
            case '"': text += '"'; break;
            case '\\': text += '\\'; break;
            case 'n': text += '\n'; break;
            case 'r': text += '\r'; break;
            case 'x': {
                unsigned char code = 0;
                const char* const digits = rest.data() + i + 1;
                // Both digits must lie within `rest` and both must be hexadecimal. The bounds are
                // checked first, as `std::from_chars` is given a fixed length of two.
                if (i + 2 >= rest.size() || std::from_chars(digits, digits + 2, code, 16).ptr != digits + 2) return {};
                text += static_cast<char>(code);
                i += 2;
                break;
            }
            default: return {};
        }
    }
    return {};
}

std::string escape_form(std::string_view text) {
    std::string out;
    for (const char c : text) {
        // The backslash is escaped too, or else one in the text would join with the escape that
        // follows it. "a;b" becomes "a\;b".
        if (std::string_view("\\[];,$").find(c) != std::string_view::npos) out += '\\';
        out += c;
    }
    return out;
}

// Backslashes and quotation marks stay as they are, unlike in `quote`, so the result is meant for
// reading and not for parsing back.
std::string escape_log(std::string_view text) {
    std::string out;
    for (const char c : text) {
        if (c == '\n')
            out += "\\n";
        else if (c == '\r')
            out += "\\r";
        else if (is_control(c))
            out += fmt::format("\\x{:02x}", static_cast<unsigned char>(c));
        else
            out += c;
    }
    return out;
}

namespace {

// Returns how many bytes the first character of a text takes, or 0 when it isn't valid.
std::size_t character_length(std::string_view text) {
    // The text must not be empty, as its first byte is read at once. `valid_utf8` checks this
    // before each call.
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    if (first < 0x80) return 1;
    // The first byte tells the length. 0x80 to 0xbf only continue a character, 0xc0 and 0xc1 could
    // only begin forms that are longer than needed, and from 0xf5 on the code would be too high.
    const std::size_t length = first >= 0xc2 && first < 0xe0   ? 2
                               : first >= 0xe0 && first < 0xf0 ? 3
                               : first >= 0xf0 && first < 0xf5 ? 4
                                                               : 0;
    if (length == 0 || text.size() < length) return 0;
    for (std::size_t i = 1; i < length; ++i)
        if ((byte(i) & 0xc0) != 0x80) return 0;
    // Such characters take more bytes than needed, are half of a surrogate pair, or lie beyond the last valid code.
    if ((first == 0xe0 && byte(1) < 0xa0) || (first == 0xed && byte(1) > 0x9f) || (first == 0xf0 && byte(1) < 0x90) ||
        (first == 0xf4 && byte(1) > 0x8f))
        return 0;
    return length;
}

}  // namespace

std::string_view cut_utf8(std::string_view text, std::size_t bytes) {
    // After this check `text[bytes]` exists. It is the first byte to be cut off, and while it
    // continues a character, the cut moves back. With "aé" and 2 bytes, it points into "é", so the
    // cut moves to 1 and "a" is left.
    if (text.size() <= bytes) return text;
    while (bytes > 0 && (static_cast<unsigned char>(text[bytes]) & 0xc0) == 0x80) --bytes;
    return text.substr(0, bytes);
}

bool valid_utf8(std::string_view text) {
    while (!text.empty()) {
        const std::size_t length = character_length(text);
        if (length == 0) return false;
        text.remove_prefix(length);
    }
    return true;
}

std::vector<std::string> split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (std::size_t begin = 0;;) {
        const std::size_t end = text.find(separator, begin);
        // At the last part `end` is npos, and `substr` shortens the huge length to what is left.
        // An empty text gives one empty part, and a separator at the end gives an empty last part.
        parts.emplace_back(text.substr(begin, end - begin));
        if (end == std::string_view::npos) return parts;
        begin = end + 1;
    }
}

// The result is a view into the given text, so it must not outlive it.
std::string_view trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    const std::size_t begin = text.find_first_not_of(blanks);
    if (begin == std::string_view::npos) return {};
    return text.substr(begin, text.find_last_not_of(blanks) - begin + 1);
}

std::string lower(std::string_view text) {
    std::string out(text);
    for (char& c : out)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    return out;
}

namespace {

// Returns how many letters must be added, removed, replaced or swapped with the next one to turn `a` into `b`.
std::size_t edits(std::string_view a, std::string_view b) {
    // `row` holds the edits from the first i letters of `a` to each beginning of `b`, `last` the
    // same for i - 1 and `before` for i - 2. The swap below needs that third row.
    std::vector<std::size_t> before, last, row(b.size() + 1);
    for (std::size_t j = 0; j <= b.size(); ++j) row[j] = j;
    for (std::size_t i = 1; i <= a.size(); ++i) {
        before = std::exchange(last, row);
        row[0] = i;
        for (std::size_t j = 1; j <= b.size(); ++j) {
            row[j] = std::min({last[j] + 1, row[j - 1] + 1, last[j - 1] + (a[i - 1] == b[j - 1] ? 0 : 1)});
            // Two swapped letters count as one edit instead of two, so "hlep" is 1 away from
            // "help". `before` is still empty at i = 1, hence the check of `i`.
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                row[j] = std::min(row[j], before[j - 2] + 1);
        }
    }
    return row.back();
}

}  // namespace

std::optional<std::string> nearest(std::string_view word, const std::vector<std::string>& known) {
    const std::string typed = lower(word);
    std::optional<std::string> best;
    // Pairs compare by edits first and by length second. The starting value allows a third of the
    // typed letters, but at least one edit: 13 letters may differ by 4. As npos is larger than any
    // name's length, a name exactly at this limit still passes.
    std::pair<std::size_t, std::size_t> least{std::max<std::size_t>(1, typed.size() / 3), std::string::npos};
    for (const std::string& name : known) {
        const std::string candidate = lower(name);
        // The word may be a part of the name.
        const bool part = typed.size() >= 3 && candidate.find(typed) != std::string::npos;
        // A part counts as one edit, however much longer the name is. Between equal distances the
        // shorter name wins, and then the one that comes first in `known`.
        const std::pair distance{part ? 1 : edits(typed, candidate), candidate.size()};
        if (distance >= least) continue;
        least = distance;
        best = name;
    }
    return best;
}

bool matches_pattern(std::string_view text, std::string_view pattern) {
    // `star` is where the last '*' stands in the pattern, and `swallowed` where the text that it stands for ends.
    std::size_t star = std::string_view::npos, swallowed = 0, t = 0, p = 0;
    while (t < text.size()) {
        // The star is checked before equal letters, so a '*' in the pattern is a wildcard even
        // where the text has one too. It stands for nothing at first.
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            swallowed = t;
        } else if (p < pattern.size() && pattern[p] == text[t]) {
            ++p, ++t;
        } else if (star != std::string_view::npos) {
            // After a mismatch the last star takes one more letter and the rest of the pattern is
            // tried again. For "abcb" and "a*b", the star first takes nothing, then "b", then
            // "bc", which fits. Earlier stars needn't be tried again.
            p = star + 1;
            t = ++swallowed;
        } else {
            return false;
        }
    }
    // The text has ended, so what is left of the pattern may only be stars.
    return pattern.find_first_not_of('*', p) == std::string_view::npos;
}

std::string translate(std::string_view text, const std::vector<std::string>& arguments) {
    // Without arguments nothing is replaced, not even "@@1".
    if (arguments.empty()) return std::string(text);
    std::string out;
    while (!text.empty()) {
        const std::size_t at = text.find('@');
        out += text.substr(0, at);
        if (at == std::string_view::npos) break;
        text.remove_prefix(at);
        // "@@1" stands for the letters "@1".
        const std::size_t signs = text.starts_with("@@") ? 2 : 1;
        const std::size_t opened = text.substr(signs).starts_with('(') ? 1 : 0;
        std::size_t end = signs + opened;
        while (end < text.size() && text[end] >= '0' && text[end] <= '9') ++end;
        // There is no number when no digits follow or when it is too large for an int. The signs
        // then go into the result unchanged.
        const auto number = parse_int(text.substr(signs + opened, end - signs - opened));
        if (number && opened != 0 && text.substr(end).starts_with(')')) ++end;
        if (number && signs == 2)
            out += text.substr(1, end - 1);
        else if (number && *number >= 1 && std::cmp_less_equal(*number, arguments.size()))
            out += arguments[static_cast<std::size_t>(*number) - 1];
        else
            out += text.substr(0, end);
        // `end` is at least 1, so the loop comes to an end. Arguments go straight to `out`, so an
        // "@1" inside one isn't filled in.
        text.remove_prefix(end);
    }
    return out;
}

std::string replace_all(std::string text, std::string_view from, std::string_view to) {
    // The search goes on behind the inserted text, so replacing "a" by "aa" ends. An empty `from`
    // would be found everywhere and is left out.
    for (std::size_t at = 0; !from.empty() && (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

}  // namespace hearthvale
