#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/base/feed.h"
#include "engine/base/hook.h"
#include "engine/objects/players.h"
#include "engine/world/map.h"

namespace hearthvale {

// What the owner of an inventory says and hears of players who move items in it. Guards answer how
// many may move; one that isn't set allows all.
struct InventoryCallbacks {
    std::function<int(const StackMove&)> allow_put, allow_take, allow_move;
    std::function<void(const StackMove&)> on_put, on_take, on_move;
};

// An inventory that belongs to no node and no player.
struct DetachedInventory : InventoryCallbacks {
    static constexpr int ENDLESS = -1;  // answer of `allow_take`: all of them, and the slot stays full

    explicit DetachedInventory(const Registry& content) : inventory(content) {}

    Inventory inventory;
    std::string owner;  // he alone sees it; "" for everybody
};

// What was sent in a field; "" when there was none of that name.
const std::string& field_text(const Fields& fields, const std::string& name);
// The row, from 1 on, in what a table sends when it is clicked: "click:ROW:COLUMN". 0 for anything else.
int clicked_row(const Fields& fields, const std::string& table);
// A value that the form carries where nobody sees it.
std::string hidden_field(std::string_view name, std::string_view caption, std::string_view value);

// What players see in windows. A form is a text in the form language: element[part;part], with
// numbers of one part behind each other: label[1,2;Hello]. Player text in it goes through
// `escape_form`. Its elements:
// - the window: version, size, position, anchor, margin, background_color, window_image, no_prefix;
// - slots: list[inventory;list;x,y;columns,rows;first], quick_move, slot_colors. The inventory is
//   "player", "node" (the one that holds the form), "node:1,9,3" or "detached:NAME";
// - what is read: label, image, box, table with tableoptions and tablecolumns;
// - what is sent: button, exit_button, image_button, item_image_button, field, drop_down, keep_open_on_enter,
//   text_area, tab_header. `style` changes the look of one of them.
class Forms {
public:
    Forms(Players& players, Map& map, Registry& content, Feed& feed);

    // What the player sends goes to `on_fields`, which keeps what the form is about in its captures and goes with the
    // form. When he closes it, there is a field "quit".
    using OnFields = std::function<void(Player&, const Fields&)>;
    // `on_end` runs once, when the form is over: its reader closes it, sees another one, dies or leaves, or isn't here
    // at all. A form that is shown anew under its name goes on, and what it is given then counts.
    using OnEnd = std::function<void()>;
    void show(const std::string& player, const std::string& form, const std::string& text, OnFields on_fields = {},
              OnEnd on_end = {});
    void close(const std::string& player, const std::string& form);

    // What comes from a form without `on_fields`, such as the inventory form, whose name is "". Asked newest first,
    // until one answers true.
    Callbacks<bool(Player&, const std::string& form, const Fields& fields)> on_receive_fields;

    // The form that a player sees; null when none is open.
    struct Open {
        std::string name;
        std::string text;
        std::optional<Pos> node;  // of a form that is stored in a node: the text follows what is stored
        OnFields on_fields;
        OnEnd on_end;
    };
    const Open* open(const std::string& player);
    int shown() const { return shown_; }  // so many were opened

    // Opens the form that is stored in a node, under the name of its place. Answers whether there is one.
    bool show_node_form(Player& player, Pos pos);
    // What the player sends from the open form, else from his inventory form. `quit` closes it.
    void submit(Player& player, Fields fields);

    // Made when missing. It stays until the game stops, or its owner leaves.
    DetachedInventory& detached(const std::string& name);
    DetachedInventory* find_detached(const std::string& name);

private:
    void open(const std::string& player, Open form);
    // The player no longer sees it, unless under its name he does.
    void ended(const std::string& player, const Open& form);
    void answer(Player& player, const Open& form, const Fields& fields);

    Players& players_;
    Map& map_;
    Registry& content_;
    Feed& feed_;
    int shown_ = 0;
    std::map<std::string, Open> open_;  // by reader; it ends when he has left
    std::map<std::string, std::unique_ptr<DetachedInventory>> detached_;
};

}  // namespace hearthvale
