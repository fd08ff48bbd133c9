/*
 * Makes an item out of the ingredients in a villager's inventory. `Craft::run` picks a recipe,
 * lets `ingredient` find a stack for each filled cell, and takes one item from it. The product is
 * added last, and if anything fails the inventory is put back as it was.
 */
#include "mods/folkmind/hands/crafting.h"

#include "engine/content/recipes.h"
#include "engine/engine.h"
#include "mods/folkmind/hands/inventory.h"

namespace hearthvale {
namespace {

// Returns the villager's stack that fits a cell of a recipe, or nullptr when he has none.
ItemStack* ingredient(Villager& villager, const std::string& cell, const Registry& content) {
    // "group:wood" gives "wood" and fits any item in that group; other cells need the exact name.
    const std::string group = cell.starts_with("group:") ? cell.substr(6) : "";
    for (ItemStack& stack : villager.inventory)
        if (!stack.empty() && (group.empty() ? stack.name == cell : content.group(stack.name, group) != 0))
            return &stack;
    return nullptr;
}

}  // namespace

Value Craft::run(Mind& self, Engine& engine) const {
    if (source == CraftSource::force_craft) {
        add_item_to_inventory(self.villager, item);
        return {};
    }
    const std::vector<Recipe> recipes = engine.recipes.yielding(item.name);
    // Only the first recipe of these two types counts, even if the villager could supply a later
    // one.
    const auto recipe = std::find_if(recipes.begin(), recipes.end(),
                                     [](const Recipe& r) { return r.type == "shaped" || r.type == "shapeless"; });
    if (recipe == recipes.end()) return {};
    if (!source) return false;

    // Ingredients are taken before the later cells are known to be covered. With one stone for two
    // stone cells, the first cell uses it, the second finds none, and this copy brings it back.
    const auto before = self.villager.inventory;
    bool made = true;
    for (const auto& row : recipe->recipe)
        for (const std::string& cell : row) {
            if (cell.empty()) continue;
            if (ItemStack* const used = ingredient(self.villager, cell, engine.content))
                used->take();
            else
                made = made && source == CraftSource::take_from_inventory_forced;
        }
    // Adding the product after the taking lets it use a slot that the ingredients have just
    // emptied.
    made = made && add_item_to_inventory(self.villager, item);
    if (!made) self.villager.inventory = before;
    return made;
}

void register_crafting(Skills& skills, Engine& engine) { skills.instructions.add<Craft>(engine); }

}  // namespace hearthvale
