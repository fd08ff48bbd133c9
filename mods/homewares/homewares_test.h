#pragma once

#include "engine/base/text.h"
#include "engine/content/recipes.h"
#include "mods/default/default.h"
#include "mods/game_test.h"
#include "mods/homewares/homewares.h"

namespace hearthvale {

// Fixtures that derive from this one call `start` after adding what they need.
struct HomewaresGame : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Homewares homewares{engine, default_};

    static constexpr Pos HERE{3, 9, 3};

    void put(const std::string& piece, int param2 = 0, Pos pos = HERE) { set(pos, "homewares:" + piece, param2); }
    void click(Pos pos = HERE, Pos side = {0, 1, 0}) { place(ItemStack(), face(pos, side)); }
    void punch(const ItemStack& item, Pos pos = HERE) {
        alice->set_wielded(item);
        engine.player_actions.punch(*alice, face(pos));
    }
    Inventory& inventory(Pos pos = HERE) { return engine.map.meta(pos).inventory(); }
    // Returns the name and the `param2` of a node, such as "chair_wood 2".
    std::string there(Pos pos = HERE) const {
        return replace_all(name(pos), "homewares:", "") + " " + std::to_string(param2(pos));
    }
    // Digs a node and returns the item that the player gets, or "refused".
    ItemStack dig(Pos pos = HERE) {
        alice->inventory()->set_list("main", Inventory::List(32));
        alice->set_wielded("default:pick_steel");
        return engine.building.dig(pos, *alice) ? alice->items().get("main", 2) : ItemStack("refused");
    }
};

}  // namespace hearthvale
