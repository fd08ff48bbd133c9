#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

// How a node stores things, for `Default::store_things`. A box that anybody may use takes one call:
//
//     default_.store_things(def, {.lists = {{"main", 16}}, .infotext = "Box", .form = form});
struct Store {
    struct List {
        std::string name;
        int slots;
        bool used = true;  // otherwise it takes nothing, and what lies in it falls out when the node is dug
    };
    std::vector<List> lists;
    std::string infotext;
    std::string form;  // a right click opens it; left out, the node shows what it holds in its own way
    std::function<void(Pos)> on_construct;  // when all of these are there

    // Who may put, take and move things; anybody when left out. `Default` has `its_owner` and `who_may_build`.
    std::function<bool(Pos, Actor)> may_use;
    // Which things go where: asked of what these players put in or move within. Anything when left out.
    std::function<bool(Pos, const StackMove&)> accepts;
    std::function<void(Pos, const StackMove&)> on_change;  // after every move

    // What the log says between the player's name and the place. "@1" stands for the item.
    struct Log {
        std::string move, put, take;
    };
    Log log;

    bool dug_with_contents = false;           // otherwise it is dug only when it is empty,
    std::function<bool(Pos, Actor)> may_dig;  // by these; when left out, by who may use it

    enum Blast { destroys, hands_out, spares };
    Blast blast = destroys;  // the node and what it holds
};

}  // namespace hearthvale
