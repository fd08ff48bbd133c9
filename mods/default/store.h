#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/content/item_def.h"

namespace hearthvale {

// How a node stores items, for `Default::store_things`. A box that anybody may use needs one call:
//
//     default_.store_things(def, {.lists = {{"main", 16}}, .infotext = "Box", .form = form});
struct Store {
    struct List {
        std::string name;
        int slots;
        bool used = true;  // otherwise players can only take items out, and the rest falls out when the node is dug
    };
    std::vector<List> lists;
    std::string infotext;
    std::string form;                       // opened by a right click; empty when the node sets its form itself
    std::function<void(Pos)> on_construct;  // called after the lists, the infotext and the form are set

    // Whether somebody may put, take and move items; anybody may when left out. `Default` has `its_owner` and
    // `who_may_build` for this.
    std::function<bool(Pos, Actor)> may_use;
    // Whether an item may be put into the node, or moved within it, by somebody who may use it. Every item may when
    // left out.
    std::function<bool(Pos, const StackMove&)> accepts;
    std::function<void(Pos, const StackMove&)> on_change;  // called after items were moved, put or taken

    // What the game's log says between the player's name and the position. "@1" stands for the item.
    struct Log {
        std::string move, put, take;
    };
    Log log;

    bool dug_with_contents = false;           // otherwise the node can only be dug while it is empty
    std::function<bool(Pos, Actor)> may_dig;  // `may_use` when left out

    enum Blast { destroys, hands_out, spares };
    // What an explosion does with the node and its contents. `hands_out` turns them into items.
    Blast blast = destroys;
};

}  // namespace hearthvale
