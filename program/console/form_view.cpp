/*
 * Turns the text of a form into lines for the console, and typed answers into the fields that the
 * form's owner receives. The constructor cuts the text into elements and hands them in order to
 * Reader, which keeps texts, buttons, fields and inventory slots in `elements_`. Boxes, columns
 * and table options only affect elements that come after them. lines() shows the result, while
 * click() and enter() start from the values of all fields, put the typed ones over them and add
 * what the button or the Enter key sends.
 */
#include "program/console/form_view.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/text.h"
#include "mods/itemlens/itemlens.h"
#include "program/console/arguments.h"

namespace hearthvale {
namespace {

using Part = std::string_view;  // a part of an element, as it is written in the form

// Returns the position of an unescaped sign of the form language, or the text's length when there is none.
std::size_t find_sign(std::string_view text, char sign) {
    // A backslash is skipped together with the sign after it. If it is the last character, this
    // steps one past the end, which the min below corrects.
    std::size_t at = 0;
    while (at < text.size() && text[at] != sign) at += text[at] == '\\' ? 2 : 1;
    return std::min(at, text.size());
}

// Gives at least one part, since an empty text is one empty part; extent() relies on that. "a;;b"
// gives three parts. They are views into the text and still contain their escapes.
std::vector<Part> parts_of(std::string_view text, char separator) {
    std::vector<Part> parts;
    for (;;) {
        const std::size_t end = find_sign(text, separator);
        parts.push_back(text.substr(0, end));
        if (end == text.size()) return parts;
        text.remove_prefix(end + 1);
    }
}

// A backslash at the very end has nothing to escape and is kept.
std::string unescaped(Part part) {
    std::string text;
    for (std::size_t i = 0; i < part.size(); ++i) {
        if (part[i] == '\\' && i + 1 < part.size()) ++i;
        text += part[i];
    }
    return text;
}

// Returns the text without colours, and on one line.
std::string readable(const std::string& text) { return escape_log(ItemLens::destrange(text)); }

// Splits first and unescapes afterwards. The other way round, an escaped comma within a text would
// split it.
std::vector<std::string> texts_of(Part part) {
    std::vector<std::string> texts;
    for (const Part text : parts_of(part, ',')) texts.push_back(unescaped(text));
    return texts;
}

// Empty texts are left out along with their separator, so callers can pass parts that may be
// missing.
std::string joined(const std::vector<std::string>& texts, std::string_view between) {
    std::string all;
    for (const std::string& text : texts)
        if (!text.empty()) all.append(all.empty() ? "" : between).append(text);
    return all;
}

// Returns a place as the command `move` reads it.
std::string typed(const InventoryPlace& place) {
    // The list `main` is written as main for the player, as 1,2,3:main for a node and as
    // detached:NAME:main for a detached inventory.
    switch (place.owner) {
        case InventoryPlace::Owner::player: return word(place.list);
        case InventoryPlace::Owner::node:
            return word(fmt::format("{},{},{}:{}", place.pos.x, place.pos.y, place.pos.z, place.list));
        case InventoryPlace::Owner::detached: break;
    }
    return word("detached:" + place.name + ":" + place.list);
}

std::string in_brackets(const std::string& text) { return text.empty() ? "" : " (" + text + ")"; }

// A position in the window, or a size.
struct Extent {
    double x = 0, y = 0;
};
// "3,4" gives 3 and 4. A single number is both the first and the last part, so "5" gives 5 and 5.
// What isn't a number counts as 0.
Extent extent(Part part) {
    const std::vector<Part> numbers = parts_of(part, ',');
    return {parse_number(numbers.front()).value_or(0), parse_number(numbers.back()).value_or(0)};
}

}  // namespace

// ---- Reading the form language

class FormView::Reader {
public:
    Reader(FormView& view, std::optional<Pos> node) : view_(view), node_(node) {}

    // Adds what can be read or used. Pictures and everything that only changes the look are skipped.
    void read(std::string_view kind, std::string_view content) {
        static const std::map<std::string_view, void (Reader::*)()> kinds{
            {"box", &Reader::box},
            {"button", &Reader::button},
            {"checkbox", &Reader::checkbox},
            {"drop_down", &Reader::drop_down},
            {"exit_button", &Reader::exit_button},
            {"field", &Reader::field},
            {"image_button", &Reader::image_button},
            {"item_image_button", &Reader::item_image_button},
            {"keep_open_on_enter", &Reader::keep_open_on_enter},
            {"label", &Reader::label},
            {"list", &Reader::list},
            {"tab_header", &Reader::tab_header},
            {"table", &Reader::table},
            {"tablecolumns", &Reader::tablecolumns},
            {"tableoptions", &Reader::tableoptions},
            {"text_area", &Reader::text_area},
        };
        // Has to be set before the call, because the handlers take no arguments and get their
        // parts from here.
        parts_ = parts_of(content, ';');
        if (const auto known = kinds.find(kind); known != kinds.end()) (this->*known->second)();
    }

private:
    struct Area {
        Extent corner, size;
    };

