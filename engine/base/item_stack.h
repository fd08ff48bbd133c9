#pragma once

#include <iosfwd>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "engine/base/texts.h"

namespace hearthvale {

// A number of items of one kind. The text form is the same everywhere: a name, and where needed a count, wear=N and
// metadata {key="text"}. A default-constructed stack is empty. Its name "", as the name of an item, stands for the bare
// hand.
struct ItemStack {
    std::string name;
    int count = 0;
    int wear = 0;  // 0 to MAX_WEAR
    Texts meta;    // older worlds kept a single text, which is now under the empty key

    static constexpr int MAX_WEAR = 65535;

    ItemStack() = default;
    // Reads the text form. An invalid text gives an empty stack.
    ItemStack(std::string_view text);
    ItemStack(const char* text) : ItemStack(std::string_view(text)) {}
    ItemStack(const std::string& text) : ItemStack(std::string_view(text)) {}
    ItemStack(std::string name_, int count_);

    static std::optional<ItemStack> parse(std::string_view text);
    std::string to_text() const;

    bool operator==(const ItemStack&) const = default;
    bool empty() const { return count <= 0 || name.empty(); }
    // Whether two stacks hold the same items, whatever their counts.
    bool alike(const ItemStack& o) const { return name == o.name && wear == o.wear && meta == o.meta; }

    // Removes up to `n` items from this stack and returns them.
    ItemStack take(int n = 1);
    // Adds wear. If it would pass MAX_WEAR, the tool breaks, which leaves an empty stack.
    void add_wear(int amount);
    // Returns the wear of one use for a tool that lasts for `uses` uses. It breaks with the last one or, when `uses` is
    // above 256, maybe slightly later, since wear is a whole number.
    static constexpr int wear_of_use(int uses) { return uses > 1 ? MAX_WEAR / (uses - 1) : MAX_WEAR + 1; }

    const std::string& text(const std::string& key) const { return meta.text(key); }
    void set_text(const std::string& key, std::string text) { meta.set(key, std::move(text)); }
};

// Writes the text form, or "none" for an empty stack. Failed tests show stacks this way.
std::ostream& operator<<(std::ostream& out, const ItemStack& stack);

}  // namespace hearthvale
