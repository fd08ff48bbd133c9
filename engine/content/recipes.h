#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/describe.h"
#include "engine/base/item_stack.h"

namespace hearthvale {

class Registry;

// A recipe for crafting, cooking or burning. Ingredients are items or groups such as "group:wood", or "" for an empty
// cell of the grid.
struct Recipe {
    std::string type = "shaped";                   // or "shapeless", "cooking", "fuel"
    std::string output;                            // the text of a stack; "" for fuel
    std::vector<std::vector<std::string>> recipe;  // rows of cells; only "shaped" can have several rows
    double cooktime = 3;                           // seconds
    double burntime = 1;                           // seconds
    std::vector<std::pair<std::string, std::string>> replacements;  // an ingredient, and what it leaves behind

    std::string to_shown() const;
};

// The `replacements` of these two are the stacks that the ingredient leaves behind.
struct Cooked {
    ItemStack result;
    double seconds = 0;  // 0: can't be cooked
    std::vector<ItemStack> replacements;
};
struct Burnt {
    double seconds = 0;  // 0: isn't fuel
    std::vector<ItemStack> replacements;
};

struct CraftRest {
    std::vector<ItemStack> grid;
    std::vector<ItemStack> over;  // what ingredients leave behind, if the cells that they lay in have no room for it
};

class Recipes {
public:
    explicit Recipes(const Registry& content) : content_(content) {}

    // Adds a recipe. Of several that fit, the newest counts. One whose ingredients don't exist just never fits.
    void add(Recipe recipe);

    // Returns what a grid with `width` cells in each row makes, or an empty stack when no recipe fits.
    ItemStack craft(const std::vector<ItemStack>& grid, int width) const;
    // Returns what is left of the grid after crafting once.
    CraftRest craft_rest(const std::vector<ItemStack>& grid, int width) const;
    Cooked cook(const ItemStack& input) const;
    Burnt fuel(const ItemStack& input) const;
    std::vector<Recipe> yielding(const std::string& item) const;

private:
    const Recipe* find(const std::vector<ItemStack>& grid, int width) const;
    const Recipe* find(std::string_view type, const ItemStack& input) const;  // for types with one ingredient
    bool fits(const std::string& ingredient, const std::string& item) const;

    const Registry& content_;
    std::vector<Recipe> recipes_;
};

}  // namespace hearthvale
