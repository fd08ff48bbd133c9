#pragma once

#include <optional>
#include <string>

#include "engine/engine.h"
#include "engine/objects/per_player.h"

namespace hearthvale {

// Shows the name and the picture of the node that a player looks at, at the top of his screen.
class ItemLens {
public:
    explicit ItemLens(Engine& engine);

    // Returns the first node that the player looks at within his reach.
    std::optional<Pos> get_pointed_thing(const Player& player) const;

    struct Picture {
        const ItemDef* def = nullptr;  // of the item that is shown; null when there is nothing to show
        std::string image;
        std::string kind = "node";  // or "craft_item", whose small picture is scaled up
    };
    // Returns the picture for a node. A node that isn't in the catalogue is shown as the item that it drops, if its
    // `drop` names a single one.
    Picture get_node_tiles(const std::string& node) const;

    // Returns the text without the marks of translations and colours.
    static std::string destrange(const std::string& text);

private:
    // A player's line of sight, and the number of changes of the map when he looked.
    struct Sight {
        Vec from, to;
        std::uint64_t changes = 0;
    };
    struct Lens {
        bool on = true;
        std::optional<Sight> seen;  // the last sight; nothing is updated while it and the nodes along it stay the same
    };

    void add_elements(Player& player);
    Sight sight(const Player& player) const;
    std::optional<Pos> first_node(const Sight& sight) const;
    void look(Player& player, std::optional<Sight>& seen) const;
    static void show(Player& player, const Picture& picture, const std::string& node);
    static void unshow(Player& player);

    Engine& engine_;
    PerPlayer<Lens> players_;
};

}  // namespace hearthvale
