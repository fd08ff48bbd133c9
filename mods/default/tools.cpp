// The hand and 24 tools.
#include "engine/content/registry.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr double NONE = 0;  // the tool can't dig nodes of that rating

// What the tools of one shape have in common. Rows refer to the constants below, and tool() tells
// a shovel by the address of its kind, so a copy of SHOVEL wouldn't be recognized.
struct ToolKind {
    const char* name;
    const char* description;
    const char* group;      // of the tool
    const char* dig_group;  // of the nodes that it digs
};
constexpr ToolKind PICK{"pick", "Pickaxe", "pickaxe", "cracky"};
constexpr ToolKind SHOVEL{"shovel", "Shovel", "shovel", "crumbly"};
constexpr ToolKind AXE{"axe", "Axe", "axe", "choppy"};
constexpr ToolKind SWORD{"sword", "Sword", "sword", "snappy"};

// The data of one tool, which tool() turns into an item definition. Kind and material together
// make the item's name, so no two rows may share both.
struct ToolRow {
    const ToolKind& kind;
    // Part of the item's name and of its image. "wood" also makes the tool flammable.
    const char* material;
    double punch_interval;
    int max_drop_level;
    double times[3];  // seconds for ratings 1, 2 and 3
    int uses;
    int maxlevel;
    int fleshy;
};

// clang-format off
constexpr ToolRow TOOLS[] = {
    {PICK, "wood", 1.2, 0, {NONE, NONE, 1.60}, 10, 1, 2},
    {PICK, "stone", 1.3, 0, {NONE, 2.0, 1.00}, 20, 1, 3},
    {PICK, "bronze", 1.0, 1, {4.50, 1.80, 0.90}, 20, 2, 4},
    {PICK, "steel", 1.0, 1, {4.00, 1.60, 0.80}, 20, 2, 4},
    {PICK, "mese", 0.9, 3, {2.4, 1.2, 0.60}, 20, 3, 5},
    {PICK, "diamond", 0.9, 3, {2.0, 1.0, 0.50}, 30, 3, 5},
    {SHOVEL, "wood", 1.2, 0, {3.00, 1.60, 0.60}, 10, 1, 2},
    {SHOVEL, "stone", 1.4, 0, {1.80, 1.20, 0.50}, 20, 1, 2},
    {SHOVEL, "bronze", 1.1, 1, {1.65, 1.05, 0.45}, 25, 2, 3},
    {SHOVEL, "steel", 1.1, 1, {1.50, 0.90, 0.40}, 30, 2, 3},
    {SHOVEL, "mese", 1.0, 3, {1.20, 0.60, 0.30}, 20, 3, 4},
    {SHOVEL, "diamond", 1.0, 1, {1.10, 0.50, 0.30}, 30, 3, 4},
    {AXE, "wood", 1.0, 0, {NONE, 3.00, 1.60}, 10, 1, 2},
    {AXE, "stone", 1.2, 0, {3.00, 2.00, 1.30}, 20, 1, 3},
    {AXE, "bronze", 1.0, 1, {2.75, 1.70, 1.15}, 20, 2, 4},
    {AXE, "steel", 1.0, 1, {2.50, 1.40, 1.00}, 20, 2, 4},
    {AXE, "mese", 0.9, 1, {2.20, 1.00, 0.60}, 20, 3, 6},
    {AXE, "diamond", 0.9, 1, {2.10, 0.90, 0.50}, 30, 3, 7},
    {SWORD, "wood", 1, 0, {NONE, 1.6, 0.40}, 10, 1, 2},
    {SWORD, "stone", 1.2, 0, {NONE, 1.4, 0.40}, 20, 1, 4},
    {SWORD, "bronze", 0.8, 1, {2.75, 1.30, 0.375}, 25, 2, 6},
    {SWORD, "steel", 0.8, 1, {2.5, 1.20, 0.35}, 30, 2, 6},
    {SWORD, "mese", 0.7, 1, {2.0, 1.00, 0.35}, 30, 3, 7},
    {SWORD, "diamond", 0.7, 1, {1.90, 0.90, 0.30}, 40, 3, 8},
};
// clang-format on

ItemDef tool(const ToolRow& row) {
    const std::string material = row.material;
    // Only the description uses this form. The wooden pickaxe is called "Wooden Pickaxe", while
    // its image is "default_tool_woodpick.png".
    std::string word = material == "wood" ? "wooden" : material;
    // Needs a word that starts with a lower-case ASCII letter: 's' - 'a' + 'A' is 'S', so "steel"
    // becomes "Steel".
    word[0] = static_cast<char>(word[0] - 'a' + 'A');
    ItemDef def;
    def.description = translate(word + " " + row.kind.description);
    def.inventory_image = "default_tool_" + material + row.kind.name + ".png";
    // The shovel's picture is turned by 90 degrees in the hand; the other kinds set no separate
    // picture.
    if (&row.kind == &SHOVEL) def.wield_image = def.inventory_image + "^[transformR90";
    def.groups[row.kind.group] = 1;
    if (material == "wood") def.groups["flammable"] = 2;
    def.sound.breaks = "default_tool_breaks";

    GroupCap cap{.uses = row.uses, .maxlevel = row.maxlevel};
    // Ratings start at 1 and the array at 0. NONE gets no entry instead of a time of zero: the
    // stone pickaxe ends up with 2.0 for rating 2 and 1.00 for rating 3, and nothing for rating 1.
    for (int rating = 1; rating <= 3; ++rating)
        if (row.times[rating - 1] != NONE) cap.times[rating] = row.times[rating - 1];
    def.tool_capabilities = {.full_punch_interval = row.punch_interval,
                             .max_drop_level = row.max_drop_level,
                             .groupcaps = {{row.kind.dig_group, cap}},
                             .damage_groups = {{"fleshy", row.fleshy}}};
    return def;
}

}  // namespace

void register_tools(Default& default_) {
    Registry& content = default_.engine.content;
    // The hand is changed by an override, while the tools below are registered as new items.
    content.override_item("", [](ItemDef& hand) {
        hand.wield_scale = {1, 1, 2.5};
        // This replaces the capabilities as a whole, so the hand keeps only these three groups. A
        // rating without a time is left out, as in tool(): "crumbly" has none for 1, and "snappy"
        // has only 3.
        hand.tool_capabilities = {
            .full_punch_interval = 0.9,
            .max_drop_level = 0,
            .groupcaps = {{"crumbly", {.times = {{2, 3.00}, {3, 0.70}}, .uses = 0, .maxlevel = 1}},
                          {"snappy", {.times = {{3, 0.40}}, .uses = 0, .maxlevel = 1}},
                          {"oddly_breakable_by_hand", {.times = {{1, 3.50}, {2, 2.00}, {3, 0.70}}, .uses = 0}}},
            .damage_groups = {{"fleshy", 1}}};
    });
    // The kind comes before the material here, as in "default:pick_steel", but after it in the
    // image's name, "default_tool_steelpick.png".
    for (const ToolRow& row : TOOLS)
        content.register_tool(std::string("default:") + row.kind.name + "_" + row.material, tool(row));
}

}  // namespace hearthvale
