#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/describe.h"
#include "engine/base/item_stack.h"

namespace hearthvale {

class Registry;

// A recipe names items or "group:wood"; "" is an empty cell.
struct Recipe {
    std::string type = "shaped";                   // or "shapeless", "cooking", "fuel"
    std::string output;                            // item text; none of a fuel
    std::vector<std::vector<std::string>> recipe;  // rows of cells; the other types have one row
    double cooktime = 3;
    double burntime = 1;
    std::vector<std::pair<std::string, std::string>> replacements;  // what each leaves behind

    std::string to_shown() const;
};

struct Cooked {
    ItemStack result;
    double seconds = 0;  // 0: can't be cooked
    std::vector<ItemStack> replacements;
};
struct Burnt {
    double seconds = 0;  // 0: is no fuel
    std::vector<ItemStack> replacements;
};

class Recipes {
public:
    explicit Recipes(const Registry& content) : content_(content) {}

    // Recipes may name items that don't exist; they just never complete. Of several that fit, the
    // newest counts.
    void add(Recipe recipe);

    // What a grid makes, `width` cells a row; empty when nothing.
    ItemStack craft(const std::vector<ItemStack>& grid, int width) const;
    // What is left of the grid after it was made once.
    std::vector<ItemStack> craft_rest(const std::vector<ItemStack>& grid, int width) const;
    Cooked cook(const ItemStack& input) const;
    Burnt fuel(const ItemStack& input) const;
    std::vector<Recipe> yielding(const std::string& item) const;

private:
    const Recipe* find(const std::vector<ItemStack>& grid, int width) const;
    const Recipe* find(std::string_view type, const ItemStack& input) const;  // of one ingredient
    bool fits(const std::string& ingredient, const std::string& item) const;

    const Registry& content_;
    std::vector<Recipe> recipes_;
};

}  // namespace hearthvale
