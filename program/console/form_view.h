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

// A form for a reader without a screen: its text, read into what can be seen, clicked and filled in.
class FormView {
public:
    // `node` is the place of a form that is stored in one.
    explicit FormView(std::string_view form, std::optional<Pos> node = {});

    // All that the reader sees, an element a line, with what he types for it first.
    using FindList = std::function<const Inventory::List&(const InventoryPlace&)>;
    Lines lines(const FindList& find_list) const;

    // The fields that a screen sends for a click, or for Enter in a field, once `filled` was written into the form.
    // Throws a CommandError for a button, field or choice that the form doesn't have.
    Fields click(const std::string& button, const Fields& filled) const;
    Fields enter(const std::string& field, const Fields& filled) const;
    bool has_button(const std::string& button) const { return find_button(button) != nullptr; }

private:
    // Also a tab, or a row of a table.
    struct Button {
        std::string caption;
        std::string shows;        // beside its caption
        std::string name, value;  // the field that it sends; without a name it sends none
        bool closes = false;
    };
    struct Field {
        std::string name, caption, value;
        std::vector<std::string> choices;  // what it can be; anything when there are none
        bool is_hidden = false;
        bool has_lines = false;  // Enter begins another one
    };
    struct Slots {
        InventoryPlace place;
        std::size_t first = 0, count = 0;
    };
    struct Element {
        std::variant<std::string, Button, Field, Slots> what;  // a text is only read
        std::string group;  // elements of the same one share a line; "" for a line of its own
    };
    class Reader;

    static std::string line(const Field& field);
    static Lines filled(const Slots& slots, const Inventory::List& list);

    // Null when there is none, or its caption doesn't tell it from others.
    const Button* with_caption(const std::string& caption) const;
    std::string typed(const Button& button) const;  // its caption or its name: what finds it
    const Button* find_button(const std::string& typed) const;
    const Field& field(const std::string& name) const;
    // All fields as they stand once these are filled in.
    Fields filled_in(const Fields& filled) const;

    std::vector<Element> elements_;
    std::set<std::string> kept_open_;  // fields in which Enter doesn't close the form
};

// The lines of a form that a player reads, with all that lies in its slots.
Lines form_lines(Engine& engine, Player& reader, const std::string& form, std::optional<Pos> node = {});

}  // namespace hearthvale
