// Simple items, such as lumps, ingots and sticks.
#include "engine/content/registry.h"
#include "engine/play/rules.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

// The defaults let a row of ITEMS stop early: "clay_brick" names neither groups nor food, so it
// gets empty groups and 0.
struct CraftitemRow {
    const char* name;  // also of the image
    const char* description;
    const char* groups = "";
    int food = 0;  // hit points from eating one; 0: it can't be eaten
};

constexpr CraftitemRow ITEMS[] = {
    {"blueberries", "Blueberries", "food_blueberries 1, food_berry 1", 2},
    {"bronze_ingot", "Bronze Ingot"},
    {"clay_brick", "Clay Brick"},
    {"clay_lump", "Clay Lump"},
    {"coal_lump", "Coal Lump", "coal 1, flammable 1"},
    {"copper_ingot", "Copper Ingot"},
    {"copper_lump", "Copper Lump"},
    {"diamond", "Diamond"},
    {"flint", "Flint"},
    {"gold_ingot", "Gold Ingot"},
    {"gold_lump", "Gold Lump"},
    {"iron_lump", "Iron Lump"},
    {"mese_crystal", "Mese Crystal"},
    {"mese_crystal_fragment", "Mese Crystal Fragment"},
    {"obsidian_shard", "Obsidian Shard"},
    {"paper", "Paper", "flammable 3"},
    {"steel_ingot", "Steel Ingot"},
    {"stick", "Stick", "stick 1, flammable 2"},
    {"tin_ingot", "Tin Ingot"},
    {"tin_lump", "Tin Lump"},
};

}  // namespace

// Starts from a fresh ItemDef for each row, so that the `on_use` of the blueberries doesn't carry
// over to the next item.
void register_craftitems(Default& default_) {
    Registry& content = default_.engine.content;
    for (const CraftitemRow& row : ITEMS) {
        ItemDef def;
        def.description = translate(row.description);
        // One name serves twice: "stick" gives the image "default_stick.png" here and the item
        // "default:stick" below. Renaming a row therefore also changes the image that it needs.
        def.inventory_image = std::string("default_") + row.name + ".png";
        def.groups = parse_groups(row.groups);
        // Blueberries pass 2 here. Rows with 0 leave `on_use` as ItemDef sets it, rather than
        // getting a meal worth nothing.
        if (row.food != 0) def.on_use = default_.engine.rules.eating(row.food);
        content.register_craftitem(std::string("default:") + row.name, def);
    }
}

}  // namespace hearthvale
