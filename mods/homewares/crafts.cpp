// Recipes for furniture.
#include "engine/base/text.h"
#include "engine/content/recipes.h"
#include "engine/engine.h"
#include "mods/homewares/furniture.h"
#include "mods/homewares/homewares.h"
#include "mods/homewares/modules.h"

namespace hearthvale {
namespace {

// A recipe, with its rows separated by slashes. "3*stick / stick - chest" is a row of three sticks, and one whose
// middle cell is empty. "@" stands for a material or a colour: such a recipe is added for several of them.
struct Craft {
    // It may end with a count, as in "doorbell 4".
    const char* output;  // without the prefix "homewares:"
    // Each cell is one word, so an ingredient can't have a count here: "3*" means three cells, not
    // three items in one.
    const char* grid;
    const char* type = "shaped";
};

// Short names for ingredients. All other names belong to `default`, unless they have a prefix.
constexpr std::pair<std::string_view, const char*> INGREDIENTS[] = {
    {"wood", "group:wood"},
    {"planks", "default:wood"},
    {"steel", "default:steel_ingot"},
    {"copper", "default:copper_ingot"},
    {"mese", "default:mese_crystal"},
    {"coral", "default:coral_skeleton"},
    {"water", "bucket:bucket_water"},
    {"lava", "bucket:bucket_lava"},
    {"bucket", "bucket:bucket_empty"},
    {"string", "farming:string"},
    {"dye", "dye:@"},
    {"wool", "wool:@"},
};

// These are added with an empty key, so they have to name colours in full, as in "dye:white". A
// bare "dye" or "wool" would lose its colour and become "dye:" or "wool:".
constexpr Craft SINGLE[] = {
    {"smoke_detector", "stone dye:white stone / stone copper stone / stone dye:red stone"},
    {"br_tile", "dye:black dye:white dye:black / - stone_block - / dye:black - dye:black"},
    {"ceiling_lamp", "- stone - / stone meselamp stone / stone meselamp stone"},
    {"outdoor_lamp", "3*stone / stone meselamp stone"},
    {"bath_faucet", "3*steel / steel - water / steel - -"},
    {"toilet_paper_roll_dispenser", "3*stone / paper water paper / - paper -"},
    {"toilet_close", "- - steel / steel stairs:slab_wood steel / steel water steel"},
    {"br_sink", "steel - steel / - steel - / - steel -"},
    {"mirror_closed", "3*steel / 3*glass / 3*steel"},
    {"shower_base", "steel bucket steel"},
    {"shower_top", "- steel - / steel water steel / steel - steel"},
    {"barrel", "3*planks / planks steel planks / 3*planks"},
    {"dw", "3*steel / steel water steel / steel mese steel"},
    {"oven", "3*steel / steel furnace steel / 3*steel"},
    {"oven_overhead", "steel mese_crystal_fragment steel"},
    {"coffee_maker", "3*steel / steel copper steel / - glass -"},
    {"coffee_cup", "glass dye:blue glass / glass dye:blue glass / 3*glass"},
    {"toaster", "steel furnace steel / 3*steel"},
    {"trash_can", "3*steel / steel lava steel / 3*steel"},
    {"faucet_kitchen", "3*steel / steel - steel / steel - -"},
    {"cutting_board", "planks planks"},
    {"chair2_white", "3*wool:white / 3*wool:white / wood - wood"},
    {"fs_white", "3*wool:white / wood - wood"},
    {"vcr_off", "3*coalblock / coalblock mese coalblock"},
    {"trampoline", "3*string / 3*steel / steel - steel"},
    {"fireplace", "3*brick / brick furnace brick / 3*brick"},
    {"blinds", "3*stick / stick dye:white stick / 3*stick"},
    {"stereo", "3*steel / steel chest steel / stick - stick"},
    {"tv_off", "3*tree / tree wool:black tree / 3*tree"},
    {"computer", "3*stone / glass mese stone / stone copper_lump stone"},
    {"birdbath", "stone water stone / - stone - / 3*stone"},
    {"tile_kitchen",
     "stone_block dye:white stone_block / dye:black stone_block dye:black / stone_block dye:white stone_block"},
    {"tile_floor_kitchen", "stone_block homewares:hammer"},
    {"doorbell 4", "stone / mese"},
    {"ac", "3*coral / coral homewares:fan_blade coral / coral mese coral"},
    {"fan_off", "3*coral / coral homewares:fan_blade coral / 3*coral"},
    {"fan_blade", "coral - coral / - coral - / coral - coral"},
    {"knife", "steel - - / - steel - / - - stick"},
    {"fridge_white", "3*steelblock / steelblock chest steelblock / steelblock furnace steelblock"},
    {"stone_path_1 5", "stone stone"},
    {"hammer", "- steel - / - stick steel / stick - -"},
    {"shears", "- steel - / stick - steel / - stick -"},
};

// A material's key has to exist as an item of `default` and as a slab of `stairs`, because "@"
// becomes "default:" and the key.
constexpr Craft OF_MATERIALS[] = {
    {"chair_@", "@ - - / 3*@ / @ - @"},
    {"c_@", "3*@ / @ - @"},
    {"table_@", "3*stairs:slab_@ / - stick - / - stick -"},
};
// The counters build on each other: counter2 becomes counter1, or counter3 with a barrel, and
// counter3 becomes counter. The output "upcabinet_corner" has no "@", so each wood adds another
// recipe for the same item.
constexpr Craft OF_WOODS[] = {
    {"nightstand_@", "3*@ / @ chest @ / 3*@"},
    {"e_u_@", "3*@ / @ chest @ / @ - @"},
    {"counter2_@", "3*@ / @ homewares:barrel @ / 3*@"},
    {"counter3_@", "homewares:counter2_@ homewares:barrel", "shapeless"},
    {"counter_@", "homewares:counter3_@", "shapeless"},
    {"counter1_@", "homewares:counter2_@", "shapeless"},
    {"upcabinet_@", "@ - @ / @ chest @ / 3*@"},
    {"upcabinet_corner", "3*@ / @ @ chest / @ - -"},
    {"sink_@", "homewares:br_sink homewares:counter_@"},
};
// The outputs have the same names as those of the woods, with a colour for "@", so a wood and a
// hue must not share a key.
constexpr Craft PAINTED_KITCHEN[] = {
    {"counter2_@", "3*wood / wood dye wood / 3*wood"},
    {"counter1_@", "homewares:counter2_@", "shapeless"},
    {"counter3_@", "homewares:counter2_@ chest", "shapeless"},
    {"counter_@", "homewares:counter3_@", "shapeless"},
    {"upcabinet_@", "wood dye wood / wood chest wood / 3*wood"},
    {"upcabinet_corner", "3*wood / wood wood chest / wood dye -"},
    {"sink_@", "homewares:br_sink homewares:counter_@"},
};
// A bare "wool" takes the current colour, while "wool:white" stays white: a red lamp needs three
// red and two white wool.
constexpr Craft IN_ALL_COLOURS[] = {
    {"sofa_@", "3*wool / 3*wool"},
    {"lamp_off_@", "3*wool:white / wool:white torch wool:white / 3*wool"},
    {"curtains_@", "3*acacia_tree / wool - wool / wool - wool"},
    {"curtains_2_tall_@", "homewares:curtains_@ homewares:curtains_@", "shapeless"},
};
// With white as the colour, the dye recipes would turn a piece into itself, and SINGLE already has
// the wool recipes for the white chair and footstool.
constexpr Craft BUT_WHITE[] = {
    {"chair2_@", "3*wool / 3*wool / wood - wood"},
    {"chair2_@", "homewares:chair2_white dye"},
    {"chair2_white", "homewares:chair2_@ dye:white"},
    {"fs_@", "3*wool / wood - wood"},
    {"fs_@", "homewares:fs_white dye"},
    {"fs_white", "homewares:fs_@ dye:white"},
    {"sofa_@", "homewares:sofa_white dye"},
};
constexpr Craft FRIDGE{"fridge_@", "homewares:fridge_white dye", "shapeless"};
// These are listed apart from HUES, and white is missing because SINGLE makes the white fridge
// that the others are dyed from.
constexpr const char* FRIDGES[] = {"black", "blue", "green", "orange", "red", "yellow", "pink"};

// Turns one word of a grid into an item name. Short names are tried first and only as whole words:
// "wood" gives "group:wood", "planks" gives "default:wood" and "stone" gives "default:stone",
// while "wool:white" has a prefix and stays as it is. An "@" is left in place for add_recipe() to
// fill in.
std::string ingredient(const std::string& word) {
    if (word == "-") return "";
    for (const auto& [name, item] : INGREDIENTS)
        if (word == name) return item;
    return word.find(':') == std::string::npos ? "default:" + word : word;
}

// Reads the grid row by row and word by word into cells. With the key "red", "3*wool / wood -
// wood" becomes three cells of "wool:red", then "group:wood", an empty cell and "group:wood".
void add_recipe(Recipes& recipes, const Craft& craft, const std::string& key = "") {
    Recipe recipe{.type = craft.type, .output = "homewares:" + replace_all(craft.output, "@", key), .recipe = {}};
    for (const std::string& row : split(craft.grid, '/')) {
        // The reference points into the list of rows and is valid only until the next row is
        // added, so it is taken anew for each.
        std::vector<std::string>& cells = recipe.recipe.emplace_back();
        // Trimming removes the spaces beside the slashes, which would otherwise be taken for
        // separators between cells.
        for (const std::string& word : split(trim(row), ' ')) {
            const bool thrice = word.starts_with("3*");
            // The key is put in after the lookup, because "dye" and "wool" bring their "@" only
            // with it. The other way round, a key spelled like a short name would also be
            // replaced: "@" with the key "wood" would mean any wood.
            cells.insert(cells.end(), thrice ? 3 : 1, replace_all(ingredient(word.substr(thrice ? 2 : 0)), "@", key));
        }
    }
    recipes.add(std::move(recipe));
}

// With dye, a chair or footstool that isn't white can be given nearly any other colour.
void add_repainting(Recipes& recipes, const std::string& from) {
    for (const Hue& hue : HUES) {
        const std::string to = hue.key;
        // White has its own recipes in BUT_WHITE. Dark green gets none here, so it can't be had by
        // dyeing a piece of another colour except white.
        if (to == "white" || to == "dark_green") continue;
        for (const std::string piece : {"chair2_", "fs_"})
            recipes.add({.output = "homewares:" + piece + to, .recipe = {{"homewares:" + piece + from, "dye:" + to}}});
    }
}

}  // namespace

void register_crafts(Homewares& homewares) {
    const auto add_item = [&](const char* name, const char* description, const char* image) {
        ItemDef item;
        item.description = description;
        item.inventory_image = image;
        homewares.engine.content.register_craftitem(name, item);
    };
    // The blade is both the result of a recipe and an ingredient of "ac" and "fan_off".
    add_item("homewares:fan_blade", "Fan Blade", "hwr_blade.png");
    add_item("homewares:knife", "Knife", "hwr_knife.png");

    Recipes& recipes = homewares.engine.recipes;
    const auto add_all = [&](std::span<const Craft> crafts, const std::string& key) {
        for (const Craft& craft : crafts) add_recipe(recipes, craft, key);
    };
    add_all(SINGLE, "");
    for (const Material& material : MATERIALS) add_all(OF_MATERIALS, material.key);
    for (const Material& wood : WOODS) add_all(OF_WOODS, wood.key);
    for (const Hue& hue : HUES) {
        const std::string key = hue.key;
        add_all(IN_ALL_COLOURS, key);
        // Only some hues have painted kitchen furniture, though the recipes above are added for
        // all of them.
        if (hue.kitchen) add_all(PAINTED_KITCHEN, key);
        // What follows dyes white pieces or repaints coloured ones, so it has to come after this
        // check.
        if (key == "white") continue;
        add_all(BUT_WHITE, key);
        add_repainting(recipes, key);
    }
    for (const char* colour : FRIDGES) add_recipe(recipes, FRIDGE, colour);
}

}  // namespace hearthvale
