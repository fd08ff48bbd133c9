#pragma once

#include <optional>
#include <string>

#include "engine/engine.h"
#include "engine/objects/per_player.h"

namespace hearthvale {

// The name and picture of the node that a player looks at, on top of his screen.
class ItemLens {
public:
    explicit ItemLens(Engine& engine);

    // The first node in sight, as far as he reaches.
    std::optional<Pos> get_pointed_thing(const Player& player) const;

    struct Picture {
        const ItemDef* def = nullptr;  // of what is shown; null when there is nothing to show
        std::string image;
        std::string kind = "node";  // or "craft_item", whose picture is drawn larger
    };
    // What a hidden node drops is shown in its place, such as the door of a door's half.
    Picture get_node_tiles(const std::string& node) const;

    // A text without the marks that translations and colours leave in it.
    static std::string destrange(const std::string& text);

private:
    // Where a player looks, and which change of the map he has seen last.
    struct Sight {
        Vec from, to;
        std::uint64_t changes = 0;
    };
    struct Lens {
        bool on = true;
        std::optional<Sight> seen;  // nothing new is to be seen there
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
