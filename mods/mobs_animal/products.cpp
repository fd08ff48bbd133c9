/*
 * Turns the name of an animal kind into registered items and recipes. The kind selects rows of one
 * constant table, each of which becomes a craft item under the "mobs:" prefix, and then a list of
 * recipes that is built on demand. The two halves are joined only by item names written out as
 * text, so a renamed row must be renamed in the recipes too. Items are registered before the
 * recipes of the same kind are added.
 */
#include "engine/content/recipes.h"
#include "engine/play/rules.h"
#include "mods/mobs_animal/behaviour.h"

namespace hearthvale {
namespace {

// Rows fill these fields by position, so a new field belongs at the end, with a default, or each
// row has to change. A row that needs a late field must also spell out the ones before it, as the
// cooked rat does with an empty leaves to reach its image.
struct Product {
    const char* kind;  // of the animal
    const char* name;
    const char* description;
    const char* groups;
    int eat = 0;                  // hit points; 0: it can't be eaten
    const char* leaves = "";      // the item that remains after it was eaten
    const char* image = nullptr;  // "mobs_NAME.png" when left out
    int stack_max = 99;
};

// clang-format off
constexpr Product PRODUCTS[] = {
    {"chicken", "chicken_egg_fried", "Fried Egg",       "food_egg_fried 1, flammable 2",                   2},
    {"chicken", "chicken_raw",       "Raw Chicken",     "food_meat_raw 1, food_chicken_raw 1, flammable 2", 2},
    {"chicken", "chicken_cooked",    "Cooked Chicken",  "food_meat 1, food_chicken 1, flammable 2",        6},
    {"chicken", "chicken_feather",   "Feather",         "flammable 2, feather 1"},
    {"cow",     "bucket_milk",       "Bucket of Milk",  "food_milk 1, flammable 3, drink 1",               8, "bucket:bucket_empty", nullptr, 1},
    {"cow",     "glass_milk",        "Glass of Milk",   "food_milk_glass 1, flammable 3, vessel 1, drink 1", 2},
    {"cow",     "butter",            "Butter",          "food_butter 1, flammable 2",                      1},
    {"cow",     "cheese",            "Cheese",          "food_cheese 1, flammable 2",                      4},
    {"rat",     "rat_cooked",        "Cooked Rat",      "food_rat 1, flammable 2",                         3, "", "mobs_cooked_rat.png"},
    {"sheep",   "mutton_raw",        "Raw Mutton",      "food_meat_raw 1, food_mutton_raw 1, flammable 2", 2},
    {"sheep",   "mutton_cooked",     "Cooked Mutton",   "food_meat 1, food_mutton 1, flammable 2",         6},
    {"warthog", "pork_raw",          "Raw Porkchop",    "food_meat_raw 1, food_pork_raw 1, flammable 2",   4},
    {"warthog", "pork_cooked",       "Cooked Porkchop", "food_meat 1, food_pork 1, flammable 2",           8},
    {"bee",     "honey",             "Honey",           "food_honey 1, food_sugar 1, flammable 1",         4, "", "mobs_honey_inv.png"},
    {"bunny",   "rabbit_raw",        "Raw Rabbit",      "food_meat_raw 1, food_rabbit_raw 1, flammable 2", 3},
    {"bunny",   "rabbit_cooked",     "Cooked Rabbit",   "food_meat 1, food_rabbit 1, flammable 2",         5},
    {"bunny",   "rabbit_hide",       "Rabbit Hide",     "flammable 2, pelt 1"},
};
// clang-format on

std::vector<Recipe> recipes(std::string_view kind) {
    // Five seconds unless the caller says otherwise; the two chicken recipes take 3.
    const auto cooking = [](const char* raw, const char* cooked, double seconds = 5) {
        return Recipe{.type = "cooking", .output = cooked, .recipe = {{raw}}, .cooktime = seconds};
    };
    const auto fuel = [](const char* item, double seconds) {
        return Recipe{.type = "fuel", .recipe = {{item}}, .burntime = seconds};
    };
    // Fills a grid of width by width cells with one item: width 2 gives two rows of two, width 1 a
    // single cell. The cast to size_t is needed because a braced list does not accept a narrowing
    // int.
    const auto square = [](int width, const char* of, const char* output) {
        const auto cells = static_cast<std::size_t>(width);
        return Recipe{.output = output, .recipe = {cells, std::vector<std::string>(cells, of)}};
    };
    // Milk recipes take the full bucket as an ingredient; this replacement hands the empty one
    // back. Without it, each cheese or butter would cost the player a bucket.
    const std::pair<std::string, std::string> bucket_stays{"mobs:bucket_milk", "bucket:bucket_empty"};

    if (kind == "chicken")
        return {cooking("mobs:egg", "mobs:chicken_egg_fried", 3), cooking("mobs:chicken_raw", "mobs:chicken_cooked", 3),
                fuel("mobs:chicken_feather", 1)};
    if (kind == "cow") {
        // Matches by group, which the glass_milk row carries, so glasses of milk from elsewhere
        // count too if they are in that group.
        const std::string glass = "group:food_milk_glass";
        Recipe cheese = cooking("mobs:bucket_milk", "mobs:cheese");
        cheese.replacements = {bucket_stays};
        // Nine cheeses make a block and a block gives nine back, so storing them loses nothing.
        // The way in accepts the whole food_cheese group, but the way out yields only mobs:cheese.
        return {{.output = "mobs:bucket_milk", .recipe = {{glass, glass}, {glass, glass}, {"bucket:bucket_empty", ""}}},
                {.output = "mobs:butter",
                 .recipe = {{"mobs:bucket_milk", "default:sapling"}},
                 .replacements = {bucket_stays}},
                cheese,
                square(3, "group:food_cheese", "mobs:cheeseblock"),
                square(1, "mobs:cheeseblock", "mobs:cheese 9")};
    }
    // The raw rat has the prefix "mobs_animal:" and no row in the table; only the cooked one is
    // registered here.
    if (kind == "rat") return {cooking("mobs_animal:rat", "mobs:rat_cooked")};
    if (kind == "sheep") return {cooking("mobs:mutton_raw", "mobs:mutton_cooked")};
    if (kind == "warthog") return {cooking("mobs:pork_raw", "mobs:pork_cooked")};
    if (kind == "bee")
        return {{.output = "mobs:beehive", .recipe = {{"mobs:bee", "mobs:bee", "mobs:bee"}}},
                square(3, "mobs:honey", "mobs:honey_block"),
                square(1, "mobs:honey_block", "mobs:honey 9")};
    if (kind == "bunny")
        return {cooking("mobs:rabbit_raw", "mobs:rabbit_cooked"), fuel("mobs:rabbit_hide", 2),
                square(2, "mobs:rabbit_hide", "mobs:leather")};
    // A kind without recipes is no error; the caller then adds nothing.
    return {};
}

}  // namespace

void register_products(Engine& engine, std::string_view kind) {
    for (const Product& row : PRODUCTS) {
        // One side is a string_view, so this compares the text and not the pointers.
        if (row.kind != kind) continue;
        const std::string name = row.name;
        ItemDef def;
        def.description = translate(row.description);
        // The row for "butter" has no image and gets "mobs_butter.png".
        def.inventory_image = row.image ? row.image : "mobs_" + name + ".png";
        def.groups = parse_groups(row.groups);
        def.stack_max = row.stack_max;
        // Feathers and rabbit hides have 0 here and get no use handler. A bucket of milk gets
        // eating(8, "bucket:bucket_empty").
        if (row.eat != 0) def.on_use = engine.rules.eating(row.eat, row.leaves);
        engine.content.register_craftitem("mobs:" + name, def);
    }
    for (Recipe& recipe : recipes(kind)) engine.recipes.add(std::move(recipe));
}

}  // namespace hearthvale
