/*
 * Matches recipes against a grid of stacks or a single stack, and works out what they yield and
 * what stays behind. `add` trims shaped recipes once and `find` trims the grid in the same way, so
 * that the two can be compared cell by cell wherever the items lie. The public queries build their
 * results from the recipe that `find` returns. Ingredients are compared through the registry at
 * the time of the query, so a recipe may be added before its items, groups or aliases are
 * registered.
 */
#include "engine/content/recipes.h"

#include <algorithm>

#include "engine/content/registry.h"

namespace hearthvale {
namespace {

using Grid = std::vector<std::vector<std::string>>;

// Returns a grid without its empty outer rows and columns, since a recipe may lie anywhere in the grid.
Grid trimmed(Grid rows) {
    std::size_t width = 0;
    for (const auto& row : rows) width = std::max(width, row.size());
    // The rows get the same width, because the column checks below index each row with the same x:
    // {"a", "b"}, {"c"} becomes {"a", "b"}, {"c", ""}.
    for (auto& row : rows) row.resize(width);
    const auto empty_row = [](const auto& row) {
        return std::all_of(row.begin(), row.end(), [](auto& c) { return c.empty(); });
    };
    while (!rows.empty() && empty_row(rows.front())) rows.erase(rows.begin());
    while (!rows.empty() && empty_row(rows.back())) rows.pop_back();
    const auto empty_column = [&](std::size_t x) {
        return std::all_of(rows.begin(), rows.end(), [&](auto& r) { return r[x].empty(); });
    };
    // If all cells were empty, no rows are left here. `empty_column` would then be true forever,
    // so the loop has to test for rows first. Otherwise some cell is filled, and both column loops
    // stop before the width reaches 0.
    while (!rows.empty() && empty_column(0))
        for (auto& row : rows) row.erase(row.begin());
    while (!rows.empty() && empty_column(rows[0].size() - 1))
        for (auto& row : rows) row.pop_back();
    return rows;
}

std::vector<ItemStack> left_behind(const Recipe& recipe) {
    std::vector<ItemStack> stacks;
    for (const auto& [_, left] : recipe.replacements) stacks.emplace_back(left);
    return stacks;
}

}  // namespace

std::string Recipe::to_shown() const {
    std::map<std::string, std::string> entries{{"type", quote(type)}};
    if (!output.empty()) entries["output"] = quote(output);
    // The nesting follows the type: rows of cells for "shaped", a flat list for "shapeless", and a
    // single name for the rest.
    if (type == "shaped")
        entries["recipe"] = shown(recipe);
    else if (type == "shapeless")
        entries["recipe"] = shown(recipe.at(0));
    else
        entries["recipe"] = shown(recipe.at(0).at(0));
    if (type == "cooking") entries["cooktime"] = shown(cooktime);
    if (type == "fuel") entries["burntime"] = shown(burntime);
    if (!replacements.empty()) {
        std::vector<std::vector<std::string>> pairs;
        for (const auto& [from, to] : replacements) pairs.push_back({from, to});
        entries["replacements"] = shown(pairs);
    }
    return shown_table(entries);
}

void Recipes::add(Recipe recipe) {
    if (recipe.type == "shaped") recipe.recipe = trimmed(std::move(recipe.recipe));
    // A shaped recipe with only empty cells has no rows after trimming and is dropped silently.
    // The other functions rely on this check when they read `recipe[0]` and `recipe[0][0]`.
    if (!recipe.recipe.empty() && !recipe.recipe[0].empty()) recipes_.push_back(std::move(recipe));
}

bool Recipes::fits(const std::string& ingredient, const std::string& item) const {
    // An empty ingredient fits only an empty cell, so a gap in a shaped recipe must be a gap in
    // the grid too.
    if (ingredient.empty() || item.empty()) return ingredient.empty() && item.empty();
    // Both names are resolved, so a recipe written with an old alias accepts the new item, and the
    // other way round.
    if (!ingredient.starts_with("group:")) return content_.resolve(ingredient) == content_.resolve(item);
    // "group:wood,burnt" stands for items that are in both groups.
    for (const std::string& group : split(std::string_view(ingredient).substr(6), ','))
        if (content_.group(item, group) == 0) return false;
    return true;
}

// `width` must be above 0 unless the grid is empty. The returned pointer leads into `recipes_`, so
// it is valid only until the next `add`.
const Recipe* Recipes::find(const std::vector<ItemStack>& grid, int width) const {
    Grid rows;
    std::vector<std::string> items;
    for (std::size_t i = 0; i < grid.size(); ++i) {
        if (i % static_cast<std::size_t>(width) == 0) rows.emplace_back();
        rows.back().push_back(grid[i].name);
        if (!grid[i].empty()) items.push_back(grid[i].name);
    }
    rows = trimmed(std::move(rows));

    const auto same_shape = [&](const Recipe& r) {
        // The number of rows must be compared first, since the outer std::equal gets no end for
        // the recipe's rows. The inner one gets both ends, so rows of different widths don't
        // match.
        return r.recipe.size() == rows.size() &&
               std::equal(rows.begin(), rows.end(), r.recipe.begin(), [&](const auto& row, const auto& wanted) {
                   return std::equal(row.begin(), row.end(), wanted.begin(), wanted.end(),
                                     [&](const auto& item, const auto& ingredient) { return fits(ingredient, item); });
               });
    };
    // Each ingredient needs an item of its own. Those that name an item choose first, and groups take what is left.
    const auto same_items = [&](const Recipe& r) {
        std::vector<std::string> left = items, wanted = r.recipe[0];
        if (left.size() != wanted.size()) return false;
        // Take oak and pine, both in "group:wood", and the ingredients "group:wood" and "oak". If
        // the group chose first, it could take the oak, and the pine wouldn't fit "oak".
        std::stable_partition(wanted.begin(), wanted.end(), [](const auto& i) { return !i.starts_with("group:"); });
        return std::all_of(wanted.begin(), wanted.end(), [&](const auto& ingredient) {
            const auto it =
                std::find_if(left.begin(), left.end(), [&](const auto& item) { return fits(ingredient, item); });
            if (it == left.end()) return false;
            left.erase(it);
            return true;
        });
    };
    // The search runs from the newest recipe back. A grid without items skips it and matches
    // nothing.
    for (auto r = recipes_.rbegin(); r != recipes_.rend() && !items.empty(); ++r)
        if ((r->type == "shaped" && same_shape(*r)) || (r->type == "shapeless" && same_items(*r))) return &*r;
    return nullptr;
}

const Recipe* Recipes::find(std::string_view type, const ItemStack& input) const {
    for (auto r = recipes_.rbegin(); r != recipes_.rend() && !input.empty(); ++r)
        if (r->type == type && fits(r->recipe[0][0], input.name)) return &*r;
    return nullptr;
}

ItemStack Recipes::craft(const std::vector<ItemStack>& grid, int width) const {
    const Recipe* recipe = find(grid, width);
    return recipe ? ItemStack(recipe->output) : ItemStack();
}

CraftRest Recipes::craft_rest(const std::vector<ItemStack>& grid, int width) const {
    CraftRest rest{grid, {}};
    const Recipe* recipe = find(grid, width);
    if (!recipe) return rest;
    // This is a copy because each pair is used up once it has matched. With two knives in the grid
    // and one pair for the knife, only the first knife leaves something behind.
    auto replacements = recipe->replacements;
    for (ItemStack& stack : rest.grid) {
        const ItemStack used = stack.take();
        const auto it = std::find_if(replacements.begin(), replacements.end(),
                                     [&](const auto& r) { return !used.empty() && fits(r.first, used.name); });
        if (it == replacements.end()) continue;
        ItemStack left(it->second);
        // What is left goes into the cell if that is now empty, or onto the rest of the stack if
        // both are alike and the sum stays within the limit. With a limit of 99 and "a:log 2" left
        // behind, 98 logs become 97 + 2 = 99, but 99 logs become 98, and the 2 go to `over`.
        if (stack.empty())
            stack = std::move(left);
        else if (stack.alike(left) && stack.count + left.count <= content_.stack_max(stack.name))
            stack.count += left.count;
        else
            rest.over.push_back(std::move(left));
        replacements.erase(it);
    }
    return rest;
}

Cooked Recipes::cook(const ItemStack& input) const {
    const Recipe* recipe = find("cooking", input);
    return recipe ? Cooked{ItemStack(recipe->output), recipe->cooktime, left_behind(*recipe)} : Cooked();
}

Burnt Recipes::fuel(const ItemStack& input) const {
    const Recipe* recipe = find("fuel", input);
    return recipe ? Burnt{recipe->burntime, left_behind(*recipe)} : Burnt();
}

std::vector<Recipe> Recipes::yielding(const std::string& item) const {
    std::vector<Recipe> found;
    // Only the item's name counts, not the number in the output. Recipes of all types are
    // included, oldest first.
    for (const Recipe& r : recipes_)
        if (!r.output.empty() && content_.resolve(ItemStack(r.output).name) == content_.resolve(item))
            found.push_back(r);
    return found;
}

}  // namespace hearthvale
