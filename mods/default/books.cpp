// Books that their owner writes and that others read page by page.
#include <fmt/format.h>

#include "engine/objects/objects.h"
#include "engine/objects/player.h"
#include "engine/play/forms.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr const char* FORM = "default:book";
constexpr const char* BLANK = "default:book";
constexpr const char* WRITTEN = "default:book_written";
constexpr int LINES = 14;  // on a page
// In bytes, as in the books of older worlds.
constexpr std::size_t LONGEST_TITLE = 80;
constexpr std::size_t LONGEST_SHORT_TITLE = 38;
constexpr std::size_t LONGEST_TEXT = 10'000;

// A text that is missing, isn't a number or is below 1 counts as 1, so `page - 1` can't become
// negative in `reading_form`.
int number(const ItemStack& book, const std::string& key) { return std::max(1, parse_int(book.text(key)).value_or(1)); }

// Converts a book of an older world, which has everything in one text.
void convert(ItemStack& book) {
    const auto legacy = Value::parse(book.text(""));
    if (!legacy || !legacy->is_table()) return;
    book.meta.clear();
    // Keeps the entries that have a text as key. Numbers are stored as text, and values of other
    // kinds are dropped.
    for (const auto& [key, value] : legacy->entries()) {
        const auto* name = std::get_if<std::string>(&key);
        if (!name || name->empty()) continue;
        if (const std::string* text = value.text())
            book.set_text(*name, *text);
        else if (const auto n = value.number())
            book.set_text(*name, number_text(*n));
    }
}

// Title and text come from players. Unescaped, a ";" or "]" in them would end the element and
// garble the form.
std::string writing_form(const ItemStack& book) {
    return fmt::format(
        "size[8,8]field[0.5,1;7.5,0;title;{};{}]text_area[0.5,1.5;7.5,7;text;{};{}]exit_button[2.5,7.5;3,1;save;{}]",
        translate("Title:"), escape_form(book.text("title")), translate("Contents:"), escape_form(book.text("text")),
        translate("Save"));
}

// Page 2 shows the lines with the indexes 14 to 27. When the book has no page number, or the page
// yields nothing, the whole text is shown instead.
std::string reading_form(const ItemStack& book) {
    const int page = number(book, "page");
    std::string shown;
    if (!book.text("page").empty()) {
        const std::vector<std::string> lines = split(book.text("text"), '\n');
        const std::size_t first = static_cast<std::size_t>(page - 1) * LINES;
        for (std::size_t i = first; i < std::min(first + LINES, lines.size()); ++i) shown += lines[i] + "\n";
    }
    if (shown.empty()) shown = book.text("text");
    return fmt::format(
        "size[8,8]label[0.5,0.5;{}]tablecolumns[color;text]tableoptions[background=#00000000;highlight=#00000000;"
        "border=false]"
        "table[0.4,0;7,0.5;title;#FFFF00,{}]text_area[0.5,1.5;7.5,7;;{};]"
        "button[2.4,7.6;0.8,0.8;book_prev;<]label[3.2,7.7;{}]button[4.9,7.6;0.8,0.8;book_next;>]",
        translate("by @1", {escape_form(book.text("owner"))}), escape_form(book.text("title")), escape_form(shown),
        translate("Page @1 of @2", {std::to_string(page), std::to_string(number(book, "page_max"))}));
}

// Declared ahead because the functions call each other in a circle: `show_book` hands its replies
// to `submitted`, which may call `turn_page`, which shows the book again.
void submitted(Engine& engine, Player& player, const Fields& fields);

void show_book(Engine& engine, const ItemStack& book, const std::string& player) {
    const std::string& owner = book.text("owner");
    // A book without an owner, or the player's own, opens for writing; others open for reading.
    // The handler keeps a copy of the book to compare with the item in hand when the reply
    // arrives.
    engine.forms.show(player, FORM, owner.empty() || owner == player ? writing_form(book) : reading_form(book),
                      [&engine, book](Player& reader, const Fields& fields) {
                          // Meanwhile, the player may have taken another item in hand, or more of the same books.
                          if (reader.wielded().alike(book)) submitted(engine, reader, fields);
                      });
}

