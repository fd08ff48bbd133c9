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

// A bush that is kept in shape.
struct Hedge {
    std::string description = "Hedge";
    std::string texture;
    std::string material;  // six of it make four hedges
    std::optional<Groups> groups = {};
    NodeSoundsPtr sounds = {};  // left out: those of leaves
    int light_source = 0;
};

// What ovens make of things: an item with its count, by the name of the raw one.
struct Oven {
    std::map<std::string, std::string> recipes;
    void register_recipe(const std::string& input, const std::string& output) { recipes[input] = output; }
};

// Furniture for houses and gardens, the tools to arrange it, and how it is made.
class Homewares {
public:
    Homewares(Engine& engine, Default& default_);

    // Registers a row of a table of furniture, with what only this piece has.
    void add(const Furniture& piece, const std::function<void(ItemDef&)>& more = {});
    // A piece with two states between which a right click switches. Players carry the first.
    void add_switch(Furniture off, Furniture on, const std::function<void(ItemDef&)>& more = {});
    // Sixteen slots for anybody, in a form of that size. Nobody uses the list `main`; stored furniture has it.
    void store(ItemDef& def, double width = 9, double height = 5, bool darkens_screen = true);
    // For `on_place` of what stands two nodes high: only where he may build above it too, and what is there makes room.
    ItemDef::Use place_high(std::function<bool(NodeId above)> makes_room);
    // The node becomes another one that faces as it did and holds what it held.
    void become(Pos pos, const std::string& name);

    // Who clicks the top of a free seat sits down there, or gets up.
    void sit(Pos pos, Node seat, Actor clicker, const Pointed& pointed);
    // Whether a seat can be dug: nobody sits on it.
    bool sit_dig(Pos pos) const;

    // A node has changed its state. Those like it that are stacked on it and under it follow, up to three each way.
    void window_operate(Pos pos, const std::string& old_state, const std::string& new_state);

    // Gives tables the shape in which they make one surface with those beside them: the one that stands there, and
    // those around it.
    void check_table(Pos pos, bool check_this, bool check_others);
    // Of tables that join: the end of their names, which is the same for all shapes of one material.
    ItemField<std::string> table_material;

    // What a blow of the furniture hammer makes of a node.
    ItemField<std::string> hammered;

    // Of what is two nodes high: the node that stands on it and comes with it.
    ItemField<std::string> upper_part;

    void register_hedge(const std::string& name, const Hedge& hedge);

    Oven oven;
    const std::string fireplace_formspec;

    Engine& engine;
    Default& default_;
};

}  // namespace hearthvale