    // A part beyond the end is empty, so the handlers don't have to check how many there are.
    Part part(std::size_t i) const { return i < parts_.size() ? parts_[i] : Part(); }
    std::string name(std::size_t i) const { return unescaped(part(i)); }
    std::string text(std::size_t i) const { return readable(unescaped(part(i))); }

    void add(Element element) { view_.elements_.push_back(std::move(element)); }
    // Returns the group of the element that is being read, whose first part has to be its position. Elements in the
    // same box belong together. Outside of all boxes, the group is `otherwise`.
    std::string group(std::string otherwise = "") const {
        const Extent at = extent(part(0));
        // The first box that contains the position wins. Its right and lower edges don't belong to
        // it: a box at 1,1 with the size 4,2 contains 4.5,2 but not 5,2.
        for (const auto& [corner, size] : boxes_)
            if (at.x >= corner.x && at.y >= corner.y && at.x < corner.x + size.x && at.y < corner.y + size.y)
                return "box " + number_text(corner.x) + "," + number_text(corner.y);
        return otherwise;
    }

    void box() { boxes_.push_back({extent(part(0)), extent(part(1))}); }
    void label() {
        // Labels outside of boxes are grouped by their height, so those that stand side by side in
        // the window share a line.
        if (!part(1).empty()) add({text(1), group("height " + number_text(extent(part(0)).y))});
    }

    // The caption follows the name and is also the value that is sent. It is kept twice: made
    // readable for showing, and only unescaped for sending. `name_part` is 3 for buttons that have
    // a picture or an item before their name.
    void add_button(std::size_t name_part, std::string shows, bool closes) {
        add({Button{text(name_part + 1), std::move(shows), name(name_part), name(name_part + 1), closes}, group()});
    }
    void button() { add_button(2, "", false); }
    void exit_button() { add_button(2, "", true); }
    void image_button() { add_button(3, "", false); }
    void item_image_button() { add_button(3, text(2), false); }

    // Each tab becomes a button. All of them have the header's name and differ in the value, which
    // is the tab's number from 1: the second of "Home,Trade" sends 2.
    void tab_header() {
        const std::vector<std::string> titles = texts_of(part(2));
        for (std::size_t i = 0; i < titles.size(); ++i)
            add({Button{.caption = readable(titles[i]), .name = name(1), .value = std::to_string(i + 1)}});
    }

    // The columns hold for all later tables, until other ones are given.
    void tablecolumns() { columns_ = parts_; }
    // Tables that don't highlight a selected row are only there to be read.
    void tableoptions() {
        rows_are_read_ = std::find(parts_.begin(), parts_.end(), "highlight=#00000000") != parts_.end();
    }
    void table() {
        if (part(3).empty()) return;
        const std::vector<std::string> cells = texts_of(part(3));
        // At least 1, since the loop below would never advance with a width of 0.
        const std::size_t width = std::max<std::size_t>(1, columns_.size());
        // The cells come row after row. With the columns color, text and text, six cells make two
        // rows, and the first cell of each is dropped as it isn't text. The button of the second
        // row is called 2 and sends "click:2:1". The last row may be short.
        for (std::size_t begin = 0; begin < cells.size(); begin += width) {
            std::vector<std::string> texts;
            for (std::size_t i = 0; i < width && begin + i < cells.size(); ++i)
                if (columns_.empty() || columns_[i].starts_with("text")) texts.push_back(readable(cells[begin + i]));
            const std::string row = joined(texts, "  "), number = std::to_string(begin / width + 1);
            if (rows_are_read_)
                add({row});
            else
                add({Button{number, row, name(2), "click:" + number + ":1"}});
        }
    }

