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

// The callbacks with which the owner of an inventory controls how players move items in it. The guards `allow_...`
// return how many items may move; a guard that isn't set allows all.
struct InventoryCallbacks {
    std::function<int(const StackMove&)> allow_put, allow_take, allow_move;
    std::function<void(const StackMove&)> on_put, on_take, on_move;
};

// An inventory that is stored neither in a node nor with a player.
struct DetachedInventory : InventoryCallbacks {
    static constexpr int ENDLESS = -1;  // result of `allow_take`: all items may be taken, and the slot stays full

    explicit DetachedInventory(const Registry& content) : inventory(content) {}

    Inventory inventory;
    std::string owner;  // the only player who can use it; "" for everybody
};

// Returns the text of a field, or "" when there is no such field.
const std::string& field_text(const Fields& fields, const std::string& name);
// Returns the row that was clicked in a table, counted from 1. A table sends "click:ROW:COLUMN" when it is clicked; for
// any other text, the result is 0.
int clicked_row(const Fields& fields, const std::string& table);
// Returns a form element that carries a value where nobody sees it.
std::string hidden_field(std::string_view name, std::string_view caption, std::string_view value);

// Shows forms: windows with texts, buttons and items. A form is written in the form language, as elements with parts:
// element[part;part]. Several numbers in one part are separated by commas: label[1,2;Hello]. Text of players in a form
// has to go through `escape_form`. The elements are:
// - for the window: version, size, position, anchor, margin, background_color, window_image, no_prefix;
// - for items: list[inventory;list;x,y;columns,rows;first], quick_move, slot_colors. The inventory is "player", "node"
//   (the node that stores the form), "node:1,9,3" or "detached:NAME";
// - for reading: label, image, box, table with tableoptions and tablecolumns;
// - for input: button, exit_button, image_button, item_image_button, field, checkbox, drop_down, keep_open_on_enter,
//   text_area, tab_header. `style` changes the look of one of them.
class Forms {
public:
    Forms(Players& players, Map& map, Registry& content, Feed& feed);

    // `on_fields` gets what the player sends from the form. Its captures can hold what the form is about; they are
    // deleted together with the form. When the player closes the form, there is a field "quit".
    using OnFields = std::function<void(Player&, const Fields&)>;
    // `on_end` runs once, when the form is over: it is closed, or the player is shown another one, dies, leaves or
    // isn't here in the first place. A form that is shown again under the same name isn't over; its new `on_fields` and
    // `on_end` replace the old ones.
    using OnEnd = std::function<void()>;
    void show(const std::string& player, const std::string& form, const std::string& text, OnFields on_fields = {},
              OnEnd on_end = {});
    void close(const std::string& player, const std::string& form);

    // These get the fields of forms that have no `on_fields` and aren't stored in a node, such as the inventory form,
    // whose name is "". The newest callback is asked first. When one returns true, the others aren't asked.
    Callbacks<bool(Player&, const std::string& form, const Fields& fields)> on_receive_fields;

    // A form that a player sees.
    struct Open {
        std::string name;
        std::string text;
        std::optional<Pos> node;  // the node that stores the form, if one does; `text` then follows what is stored
        OnFields on_fields;
        OnEnd on_end;
    };
    const Open* open(const std::string& player);        // null when he sees none or only his inventory form
    int times_opened() const { return times_opened_; }  // how many forms have been opened so far

    // Shows a player the form that is stored in a node. The form's name is the node's position. Returns false when the
    // node stores none.
    bool show_node_form(Player& player, Pos pos);
    // Handles the fields that a player sends from the open form or, when none is open, from his inventory form. The
    // field "quit" closes the form.
    void submit(Player& player, Fields fields);

    // Returns the detached inventory of that name, and creates it when missing. It exists until the game stops or its
    // owner leaves.
    DetachedInventory& detached(const std::string& name);
    DetachedInventory* find_detached(const std::string& name);

private:
    void open(const std::string& player, Open form);
    // Runs `on_end` of `form`, unless the player now sees a form with the same name.
    void ended(const std::string& player, const Open& form);
    void answer(Player& player, const Open& form, const Fields& fields);

    Players& players_;
    Map& map_;
    Registry& content_;
    Feed& feed_;
    int times_opened_ = 0;
    std::map<std::string, Open> open_;  // by the name of the player who sees it
    std::map<std::string, std::unique_ptr<DetachedInventory>> detached_;
};

}  // namespace hearthvale
