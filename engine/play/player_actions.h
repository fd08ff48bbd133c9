#pragma once

#include <string>

#include "engine/content/recipes.h"
#include "engine/play/building.h"
#include "engine/play/forms.h"

namespace hearthvale {

// A list of some inventory, as a screen or a script names it.
struct InventoryPlace {
    enum class Owner { player, node, detached };
    Owner owner = Owner::player;
    Pos pos;
    std::string name;  // of a detached inventory
    std::string list = "main";
};

struct InventorySlot;

// What a player does with his hands, on the whole path with every check and callback. Whoever shows
// the game calls these; rules don't.
class PlayerActions {
public:
    PlayerActions(Map& map, Registry& content, Recipes& recipes, Objects& objects, Building& building, Forms& forms);

    // A left click on a node, held until it is dug: the punch comes first. Answers whether it was dug.
    bool dig(Player& player, const Pointed& pointed);
    // One left click: the item's use action, or else the punch.
    void punch(Player& player, const Pointed& pointed, std::optional<double> seconds = {});
    // The use action alone; nothing happens when the item has none.
    void use(Player& player, const Pointed& pointed);

    enum class Result { clicked, placed, refused };
    // A right click with the wielded item.
    Result place(Player& player, const Pointed& pointed);
    void click(Player& player, Object& object);

    void drop(Player& player, int count);
    // Moves items between lists, through their guards. Answers how many have moved. Whole stacks of
    // different items change places where both sides allow it. What the player's list "craft" makes
    // shows in "craftpreview"; taking it from there crafts it.
    int move(Player& player, const InventoryPlace& from, int from_slot, const InventoryPlace& to, int to_slot,
             int count);

    // Told what was crafted, which they may change, and the grid as it was before.
    Callbacks<void(Player&, ItemStack& crafted, const Inventory::List& grid)> on_craft;

private:
    // Who has lost the privilege "interact" only walks and looks; the dead don't even do that.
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
