/*
 * Converts item stacks to and from their text form and changes their count and wear. Parsing works
 * on a view that shrinks as the helpers take words and metadata off its front, and one bad piece
 * rejects the whole text. Writing leaves out default values and quotes keys where needed, so that
 * parsing can read them back. A stack that runs out or breaks is reset as a whole, so no wear or
 * metadata stays behind.
 */
#include "engine/base/item_stack.h"

#include <algorithm>
#include <ostream>
#include <utility>

#include "engine/base/text.h"

namespace hearthvale {
namespace {

// Takes the next word off the beginning of `rest`: a text in quotes, or all up to the first of the characters `ends`.
std::optional<std::string> next_word(std::string_view& rest, std::string_view ends) {
    if (rest.starts_with('"')) return take_quoted(rest);
    const std::size_t length = std::min(rest.find_first_of(ends), rest.size());
    std::string word(rest.substr(0, length));
    rest.remove_prefix(length);
    return word;
}

// Takes metadata {key="text", ...} off the beginning of `rest`. Returns false when it is damaged.
bool take_meta(std::string_view& rest, Texts& meta) {
    rest.remove_prefix(1);
    // Text that ends before the brace also ends the loop: the key comes out empty and no '='
    // follows.
    while (!(rest = trim(rest)).starts_with('}')) {
        const auto key = next_word(rest, " =,}");
        rest = trim(rest);
        if (!key || !rest.starts_with('=')) return false;
        rest = trim(rest.substr(1));
        auto text = take_quoted(rest);
        if (!text) return false;
        meta.set(*key, std::move(*text));
        rest = trim(rest);
        // The comma is optional, so one after the last entry does no harm.
        if (rest.starts_with(',')) rest.remove_prefix(1);
    }
    rest.remove_prefix(1);
    return true;
}

}  // namespace

ItemStack::ItemStack(std::string_view text) {
    if (auto stack = parse(text)) *this = std::move(*stack);
}

// `name` is declared before `count`, so it is already set when the count is chosen.
ItemStack::ItemStack(std::string name_, int count_) : name(std::move(name_)), count(name.empty() ? 0 : count_) {}

std::optional<ItemStack> ItemStack::parse(std::string_view text) {
    // Most texts are only a name.
    const auto plain = [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == ':' || c == '_'; };
    // An empty text passes too, and the constructor then gives it count 0.
    if (std::all_of(text.begin(), text.end(), plain)) return ItemStack(std::string(text), 1);

    std::string_view rest = trim(text);
    if (rest.empty()) return ItemStack();
    auto name = next_word(rest, " ");
    // `to_text` writes names without quotes, so these characters can't be allowed even in a quoted
    // name.
    if (!name || name->find_first_of(" \n\r{}=\"") != std::string::npos) return {};
    ItemStack stack(std::move(*name), 1);
    bool counted = false;
    while (!(rest = trim(rest)).empty()) {
        if (rest.starts_with('{')) {
            if (!take_meta(rest, stack.meta)) return {};
            continue;
        }
        const auto word = next_word(rest, " ");
        if (!word) return {};
        const bool is_wear = word->starts_with("wear=");
        const auto n = parse_int(is_wear ? std::string_view(*word).substr(5) : std::string_view(*word));
        // A second count is refused, as in "stone 3 4", while a repeated wear replaces the earlier
        // one.
        if (!n || *n < 0 || (is_wear && *n > MAX_WEAR) || (!is_wear && std::exchange(counted, true))) return {};
        (is_wear ? stack.wear : stack.count) = *n;
    }
    if (stack.empty()) return ItemStack();
    return stack;
}

std::string ItemStack::to_text() const {
    if (empty()) return {};
    std::string text = name;
    if (count != 1) text += " " + std::to_string(count);
    if (wear != 0) text += " wear=" + std::to_string(wear);
    if (!meta.empty()) {
        text += " {";
        for (const auto& [key, value] : meta) {
            // Only the first entry follows the opening brace directly; later ones follow a quoted
            // value.
            if (!text.ends_with('{')) text += ", ";
            text += (key.empty() || key.find_first_of(" =,}\"\\\t\n\r") != std::string::npos ? quote(key) : key) + "=" +
                    quote(value);
        }
        text += "}";
    }
    return text;
}

ItemStack ItemStack::take(int n) {
    ItemStack taken = *this;
    // Taking 5 from a stack of 3 gives 3 and empties this one; a negative `n` takes nothing.
    taken.count = std::clamp(n, 0, count);
    count -= taken.count;
    if (count <= 0) *this = {};
    if (taken.count <= 0) taken = {};
    return taken;
}

void ItemStack::add_wear(int amount) {
    // Wear of exactly MAX_WEAR still holds. A negative amount repairs, down to 0 at most.
    if (wear + amount > MAX_WEAR)
        *this = {};
    else
        wear = std::max(0, wear + amount);
}

std::ostream& operator<<(std::ostream& out, const ItemStack& stack) {
    return out << (stack.empty() ? "none" : stack.to_text());
}

}  // namespace hearthvale
