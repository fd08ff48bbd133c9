/*
 * Turns item definitions from and into text: group ratings are read from a string, while enum
 * values and tiles get the form in which they are shown. It also holds the special members of
 * `ItemDef`.
 */
#include "engine/content/item_def.h"

#include "engine/base/errors.h"

namespace hearthvale {

ItemDef::ItemDef() = default;
ItemDef::ItemDef(const ItemDef&) = default;
ItemDef::ItemDef(ItemDef&&) noexcept = default;
ItemDef& ItemDef::operator=(const ItemDef&) = default;
ItemDef& ItemDef::operator=(ItemDef&&) noexcept = default;
ItemDef::~ItemDef() = default;

Groups parse_groups(std::string_view text) {
    Groups groups;
    if (trim(text).empty()) return groups;
    for (const std::string& part : split(text, ',')) {
        const std::string_view entry = trim(part);
        const std::size_t blank = entry.find(' ');
        // In "cracky 3" the blank is at 6, so " 3" is trimmed and read as 3. Without a blank,
        // `find` gives `npos`, which `substr` would reject with an exception of its own; the `min`
        // leaves an empty text instead.
        const auto rating = parse_int(trim(entry.substr(std::min(blank, entry.size()))));
        if (!rating) throw LoadError("No group with a rating: " + quote(entry));
        // A group that is named twice keeps its last rating.
        groups[std::string(entry.substr(0, blank))] = *rating;
    }
    return groups;
}

// The names stand in the order of the enumerators, here and below, so both lists have to change
// together. `craftitem` is shown as "craft".
std::string_view enum_name(ItemKind k) { return pick_name(k, {"none", "node", "tool", "craft"}); }
std::string_view enum_name(DrawType t) {
    return pick_name(t, {"normal", "airlike", "liquid", "flowingliquid", "glasslike", "glasslike_framed",
                         "glasslike_framed_optional", "allfaces", "allfaces_optional", "torchlike", "signlike",
                         "plantlike", "plantlike_rooted", "firelike", "fencelike", "raillike", "nodebox", "mesh"});
}
std::string_view enum_name(ParamType t) { return pick_name(t, {"none", "light"}); }
std::string_view enum_name(ParamType2 t) {
    return pick_name(t, {"none", "facedir", "colorfacedir", "wallmounted", "colorwallmounted", "flowingliquid",
                         "leveled", "degrotate", "meshoptions", "color", "glasslikeliquidlevel"});
}
std::string_view enum_name(LiquidType t) { return pick_name(t, {"none", "source", "flowing"}); }
std::string_view enum_name(BoxType t) {
    return pick_name(t, {"regular", "fixed", "leveled", "wallmounted", "connected"});
}

std::string Tile::to_shown() const {
    const auto entries = shown_fields(*this);
    // A single entry isn't enough for the short form: a tile with only an animation is still shown
    // as a table.
    return entries.size() == 1 && entries.contains("name") ? quote(name) : shown_table(entries);
}

}  // namespace hearthvale