    void field() { add_field(false); }
    void text_area() { add_field(true); }
    void add_field(bool has_lines) {
        // The only field of a form may lack its position and size.
        const bool has_place = parts_.size() > 3;
        // The index of the name. "name;Caption;value" has three parts and starts with it, whereas
        // with a position and a size it comes third.
        const std::size_t first = has_place ? 2 : 0;
        // A field without a name can't be answered, so its caption and value are shown as plain
        // text, line by line.
        if (part(first).empty()) {
            const std::string read = joined({name(first + 1), name(first + 2)}, "\n");
            for (const std::string& line : split(trim(read), '\n')) add({readable(line)});
            return;
        }
        // A field that ends to the left of the window or above it is hidden: a corner at -5,0 with
        // the size 2,1 ends at -3. Without a place everything is 0, so the field is shown.
        const Extent corner = extent(has_place ? part(0) : Part()), size = extent(has_place ? part(1) : Part());
        add({Field{.name = name(first),
                   .caption = text(first + 1),
                   .value = name(first + 2),
                   .is_hidden = corner.x + size.x < 0 || corner.y + size.y < 0,
                   .has_lines = has_lines}});
    }
    void keep_open_on_enter() { view_.kept_open_.insert(name(0)); }

    void drop_down() {
        const std::vector<std::string> choices = texts_of(part(3));
        // The form counts from 1. A choice of 0 or less wraps around to a huge index, fails the
        // comparison below and leaves the value empty.
        const auto chosen = static_cast<std::size_t>(parse_int(part(4)).value_or(1)) - 1;
        add({Field{.name = name(2), .value = chosen < choices.size() ? choices[chosen] : "", .choices = choices}});
    }
    // Treated as a field with two choices, so filled_in() refuses anything but true and false.
    void checkbox() {
        add({Field{.name = name(1), .caption = text(2), .value = name(3), .choices = {"true", "false"}}});
    }

    // An owner that is neither detached nor the player stands for a node: the one given after
    // "node:", or else the one that the form belongs to.
    void list() {
        constexpr std::string_view DETACHED = "detached:", NODE = "node:";
        InventoryPlace place{.list = name(1)};
        if (const std::string owner = name(0); owner.starts_with(DETACHED)) {
            place.owner = InventoryPlace::Owner::detached;
            place.name = owner.substr(DETACHED.size());
        } else if (owner != "player") {
            place.owner = InventoryPlace::Owner::node;
            if (node_) place.pos = *node_;
            if (owner.starts_with(NODE))
                if (const auto named = parse_position("(" + owner.substr(NODE.size()) + ")"))
                    place.pos = node_at(*named);
        }
        // Clamped before the conversion, which is undefined for negative numbers. The upper limit
        // also keeps the sum of first and count in filled() from overflowing. A size of 8,4 gives
        // 32 slots.
        const auto number = [](double n) { return static_cast<std::size_t>(std::clamp(n, 0.0, 1e6)); };
        const Extent size = extent(part(3));
        add({Slots{std::move(place), number(parse_int(part(4)).value_or(0)), number(size.x * size.y)}});
    }

