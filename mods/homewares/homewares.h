#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/content/item_field.h"

namespace hearthvale {

class Default;
class Engine;
struct Furniture;

// One kind of hedge.
struct Hedge {
    std::string description = "Hedge";
    std::string texture;
    std::string material;  // the item of which hedges are made; six yield four hedges
    std::optional<Groups> groups = {};
    NodeSoundsPtr sounds = {};  // null for the sounds of leaves
    int light_source = 0;
};

// The recipes of ovens: by the name of a raw item, the result as an item with its count.
struct Oven {
    std::map<std::string, std::string> recipes;
    void register_recipe(const std::string& input, const std::string& output) { recipes[input] = output; }
};

// Furniture for houses and gardens, the tools to arrange it, and its recipes.
class Homewares {
public:
    Homewares(Engine& engine, Default& default_);

    // Registers a piece of furniture. `more` can change its definition before that.
    void add(const Furniture& piece, const std::function<void(ItemDef&)>& more = {});
    // Registers a piece with two states. A right click switches between them, and digging either yields `off`.
    void add_switch(Furniture off, Furniture on, const std::function<void(ItemDef&)>& more = {});
    // Gives a node sixteen slots that everybody may use, and a form of `width` by `height`. The node also gets a list
    // `main`, which takes no items: furniture in stored worlds may have some in it.
    void store(ItemDef& def, double width = 9, double height = 5, bool darkens_screen = true);
    // Returns an `on_place` for furniture that is two nodes high. It refuses to place it unless `makes_room` accepts
    // the node above and the player may build there too.
    ItemDef::Use place_high(std::function<bool(NodeId above)> makes_room);
    // Replaces a node by another one, which keeps its `param2` and its metadata.
    void become(Pos pos, const std::string& name);

    // Handles a right click on a seat, which only has an effect on its top. The player sits down if the seat is free,
    // or gets up if he is sitting.
    void sit(Pos pos, Node seat, Actor clicker, const Pointed& pointed);
    // Whether nobody uses a seat, so that it can be dug.
    bool sit_dig(Pos pos) const;

    // Makes the nodes above and below follow a node that has changed its state. At most three in each direction follow,
    // up to the first one that isn't in the old state.
    void window_operate(Pos pos, const std::string& old_state, const std::string& new_state);

    // Gives tables the shape in which they join their neighbours: the table at `pos` with `check_this`, and those
    // around it with `check_others`.
    void check_table(Pos pos, bool check_this, bool check_others);
    // For tables that join their neighbours: the end of the name, which is the same for all shapes of one material.
    ItemField<std::string> table_material;

    // The node into which a blow with the furniture hammer turns this one.
    ItemField<std::string> hammered;

    // For a node that is placed together with another one on top of it: the name of the upper one.
    ItemField<std::string> upper_part;

    void register_hedge(const std::string& name, const Hedge& hedge);

    Oven oven;
    const std::string fireplace_formspec;

    Engine& engine;
    Default& default_;
};

}  // namespace hearthvale
