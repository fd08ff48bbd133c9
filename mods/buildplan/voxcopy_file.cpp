#include "mods/buildplan/voxcopy_file.h"

#include <algorithm>

#include "engine/base/text.h"

namespace hearthvale {
namespace {

constexpr std::string_view BLANK = " \t\r\n\v\f";

// The largest distance from the origin that a position in a plan may have.
constexpr int FARTHEST = 0xffff;
bool near(double c) { return c >= -FARTHEST && c <= FARTHEST; }

// Removes the next word from the beginning of a text and returns it.
std::string_view take_word(std::string_view& rest) {
    rest.remove_prefix(std::min(rest.find_first_not_of(BLANK), rest.size()));
    const std::string_view word = rest.substr(0, rest.find_first_of(BLANK));
    rest.remove_prefix(word.size());
    return word;
}

// Reads "x y z name param1 param2" from the beginning of a text and removes it. Returns nullopt, and removes nothing,
// when the text begins otherwise.
std::optional<TextNode> take_line(std::string_view& rest, Pos origin) {
    std::string_view after = rest;
    const auto x = parse_int(take_word(after)), y = parse_int(take_word(after)), z = parse_int(take_word(after));
    if (!x || !y || !z || !near(*x) || !near(*y) || !near(*z)) return {};
    const std::string name(take_word(after));
    const auto param1 = parse_int(take_word(after)), param2 = parse_int(take_word(after));
    if (!param1 || !param2 || *param1 < 0 || *param2 < 0) return {};
    rest = after.substr(std::min(after.find('\n'), after.size()));
    return TextNode{.pos = origin + Pos{*x, *y, *z}, .name = name, .param2 = *param2};
}

std::vector<TextNode> read_lines(std::string_view text, Pos origin) {
    std::vector<TextNode> nodes;
    while (!text.empty()) {
        if (auto node = take_line(text, origin))
            nodes.push_back(std::move(*node));
        else
            take_word(text);
    }
    return nodes;
}

// Whether tables of the text refer to others by number, as {5} does. Only the part before the first quotation mark is
// searched.
bool is_flat_list(std::string_view text) {
    text = text.substr(0, std::min(text.find_first_of("\"'", 1), text.size()));
    for (std::size_t at = text.find('{', 1); at != std::string_view::npos; at = text.find('{', at + 1)) {
        const std::size_t end = std::min(text.find_first_not_of("0123456789", at + 1), text.size());
        if (end > at + 1 && text.substr(end).starts_with('}')) return true;
    }
    return false;
}

// Removes the header of a text and returns its version, or 0 when the header is damaged. The version of a text without
// a header follows from its content.
int take_version(std::string_view& text) {
    const auto digits = std::min(text.find_first_not_of("0123456789"), text.size());
    if (digits > 0 && digits < text.size() && std::string_view(":-,").find(text[digits]) != std::string_view::npos) {
        const int version = parse_int(text.substr(0, digits)).value_or(0);
        const std::size_t end = text.find(':');
        if (end == std::string_view::npos) return 0;
        text.remove_prefix(end + 1);
        return version;
    }
    if (text.find('{') == std::string_view::npos) return 3;
    if (is_flat_list(text)) return text.find("[\"meta\"]") == std::string_view::npos ? 1 : 2;
    return 4;
}

// Reads the versions that store nodes in tables.
class NodeRecords {
public:
    NodeRecords(const Value& data, int version) : data_(data), version_(version) {}

    std::optional<std::vector<TextNode>> read() const {
        if (!data_.is_table()) return {};
        const Value& list = flat() ? data_[1] : data_;
        std::vector<TextNode> nodes;
        for (const auto& [key, entry] : list.entries()) {
            auto node = read_node(follow(entry));
            if (!node) return {};
            nodes.push_back(std::move(*node));
        }
        return nodes;
    }

private:
    bool flat() const { return version_ <= 2; }

    const Value& follow(const Value& value) const {
        const auto number = value[1].number();
        return flat() && number && fits<int>(*number) ? data_[static_cast<int>(*number)] : value;
    }

    std::optional<TextNode> read_node(const Value& record) const {
        const Value& place = version_ == 1 ? follow(record[1]) : record;
        const Value& type = version_ == 1 ? follow(record[2]) : record;
        TextNode node;
        for (const auto& [axis, c] : {std::pair{"x", &node.pos.x}, {"y", &node.pos.y}, {"z", &node.pos.z}}) {
            const auto number = place[axis].number();
            if (!number || !near(*number)) return {};
            *c = static_cast<int>(*number);
        }
        from_value(type["name"], node.name);
        from_value(type["param2"], node.param2);

        const Value& meta = follow(record["meta"]);
        node.meta.pos = node.pos;
        for (const auto& [key, text] : follow(meta["fields"]).entries())
            if (const auto* name = std::get_if<std::string>(&key)) node.meta.texts[*name] = text_of(text);
        for (const auto& [key, list] : follow(meta["inventory"]).entries())
            if (const auto* name = std::get_if<std::string>(&key)) from_value(follow(list), node.meta.inventory[*name]);
        return node;
    }

    static std::string text_of(const Value& value) {
        if (const auto number = value.number()) return number_text(*number);
        return value.text() ? *value.text() : "";
    }

    const Value& data_;
    int version_;
};

}  // namespace

std::optional<std::vector<TextNode>> load_schematic(std::string_view text, std::optional<Pos> origin) {
    const int version = take_version(text);
    if (version < 1 || version > 5) return {};
    if (version == 3) {
        auto nodes = read_lines(text, origin.value_or(Pos{}));
        return nodes.empty() ? std::nullopt : std::optional(std::move(nodes));
    }
    const auto data = Value::parse(text);
    return data ? NodeRecords(*data, version).read() : std::nullopt;
}

}  // namespace hearthvale
