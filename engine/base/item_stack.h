#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "engine/base/texts.h"

namespace hearthvale {

// Some items of one kind. Its text form is the same everywhere: a name, then a count, wear=N and
// metadata {key="text"} where wanted. The empty name is the hand, and an empty stack.
struct ItemStack {
    std::string name;
    int count = 0;
    int wear = 0;  // 0 to MAX_WEAR
    Texts meta;    // under the empty key: the one text of older worlds

    static constexpr int MAX_WEAR = 65535;

    ItemStack() = default;
    // From the text form. A text that is none gives an empty stack.
    ItemStack(std::string_view text);
    ItemStack(const char* text) : ItemStack(std::string_view(text)) {}
    ItemStack(const std::string& text) : ItemStack(std::string_view(text)) {}
    ItemStack(std::string name_, int count_);

    static std::optional<ItemStack> parse(std::string_view text);
    std::string to_text() const;

    bool operator==(const ItemStack&) const = default;
    bool empty() const { return count <= 0 || name.empty(); }
    // Whether two stacks hold the same thing, however many.
    bool alike(const ItemStack& o) const { return name == o.name && wear == o.wear && meta == o.meta; }

    // Up to n items, taken off this stack.
    ItemStack take(int n = 1);
    // Wear that would pass MAX_WEAR breaks the tool: the stack is empty then.
    void add_wear(int amount);
    // What one of so many uses adds; the tool breaks with the last.
    static constexpr int wear_of_use(int uses) { return uses > 1 ? MAX_WEAR / (uses - 1) : MAX_WEAR + 1; }

    const std::string& text(const std::string& key) const { return meta.text(key); }
    void set_text(const std::string& key, std::string text) { meta.set(key, std::move(text)); }
};

}  // namespace hearthvale