void write(ItemStack& book, const std::string& owner, const std::string& new_title, const std::string& new_text) {
    const std::string title(cut_utf8(readable_line(new_title), LONGEST_TITLE));
    const bool is_short = title.size() <= LONGEST_SHORT_TITLE;
    // The short title serves the description alone. Of a title of 50 bytes it keeps at most 35 and
    // adds three dots, which makes 38, while "title" stores the 50.
    const std::string short_title = is_short ? title : std::string(cut_utf8(title, LONGEST_SHORT_TITLE - 3)) + "...";
    // "\r\n" has to be replaced first, or it would turn into two line breaks.
    const std::string text =
        replace_all(replace_all(std::string(cut_utf8(new_text, LONGEST_TEXT)), "\r\n", "\n"), "\r", "\n");
    const auto lines = std::count(text.begin(), text.end(), '\n') + 1;

    book.set_text("title", title);
    book.set_text("owner", owner);
    book.set_text("description", translate("\"@1\" by @2", {short_title, owner}));
    book.set_text("text", text);
    book.set_text("page", "1");
    // Rounds up: 14 lines give 27 / 14 = 1 page, 15 lines give 28 / 14 = 2. An empty text still
    // counts as one line and so has one page.
    book.set_text("page_max", std::to_string((lines + LINES - 1) / LINES));
}

void save(Engine& engine, Player& player, const std::string& title, const std::string& text) {
    ItemStack stack = player.wielded();
    const std::string& owner = stack.text("owner");
    // `owner` refers to a text inside `stack`, so this check has to come before `take` changes the
    // stack.
    if (stack.name == WRITTEN && !owner.empty() && owner != player.name()) return;

    // Writes a single book. Of three blank ones, two stay in hand and the written one is given to
    // the player separately; a lone book is replaced in hand.
    ItemStack book = stack.take();
    if (book.name == BLANK) book = ItemStack(WRITTEN);
    write(book, player.name(), title, text);
    if (stack.empty()) return player.set_wielded(book);
    player.set_wielded(stack);
    engine.objects.give(player, book);
}

void turn_page(Engine& engine, Player& player, int by) {
    ItemStack book = player.wielded();
    if (book.text("page").empty()) return;
    // Turning wraps around: from page 3 of 3, one forward gives 4 and thus 1, and from page 1, one
    // back gives 0 and thus the last. A stored page beyond the last is first brought back to it.
    const int last = number(book, "page_max"), page = std::min(number(book, "page"), last) + by;
    book.set_text("page", std::to_string(page > last ? 1 : page < 1 ? last : page));
    // The item in hand must change before the form is shown, as the next reply counts only if both
    // still match.
    player.set_wielded(book);
    show_book(engine, book, player.name());
}

void submitted(Engine& engine, Player& player, const Fields& fields) {
    const std::string &title = field_text(fields, "title"), &text = field_text(fields, "text");
    // Saving without a title or a text does nothing, and the book stays as it was.
    if (fields.contains("save") && !title.empty() && !text.empty())
        save(engine, player, title, text);
    else if (fields.contains("book_next"))
        turn_page(engine, player, 1);
    else if (fields.contains("book_prev"))
        turn_page(engine, player, -1);
}

}  // namespace

void register_books(Default& default_) {
    Engine& engine = default_.engine;
    ItemDef def;
    def.description = translate("Book");
    def.inventory_image = "default_book.png";
    def.groups = parse_groups("book 1, flammable 3");
    def.on_use = [&engine](ItemStack stack, Actor user, const Pointed&) {
        convert(stack);
        show_book(engine, stack, user.name());
        // Returns the converted book, so that the item in hand matches the one in the form when
        // the reply is compared.
        return stack;
    };
    engine.content.register_craftitem(BLANK, def);

    // The definition is reused, so the written book keeps the groups and `on_use` of the blank
    // one.
    def.description = translate("Book with Text");
    def.inventory_image = "default_book_written.png";
    def.groups["not_in_creative_inventory"] = 1;
    def.stack_max = 1;
    engine.content.register_craftitem(WRITTEN, def);
    default_.register_craft_metadata_copy(WRITTEN);
}

}  // namespace hearthvale
