/*
 * Turns values into one line of text and back, and also reads JSON. The recursive `write` serves
 * serialize(), entry_text() and Serializer, so their output has one form. Reading goes through a
 * Reader, a cursor that consumes its view from the front: parse() and parse_json() demand that
 * nothing is left over, while take_entry() reads one table entry and moves the caller's view past
 * it. Writer and reader both ask is_name() which keys go without quotes, so a change there affects
 * both directions.
 */
#include "engine/base/value.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numeric>

#include "engine/base/serialized.h"
#include "engine/base/table_file.h"
#include "engine/base/text.h"

namespace hearthvale {
namespace {

// Lookups answer a missing entry with a reference or pointer to this one object, so it must stay
// nothing.
const Value NOTHING;
// Depth counts from 0, so a value at depth 100 is still read and one at 101 makes the text
// damaged. This bounds the recursion of value() and json().
constexpr int DEEPEST = 100;

// Makes the test for a character a single array access. The cast matters because a plain char may
// be negative: the byte 0xc3 would be the index -61.
constexpr std::array<bool, 256> signs(std::string_view listed) {
    std::array<bool, 256> signs{};
    for (const char c : listed) signs[static_cast<unsigned char>(c)] = true;
    return signs;
}

bool in_name(char c) {
    static constexpr auto SIGNS = signs("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_");
    return SIGNS[static_cast<unsigned char>(c)];
}

// Refused as bare keys in both directions: `end` is written as ["end"], and the text {end = 1} is
// damaged.
constexpr std::string_view RESERVED[] = {"and",      "break",  "do",   "else", "elseif", "end",  "false", "for",
                                         "function", "goto",   "if",   "in",   "local",  "nil",  "not",   "or",
                                         "repeat",   "return", "then", "true", "until",  "while"};

// Whether a key can be written without quotes.
bool is_name(std::string_view key) {
    // Comparing the first letter is fast and rules out nearly all reserved words.
    return !key.empty() && !(key[0] >= '0' && key[0] <= '9') && std::all_of(key.begin(), key.end(), in_name) &&
           std::none_of(std::begin(RESERVED), std::end(RESERVED),
                        [&](std::string_view word) { return word[0] == key[0] && word == key; });
}

void write_key(std::string& out, std::string_view key) {
    if (is_name(key))
        out += key;
    else
        out += "[" + quote(key) + "]";
    out += " = ";
}
void write_key(std::string& out, double key) { out += "[" + number_text(key) + "] = "; }

// Calls itself for nested tables. The order of entries comes from the sorted map, not from the
// order in which they were set.
void write(std::string& out, const Value& value) {
    if (const auto b = value.boolean()) {
        out += *b ? "true" : "false";
    } else if (const auto n = value.number()) {
        out += number_text(*n);
    } else if (const auto* text = value.text()) {
        out += quote(*text);
    } else if (value.is_table()) {
        out += '{';
        const char* separator = "";
        // Entries up to the first gap go without keys, as their place tells the number. The keys
        // 1, 2, 4 and "a" give {v1, v2, [4] = v4, a = v}.
        const std::vector<const Value*> listed = value.listed();
        for (const Value* entry : listed) {
            out += std::exchange(separator, ", ");
            write(out, *entry);
        }
        for (const auto& [key, entry] : value.entries()) {
            const auto* n = std::get_if<double>(&key);
            // Skips what the first loop wrote. Keys such as -1, 0 and 1.5 aren't part of the list
            // and get their brackets here, after it.
            if (n && *n >= 1 && *n <= static_cast<double>(listed.size()) && *n == std::floor(*n)) continue;
            out += std::exchange(separator, ", ");
            std::visit([&](const auto& k) { write_key(out, k); }, key);
            write(out, entry);
        }
        out += '}';
    } else {
        out += "nil";
    }
}

bool is_blank(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

// Reads the text form of values, its older variants, and JSON, which differ only in brackets and separators.
class Reader {
public:
    // With `outline`, tables inside the entries of a table are skipped and read as nothing.
    explicit Reader(std::string_view text, bool outline = false) : rest_(text), outline_(outline) {}

    // Takes whole words only: word("nil") refuses "nil0". A failure consumes nothing but blanks,
    // so callers can try one word after another.
    bool word(std::string_view w) {
        skip();
        if (!rest_.starts_with(w)) return false;
        if (rest_.size() > w.size() && in_name(rest_[w.size()])) return false;
        rest_.remove_prefix(w.size());
        return true;
    }
    bool done() {
        skip();
        return rest_.empty();
    }

    // Returns nullopt when the text is damaged.
    std::optional<Value> value(int depth = 0) {
        skip();
        if (rest_.empty() || depth > DEEPEST) return {};
        const char c = rest_.front();
        if (c == '"' || c == '\'') {
            auto text = quoted_text();
            return text ? std::optional<Value>(std::move(*text)) : std::nullopt;
        }
        // take_entry() has its entry's value read at depth 1. With `outline`, a table there is
        // still read, and the tables in it, at depth 2, are skipped.
        if (c == '{') return outline_ && depth > 1 ? passed_table() : table(depth);
        if (word("true")) return Value(true);
        if (word("false")) return Value(false);
        if (word("nil")) return Value();
        return number();
    }

    // Reads one entry of a table. `next` is the key of the next entry that is written without one.
    std::optional<std::pair<Value::Key, Value>> entry(int depth, int& next) {
        // Stays in use if no key is written. Counting advances only in that case, so in {[2] =
        // "x", "first"} the text "first" gets the number 1.
        Value::Key key = static_cast<double>(next);
        if (sign('[')) {
            // The key may have any form that value() reads, but only a number or a text is
            // accepted. {[true] = 1} is damaged.
            const auto named = value(depth + 1);
            if (!named || !sign(']') || !sign('=')) return {};
            if (const auto n = named->number())
                key = *n;
            else if (const auto* text = named->text())
                key = *text;
            else
                return {};
        } else {
            skip();
            // Whether a name is a key shows only at the `=` after it, when the name is already
            // consumed. Without one, the cursor goes back here and the same characters are read as
            // a value.
            const std::string_view before = rest_;
            const auto end = std::find_if_not(before.begin(), before.end(), in_name);
            const std::string_view name = before.substr(0, static_cast<std::size_t>(end - before.begin()));
            rest_.remove_prefix(name.size());
            if (is_name(name) && sign('=')) {
                key = std::string(name);
            } else {
                rest_ = before;
                ++next;
            }
        }
        auto read = value(depth + 1);
        if (!read) return {};
        return std::pair(std::move(key), std::move(*read));
    }

    bool at(char c) {
        skip();
        return rest_.starts_with(c);
    }
    bool sign(char c) {
        if (!at(c)) return false;
        rest_.remove_prefix(1);
        return true;
    }
    std::string_view rest() const { return rest_; }

    // Arrays and objects both become tables, so [] and {} give equal values. When an object has a
    // key twice, the last one counts, and null removes the entry.
    std::optional<Value> json(int depth = 0) {
        skip();
        if (rest_.empty() || depth > DEEPEST) return {};
        if (word("null")) return Value();
        if (sign('[')) {
            Value list = Value::list();
            if (sign(']')) return list;
            // The place counts on over null, which set() doesn't store: [1, null, true] gives the
            // keys 1 and 3.
            for (int i = 1;; ++i) {
                auto entry = json(depth + 1);
                if (!entry) return {};
                list.set(static_cast<double>(i), std::move(*entry));
                if (sign(']')) return list;
                if (!sign(',')) return {};
            }
        }
        if (sign('{')) {
            Value table = Value::table();
            if (sign('}')) return table;
            for (;;) {
                skip();
                // This also refuses a comma before the closing bracket, as in {"a": 1,}.
                if (!rest_.starts_with('"')) return {};
                auto key = quoted_text();
                if (!key || !sign(':')) return {};
                auto entry = json(depth + 1);
                if (!entry) return {};
                table.set(std::move(*key), std::move(*entry));
                if (sign('}')) return table;
                if (!sign(',')) return {};
            }
        }
        // Brackets were handled above, so no table can begin here, and the largest depth that
        // value() accepts will do.
        return value(DEEPEST);  // a text, a number, true or false
    }

private:
    void skip() {
        while (!rest_.empty() && is_blank(rest_.front())) rest_.remove_prefix(1);
    }

    std::optional<Value> number() {
        // The token must be a number as a whole, so `os.exit()` is one token and damaged text.
        const auto end = std::find_if(rest_.begin(), rest_.end(), [](char c) {
            return is_blank(c) || c == ',' || c == ';' || c == '}' || c == ']';
        });
        const std::string_view token(rest_.begin(), end);
        std::optional<double> n = parse_number(token);
        // from_chars() knows no prefix, so it starts after the "0x" and must use up the token.
        // "0x10" gives 16, while "0x" alone or a number too large for `whole` leaves `n` empty.
        if (!n && token.starts_with("0x")) {
            unsigned long long whole = 0;
            const auto [end, error] = std::from_chars(token.data() + 2, token.data() + token.size(), whole, 16);
            if (error == std::errc{} && end == token.data() + token.size()) n = static_cast<double>(whole);
        }
        if (!n) return {};
        rest_.remove_prefix(token.size());
        return Value(*n);
    }

    // Expects the cursor on the opening mark and leaves it after the closing one. A text in one
    // kind of mark may contain the other. Returns nullopt if the closing mark is missing or an
    // escape is damaged.
    std::optional<std::string> quoted_text() {
        const char mark = rest_.front();
        rest_.remove_prefix(1);
        std::string text;
        while (!rest_.empty()) {
            const char c = rest_.front();
            rest_.remove_prefix(1);
            if (c == mark) return text;
            if (c != '\\') {
                text += c;
                continue;
            }
            if (rest_.empty()) return {};
            const char escape = rest_.front();
            rest_.remove_prefix(1);
            switch (escape) {
                case 'n': text += '\n'; break;
                case 'r': text += '\r'; break;
                case 't': text += '\t'; break;
                case 'b': text += '\b'; break;
                case 'f': text += '\f'; break;
                case 'a': text += '\a'; break;
                case 'v': text += '\v'; break;
                case 'x': {
                    // Both digits are required. Comparing the pointer refuses "\x4g", where
                    // from_chars() stops with success after the 4.
                    unsigned char code = 0;
                    if (rest_.size() < 2 ||
                        std::from_chars(rest_.data(), rest_.data() + 2, code, 16).ptr != rest_.data() + 2)
                        return {};
                    text += static_cast<char>(code);
                    rest_.remove_prefix(2);
                    break;
                }
                case 'u':
                    if (!unicode(text)) return {};
                    break;
                default:
                    if (escape >= '0' && escape <= '9') {
                        // Up to three decimal digits give one byte: "\0651" is the byte 65
                        // followed by the digit 1. "\300" doesn't fit into a byte and is damaged.
                        int code = escape - '0';
                        for (int i = 0; i < 2 && !rest_.empty() && rest_.front() >= '0' && rest_.front() <= '9'; ++i) {
                            code = code * 10 + rest_.front() - '0';
                            rest_.remove_prefix(1);
                        }
                        if (code > 255) return {};
                        text += static_cast<char>(code);
                    } else {
                        text += escape;
                    }
            }
        }
        return {};
    }

    bool hex4(unsigned& code) {
        if (rest_.size() < 4) return false;
        const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + 4, code, 16);
        if (error != std::errc{} || end != rest_.data() + 4) return false;
        rest_.remove_prefix(4);
        return true;
    }
    // Appends the character as UTF-8. Half of a surrogate pair is no character, so one without its
    // partner makes the text damaged.
    bool unicode(std::string& text) {
        unsigned code = 0;
        if (!hex4(code)) return false;
        if (code >= 0xd800 && code < 0xdc00 && rest_.starts_with("\\u")) {
            unsigned low = 0;
            rest_.remove_prefix(2);
            if (!hex4(low) || low < 0xdc00 || low >= 0xe000) return false;
            code = 0x10000 + ((code - 0xd800) << 10) + (low - 0xdc00);
        }
        if (code >= 0xd800 && code < 0xe000) return false;
        // Appends the six bits from `shift` upwards as a following byte. For 0xe9 the first byte
        // is 0xc0 | 3 = 0xc3, and tail(0) adds 0x80 | 0x29 = 0xa9.
        const auto tail = [&](int shift) { text += static_cast<char>(0x80 | (code >> shift & 0x3f)); };
        if (code < 0x80) {
            text += static_cast<char>(code);
        } else if (code < 0x800) {
            text += static_cast<char>(0xc0 | code >> 6), tail(0);
        } else if (code < 0x10000) {
            text += static_cast<char>(0xe0 | code >> 12), tail(6), tail(0);
        } else {
            text += static_cast<char>(0xf0 | code >> 18), tail(12), tail(6), tail(0);
        }
        return true;
    }

    std::optional<Value> table(int depth) {
        sign('{');
        Value result = Value::table();
        // Counts across the whole table. A nil takes a place but isn't stored, and a later entry
        // replaces an earlier one with the same key.
        int next = 1;
        while (!sign('}')) {
            auto read = entry(depth, next);
            if (!read) return {};
            result.set(std::move(read->first), std::move(read->second));
            // A separator may also stand before the closing bracket, since the loop then finds `}`
            // at once. Two entries with none between them are damaged.
            if (!sign(',') && !sign(';')) {
                if (!sign('}')) return {};
                break;
            }
        }
        return result;
    }

    // Skips a table. Looking only for brackets and quotation marks is many times faster than reading the entries.
    std::optional<Value> passed_table() {
        static constexpr auto LOOKED_FOR = signs("{}\"'");
        const auto is_looked_for = [](char c) { return LOOKED_FOR[static_cast<unsigned char>(c)]; };
        int open = 0;
        // The first sign found is the table's own `{`, so `open` is 1 after one round. Quoted
        // texts are passed as a whole, because the inner bracket in {"}"} must not count.
        do {
            const auto found = std::find_if(rest_.begin(), rest_.end(), is_looked_for);
            if (found == rest_.end()) return {};
            rest_ = {found + 1, rest_.end()};
            if (*found == '{')
                ++open;
            else if (*found == '}')
                --open;
            else if (!pass_text(*found))
                return {};
        } while (open > 0);
        return Value();
    }
    bool pass_text(char mark) {
        for (std::size_t end = 0; (end = rest_.find(mark, end)) != std::string_view::npos; ++end) {
            // A mark after an odd number of backslashes is escaped. In `a\"` the search goes on;
            // in `a\\"` the two stand for one backslash, and the text ends.
            const std::size_t before = rest_.substr(0, end).find_last_not_of('\\');
            const std::size_t backslashes = end - (before + 1);  // `before` may be npos, and npos + 1 is 0
            if (backslashes % 2 != 0) continue;
            rest_.remove_prefix(end + 1);
            return true;
        }
        return false;
    }

    std::string_view rest_;
    bool outline_;
};

}  // namespace

std::optional<bool> Value::boolean() const {
    // The stored type must match: the number 1 is no boolean, just as the text "5" is no number.
    const bool* b = std::get_if<bool>(&data_);
    return b ? std::optional<bool>(*b) : std::nullopt;
}

std::optional<double> Value::number() const {
    const double* n = std::get_if<double>(&data_);
    return n ? std::optional<double>(*n) : std::nullopt;
}

const Value::Table& Value::entries() const {
    static const Table none;
    const Table* table = std::get_if<Table>(&data_);
    return table ? *table : none;
}

const Value& Value::operator[](std::string_view key) const {
    // Lookups in NOTHING give NOTHING again, so v["a"]["b"] needs no check in between.
    const auto it = entries().find(std::string(key));
    return it == entries().end() ? NOTHING : it->second;
}

const Value& Value::operator[](int index) const {
    const auto it = entries().find(static_cast<double>(index));
    return it == entries().end() ? NOTHING : it->second;
}

std::vector<const Value*> Value::listed(int gap) const {
    std::vector<const Value*> list;
    for (const auto& [key, entry] : entries()) {
        const double* place = std::get_if<double>(&key);
        const auto next = static_cast<double>(list.size() + 1);
        // With `gap` 1 and the keys 1 and 3, `next` is 2 at the key 3, which 2 + 1 still admits,
        // and resize() fills place 2. The limit keeps a huge key from making a huge list. After a
        // text key no numbers follow.
        if (!place || *place > next + gap) break;
        if (*place < next || *place != std::floor(*place)) continue;
        list.resize(static_cast<std::size_t>(*place) - 1, &NOTHING);
        list.push_back(&entry);
    }
    return list;
}

void Value::set(Key key, Value value) {
    // Content that is no table is lost here, even if `value` is nothing; an empty table is then
    // left.
    if (!is_table()) data_ = Table{};
    Table& table = std::get<Table>(data_);
    if (value.is_nothing())
        table.erase(key);
    else
        table.insert_or_assign(std::move(key), std::move(value));
}

void Value::push(Value value) {
    // The entries of a long list aren't counted, since that would be slow. When the list has no gaps, its size is the
    // largest number, which is the last key before the texts.
    const auto after = entries().lower_bound(std::string());
    double last = 0;
    if (after != entries().begin()) last = std::get<double>(std::prev(after)->first);
    // Text keys make the size useless, so the entries are then counted unless `last` is 0. {5, 6}
    // has `last` 2 and size 2 and continues at 3; {5, 6, a = 1} gets there through list_size().
    const bool whole = last == static_cast<double>(after == entries().end() ? entries().size() : 0);
    set(whole ? last + 1 : list_size() + 1.0, std::move(value));
}

std::string Value::serialize() const {
    std::string out = "return ";
    write(out, *this);
    return out;
}

std::optional<Value> Value::parse(std::string_view text) {
    Reader reader(text);
    // The word is optional. done() refuses anything after the value, as in "{} {}".
    reader.word("return");
    auto value = reader.value();
    return value && reader.done() ? value : std::nullopt;
}

std::optional<Value> Value::parse_json(std::string_view text) {
    Reader reader(text);
    auto value = reader.json();
    return value && reader.done() ? value : std::nullopt;
}

std::string entry_text(const std::string& key, const Value& value) {
    std::string out;
    write_key(out, key);
    write(out, value);
    return out;
}

void Serializer::add_value(const Value& value) {
    // For nothing, `text` stays unchanged, where write() would append "nil".
    if (!value.is_nothing()) write(text, value);
}
void Serializer::add_text(std::string_view quoted) { text += quote(quoted); }
void Serializer::add_key(std::string_view name) { write_key(text, name); }
void Serializer::add_key(double number) { write_key(text, number); }
// Returns places instead of names: {"n", "mood", "text"} gives {1, 0, 2}. sort_fields() takes such
// a list.
Serializer::Places Serializer::sorted(const std::vector<std::string_view>& names) {
    Places places(names.size());
    std::iota(places.begin(), places.end(), std::size_t{0});
    std::sort(places.begin(), places.end(), [&](std::size_t a, std::size_t b) { return names[a] < names[b]; });
    return places;
}
void Serializer::sort_fields(const Places& by_name) {
    // The last offsets in `ends_`, one more than there are fields, tell where the first field
    // begins and where each one ends. Earlier offsets are left alone.
    const std::size_t first = ends_.size() - by_name.size() - 1, begin = ends_[first], size = text.size() - begin;
    // Sorted copies go behind the unsorted fields, which are erased afterwards, so the offsets
    // hold during the loop. With 10, 16, 25 and the order {1, 0}, the bytes 16 to 24 are appended,
    // then 10 to 15, and the 15 bytes from 10 are erased.
    for (const std::size_t place : by_name) {
        const std::size_t field = ends_[first + place];
        text.append(text, field, ends_[first + place + 1] - field);
    }
    text.erase(begin, size);
    ends_.resize(first);
}
void Serializer::end_table() {
    // Cuts the separator after the last field. An empty table ends in `{` and has none.
    if (text.ends_with(", ")) text.resize(text.size() - 2);
    text += '}';
}

std::optional<EntryOutline> take_entry(std::string_view& rest) {
    Reader reader(rest, true);
    // An empty result means the end of the table or damaged text. `rest` is unchanged in both
    // cases, and only in the first does it begin with `}` after any blanks.
    if (reader.at('}')) return {};
    const std::string_view begin = reader.rest();
    int next = 1;
    auto entry = reader.entry(0, next);
    if (!entry) return {};
    // The entry as written, without its separator but with the tables that the outline skips.
    const std::string_view text = begin.substr(0, begin.size() - reader.rest().size());
    // A separator is consumed, but a closing bracket is left for the next call, which ends there.
    if (!reader.sign(',') && !reader.sign(';') && !reader.at('}')) return {};
    rest = reader.rest();
    auto* key = std::get_if<std::string>(&entry->first);
    return EntryOutline{key == nullptr ? std::nullopt : std::optional(std::move(*key)), std::move(entry->second), text};
}

std::string shown_value(const Value& value) {
    if (const auto b = value.boolean()) return shown(*b);
    if (const auto n = value.number()) return number_text(*n);
    if (const auto* text = value.text()) return quote(*text);
    if (!value.is_table()) return "none";
    std::string out = "{";
    // Keys are left out if they are exactly 1 to n. Otherwise each is shown, and texts go without
    // quotes, so this form isn't meant for parse().
    const bool plain = value.list_size() == static_cast<int>(value.entries().size());
    for (const auto& [key, entry] : value.entries()) {
        if (out.size() > 1) out += ", ";
        if (!plain) out += (key.index() == 0 ? number_text(std::get<double>(key)) : std::get<std::string>(key)) + "=";
        out += shown_value(entry);
    }
    return out + "}";
}

}  // namespace hearthvale
