#pragma once

#include <string>

#include "engine/content/recipes.h"
#include "engine/play/building.h"
#include "engine/play/forms.h"

namespace hearthvale {

// Says which list of which inventory is meant, in the way in which a screen or a script names it.
struct InventoryPlace {
    enum class Owner { player, node, detached };
    Owner owner = Owner::player;
    Pos pos;
    std::string name;  // of a detached inventory
    std::string list = "main";
};

struct InventorySlot;

// Everything that a player does with his hands, with all checks and callbacks. The programs that show the game call
// these functions; the rules of the game don't.
class PlayerActions {
public:
    PlayerActions(Map& map, Registry& content, Recipes& recipes, Objects& objects, Building& building, Forms& forms);

    // A left click that is held until the pointed node is dug. The node is punched first. If the wielded item has an
    // `on_use`, only that runs.
    Dug dig(Player& player, const Pointed& pointed);
    // A single left click: runs `on_use` of the wielded item or, if it has none, punches what the player points at.
    // `seconds` is the time since his last blow; without it, the blow has its full force.
    void punch(Player& player, const Pointed& pointed, std::optional<double> seconds = {});
    // Runs `on_use` of the wielded item. Does nothing when the item has none.
    void use(Player& player, const Pointed& pointed);

    // What a right click led to: a node took it or a form opened, something else changed, or nothing did.
    enum class Result { clicked, changed, refused };
    // A right click with the wielded item.
    Result place(Player& player, const Pointed& pointed);
    void click(Player& player, Object& object);  // a right click on an object

    void drop(Player& player, int count);
    // Moves items between lists, as far as their guards allow it, and returns how many have moved. Whole stacks of
    // different items change places if both sides allow it. The player's list "craftpreview" shows what the items in
    // his list "craft" make; taking it from there crafts it.
    int move(Player& player, const InventoryPlace& from, int from_slot, const InventoryPlace& to, int to_slot,
             int count);

    // The callbacks get the crafted stack, which they may change, and the crafting grid as it was before.
    Callbacks<void(Player&, ItemStack& crafted, const Inventory::List& grid)> on_craft;

private:
    // Dead players, and those without the privilege "interact", can't do anything with their hands.
    static bool may_act(const Player& player) { return player.hp() > 0 && player.privileges.contains("interact"); }
    int craft(Player& player, const InventorySlot& preview, const InventorySlot& to);
    const ItemDef& wielded(const Player& player) const { return content_.item(player.wielded().name); }

    Map& map_;
    Registry& content_;
    Recipes& recipes_;
    Objects& objects_;
    Building& building_;
    Forms& forms_;
};

}  // namespace hearthvale
