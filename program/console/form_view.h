#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/play/player_actions.h"
#include "program/console/print.h"

namespace hearthvale {

class Engine;

// A form for players without a screen. Its text is parsed into elements that can be read, clicked and filled in.
class FormView {
public:
    // `node` is the position of the node to which the form belongs, if there is one.
    explicit FormView(std::string_view form, std::optional<Pos> node = {});

    using FindList = std::function<const Inventory::List&(const InventoryPlace&)>;
    // Returns all visible elements but empty slots, mostly one on each line. Those that can be used begin with what the
    // player types.
    // `find_list` has to return the items of an inventory that the form shows.
    Lines lines(const FindList& find_list) const;

    // Return the fields that a screen would send for a click on a button, or for Enter in a field, after `filled` was
    // written into the form. `button` is a caption or a name. Both throw CommandError for a button, field or choice
    // that the form doesn't have.
    Fields click(const std::string& button, const Fields& filled) const;
    Fields enter(const std::string& field, const Fields& filled) const;

    bool has_button(const std::string& button) const { return find_button(button) != nullptr; }

private:
    // A button, a tab, or a row of a table.
    struct Button {
        std::string caption;
        std::string shows;        // what it shows beside its caption
        std::string name, value;  // the field that a click sends; none if `name` is empty
        bool closes = false;
    };
    struct Field {
        std::string name, caption, value;
        std::vector<std::string> choices;  // the possible values; any value if empty
        bool is_hidden = false;
        bool has_lines = false;  // whether Enter begins a new line
    };
    struct Slots {
        InventoryPlace place;
        std::size_t first = 0, count = 0;
    };
    struct Element {
        std::variant<std::string, Button, Field, Slots> what;  // a string is text that can only be read
        std::string group;  // elements of the same group share a line; if empty, the element has its own
    };
    class Reader;

    static std::string line(const Field& field);
    static Lines filled(const Slots& slots, const Inventory::List& list);

    // Returns nullptr when there is no such button, or when buttons with different names have this caption.
    const Button* with_caption(const std::string& caption) const;
    std::string typed(const Button& button) const;  // what the player types to press the button
    const Button* find_button(const std::string& typed) const;
    const Field& field(const std::string& name) const;
    // Returns all fields of the form, after writing `filled` into them.
    Fields filled_in(const Fields& filled) const;

    std::vector<Element> elements_;
    std::set<std::string> kept_open_;  // fields in which Enter doesn't close the form
};

// Returns the lines of a form as its reader sees it, with the items in its slots.
Lines form_lines(Engine& engine, Player& reader, const std::string& form, std::optional<Pos> node = {});

}  // namespace hearthvale