    FormView& view_;
    std::optional<Pos> node_;
    std::vector<Part> parts_;  // of the element that is being read
    std::vector<Area> boxes_;
    std::vector<Part> columns_;
    bool rows_are_read_ = false;
};

// The reader holds views into the form and therefore lives no longer than this constructor.
FormView::FormView(std::string_view form, std::optional<Pos> node) {
    Reader reader(*this, node);
    for (std::size_t begin = 0; (begin = form.find('[')) != std::string_view::npos;) {
        const std::string_view kind = form.substr(0, begin);
        form.remove_prefix(begin + 1);
        const std::size_t end = find_sign(form, ']');
        reader.read(kind, form.substr(0, end));
        // An element that is never closed reaches to the end of the form, where end + 1 would be
        // too much to remove.
        form.remove_prefix(std::min(end + 1, form.size()));
    }
}

// ---- Showing the form

Lines FormView::lines(const FindList& find_list) const {
    Lines lines;
    std::map<std::string, std::size_t> groups;  // the line of each group
    for (const auto& [what, group] : elements_) {
        // Stays empty for hidden fields, though filled_in() still sends their values.
        Lines shown;
        if (const auto* const text = std::get_if<std::string>(&what))
            shown = {*text};
        else if (const auto* const button = std::get_if<Button>(&what))
            shown = {
                "press " + word(typed(*button)) +
                in_brackets(joined({typed(*button) == button->caption ? "" : button->caption, button->shows}, "  "))};
        else if (const auto* const field = std::get_if<Field>(&what))
            shown = field->is_hidden ? Lines() : Lines{line(*field)};
        else if (const auto* const slots = std::get_if<Slots>(&what))
            shown = filled(*slots, find_list(slots->place));
        for (std::string& element : shown) {
            // Elements of the same group are appended to the line where the group began, even when
            // other lines have come in between. The empty group means none, so its elements each
            // get their own line.
            const auto [begun, begins] = groups.emplace(group, lines.size());
            if (group.empty() || begins)
                lines.push_back(std::move(element));
            else
                lines[begun->second] += "  " + element;
        }
    }
    return lines;
}

std::string FormView::line(const Field& field) {
    return word(field.name) + " = " + quote(field.value) +
           in_brackets(joined({field.caption, joined(field.choices, ", ")}, ": "));
}

// Slots are counted from 1 and through the whole list, not from the first one shown: if that is at
// index 8, it appears as 9. Empty slots are left out, and so are those beyond the list's end.
Lines FormView::filled(const Slots& slots, const Inventory::List& list) {
    Lines lines;
    const std::size_t end = std::min(list.size(), slots.first + slots.count);
    for (std::size_t i = slots.first; i < end; ++i)
        if (!list[i].empty())
            lines.push_back(fmt::format("{} {} {}", hearthvale::typed(slots.place), i + 1, list[i].to_text()));
    return lines;
}

// Ignores case. Returns null if no button has the caption or if buttons with different names share
// it, since it would be unclear which is meant. If they have the same name, the first one is
// taken.
const FormView::Button* FormView::with_caption(const std::string& caption) const {
    const Button* found = nullptr;
    for (const Element& element : elements_) {
        const auto* const button = std::get_if<Button>(&element.what);
        if (button == nullptr || caption.empty() || lower(button->caption) != lower(caption)) continue;
        if (found != nullptr && found->name != button->name) return nullptr;
        if (found == nullptr) found = button;
    }
    return found;
}

// Returns what to type for a button: its caption if that is unambiguous, otherwise its name.
// find_button() accepts both.
std::string FormView::typed(const Button& button) const {
    return with_caption(button.caption) != nullptr ? button.caption : button.name;
}

// ---- Answering the form

const FormView::Button* FormView::find_button(const std::string& typed) const {
    if (const Button* const button = with_caption(typed)) return button;
    for (const Element& element : elements_)
        if (const auto* const button = std::get_if<Button>(&element.what); button && button->name == typed)
            return button;
    return nullptr;
}

const FormView::Field& FormView::field(const std::string& name) const {
    for (const Element& element : elements_)
        if (const auto* const field = std::get_if<Field>(&element.what); field && field->name == name) return *field;
    throw CommandError("the window has no field " + word(name));
}

// Begins with the values that the form itself gives, including hidden fields, so that fields
// nobody typed are sent too. An unknown field or a value that isn't among the choices throws, and
// nothing is sent.
Fields FormView::filled_in(const Fields& filled) const {
    Fields fields;
    for (const Element& element : elements_)
        if (const auto* const field = std::get_if<Field>(&element.what)) fields[field->name] = field->value;
    for (const auto& [name, value] : filled) {
        const std::vector<std::string>& choices = field(name).choices;
        if (!choices.empty() && std::find(choices.begin(), choices.end(), value) == choices.end())
            throw CommandError(word(name) + " can be " + joined(choices, ", "));
        fields[name] = value;
    }
    return fields;
}

Fields FormView::click(const std::string& typed, const Fields& filled) const {
    const Button* const button = find_button(typed);
    if (button == nullptr)
        throw CommandError("there is no button " + word(typed) + "; form or form inventory shows what there is");
    // The button comes after the fields, so its value wins if a field has the same name. A button
    // without a name sends only the fields.
    Fields fields = filled_in(filled);
    if (!button->name.empty()) fields[button->name] = button->value;
    if (button->closes) fields["quit"] = "true";
    return fields;
}

// Pressing Enter in a field also closes the window, unless the form has asked to keep it open for
// that field.
Fields FormView::enter(const std::string& name, const Fields& filled) const {
    Fields fields = filled_in(filled);
    const Field& entered = field(name);
    if (entered.has_lines) throw CommandError("Enter begins a new line in " + word(name) + "; a button sends it");
    if (!entered.choices.empty()) return fields;  // choices are sent as soon as they are made
    fields["enter"] = name;
    if (!kept_open_.contains(name)) fields["quit"] = "true";
    return fields;
}

Lines form_lines(Engine& engine, Player& reader, const std::string& form, std::optional<Pos> node) {
    // The return type is written out so that the list is passed on by reference; otherwise the
    // lambda would return a copy.
    return FormView(form, node).lines([&](const InventoryPlace& place) -> const Inventory::List& {
        return list_at(engine, reader, place);
    });
}

}  // namespace hearthvale
