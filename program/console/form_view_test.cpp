/*
 * Gives form texts to `FormView` and compares what comes back with what a player should read or a
 * server should receive. The first test runs a table of forms through `lines`, with `things`
 * standing in for the inventories. The second builds one form with many kinds of elements, then
 * checks the fields that `click` and `enter` send, and the inputs that they refuse.
 */
#include "program/console/form_view.h"

#include <gtest/gtest.h>

#include "program/console/words.h"

namespace hearthvale {
namespace {

// Returns a reference, as `FindList` demands, so the lists are static and outlive the call. The
// owner is checked first: a player's list holds the torches whatever its name is. Of the others,
// "dst" is empty and the rest begin with an empty slot.
const Inventory::List& things(const InventoryPlace& place) {
    static const Inventory::List none, hand{"default:torch 3"}, many{"", "a:a", "a:b 2", "a:c", "a:d"};
    return place.owner == InventoryPlace::Owner::player ? hand : place.list == "dst" ? none : many;
}

}  // namespace

// The forms are taken from the game.
TEST(FormView, ShowsAnElementALine) {
    // Slots are counted from 1 in the expected lines, but a list's start index from 0. So the
    // catalogue, which starts at 2 and is 2 slots wide, shows slots 3 and 4 of `many`. In the
    // furnace, "src" has one slot, which is empty and gives no line, while "fuel" has two and
    // shows only the second. Its "main" has eight slots for a list of one item, so a list may be
    // shorter than its slots.
    const struct {
        const char* form;
        Lines lines;
    } cases[] = {
        // A villager asks a question.
        {R"(size[7,3]label[0.5,0.1;Do you want to give Apple to Otto?])"
         R"(exit_button[0.5,1.15;6,0.5;yes_option;Yes\, give Apple]exit_button[0.5,1.95;6,0.5;no_option;Nevermind])",
         {"Do you want to give Apple to Otto?", R"(press "Yes, give Apple")", "press Nevermind"}},
        // A villager trades.
        {"size[8.9,8.2]label[0.2,0.05;Click on the price button to sell item]box[0.2,0.5;2,2.3;#212121]"
         "item_image_button[0.65,0.65;1.3,1.3;default:apple;item1;]label[1.55,1.5;2]"
         "item_image_button[1.35,1.9;1,1;default:iron_lump 3;price1;]label[0.35,2.2;Price]"
         "box[2.3,0.5;2,2.3;#212121]item_image_button[2.75,0.65;1.3,1.3;default:tree;item2;]"
         "item_image_button[3.45,1.9;1,1;default:iron_lump;price2;]label[2.45,2.2;Price]"
         "exit_button[2.5,7.9;3.9,0.5;exit;Nevermind]",
         {"Click on the price button to sell item",
          "press item1 (default:apple)  2  press price1 (default:iron_lump 3)  Price",
          "press item2 (default:tree)  press price2 (default:iron_lump)  Price", "press Nevermind"}},
        // A furnace, with the items in it and those that the player carries.
        {"size[8,6]list[node;src;2,0;1,1;]list[node;fuel;2,2;1,2;]image[2,1;1,1;a.png^[transformR270]"
         "list[node;dst;5,0.5;2,2;]list[player;main;0,1.9;8,1;]quick_move[node;dst]exit_button[2.5,5.5;3,1;;CLOSE]",
         {"1,9,3:fuel 2 a:a", "main 1 default:torch 3", "press CLOSE"}},
        // The catalogue shows a part of a long list.
        {"version[9]size[20.5,7]style[creative:all;font=bold]button[0.375,7;2,1;creative:all;All]"
         "list[detached:creative_ann;main;0.375,0.375;2,1;2]field[0.375,4.25;6,1;creative_filter;;stone pick]"
         "image_button[6.625,4.25;1,1;search.png;creative_search;]"
         "label[16.75,4.75;\x1b(#FFFF00)1\x1b(#FFFFFF) / 1]",
         {"press All", "detached:creative_ann:main 3 a:b 2", "detached:creative_ann:main 4 a:c",
          R"(creative_filter = "stone pick")", "press creative_search", "1 / 1"}},
        // The tabs of the inventory.
        {"size[8,6]tab_header[0,0;tabs;Crafting,My \\, map;1;true;false]", {"press Crafting", R"(press "My , map")"}},
        // A sign, and a book that is read.
        {R"(field[text;;To the \"inn\"])", {R"(text = "To the \"inn\"")"}},
        {"size[8,8]label[0.5,0.5;by alice]tablecolumns[color;text]"
         "tableoptions[background=#00000000;highlight=#00000000;border=false]"
         "table[0.4,0;7,0.5;title;#FFFF00,Hearth]text_area[0.5,1.5;7.5,7;;Warm\n\nand bright\n;]"
         "button[2.4,7.6;0.8,0.8;book_prev;<]label[3.2,7.7;Page 1 of 1]",
         {"by alice", "Hearth", "Warm", "", "and bright", "press <", "Page 1 of 1"}},
        // A plot marker, with several texts at one height, and a hidden field.
        {"size[13,10]label[0.3,0.4;Located at:]label[3.3,0.4;(79\\,2\\,226)\\, which is 23 m away]"
         "label[0.3,0.8;Owned by:]field[-10,-10;0.1,0.1;pos2str;Pos;(79\\,2\\,226)]label[3.3,0.8;- for sale -]"
         "button[9.9,0.4;2,0.5;back;Back]",
         {"Located at:  (79,2,226), which is 23 m away", "Owned by:  - for sale -", "press Back"}},
        // Buttons for plans share a name, so captions identify them. Buttons with the same caption go by their names.
        {"button[4.5,2.5;4,0.5;selection;main]button[4.5,3.3;4,0.5;selection;save a building]"
         "button[0,0;1,1;no;Back]button[0,1;1,1;yes;back]",
         {"press main", R"(press "save a building")", "press no (Back)", "press yes (back)"}},
        // Choices, and rows of a table whose first column is a colour.
        {"drop_down[0.3,0.8;3.2,0.8;ordermode;wander,stand,follow;2]checkbox[0.5,1.8;around;Is around;false]"
         "tablecolumns[color;text,width=1;text]table[0,1;12,8;plots;#FFF,Nr,Type,#FFF,1,house \\[2\\],#FFF,2,;1]",
         {R"(ordermode = "stand" (wander, stand, follow))", R"(around = "false" (Is around: true, false))",
          "press 1 (Nr  Type)", "press 2 (1  house [2])", "press 3 (2)"}},
        {"", {}},
        {"label[0,0;broken", {"broken"}},
        {"list[", {}},
    };
    // Each form gets a node position, though only the furnace refers to it: that is where
    // "1,9,3:fuel" comes from. The form's text is printed when a case fails, since the cases have
    // no names.
    for (const auto& [form, lines] : cases) EXPECT_EQ(FormView(form, Pos{1, 9, 3}).lines(things), lines) << form;
}

TEST(FormView, SendsWhatAScreenWould) {
    // One button has no name, one field lies outside the visible area, and only `filter` is kept
    // open on Enter. The expectations below depend on these differences.
    const FormView book(
        "field[0.5,1;7.5,0;title;Title:;Old]text_area[0.5,1.5;7.5,7;text;Contents:;]field[-9,-9;1,1;id;;7]"
        "exit_button[2.5,7.5;3,1;save;Save]exit_button[2.5,7.5;3,1;;Close]button[0,0;1,1;more;Save more]"
        "drop_down[0,0;1,1;kind;red,blue;1]tab_header[0,0;tabs;One,Two;1]table[0,0;1,1;rows;a,b,c;1]"
        "field[0,0;1,1;filter;;]keep_open_on_enter[filter]");
    // These fields go along with whatever is pressed, even the hidden `id`. The choice `kind`
    // starts as "red", because its index 1 means the first value. Buttons, tabs and rows are
    // missing here, as they send something only when clicked.
    const Fields left{{"title", "Old"}, {"text", ""}, {"id", "7"}, {"kind", "red"}, {"filter", ""}};
    const auto with = [&](Fields fields) {
        // Inserting doesn't replace a key that is already there, so a "title" of "New" in `fields`
        // wins over the "Old" in `left`.
        fields.insert(left.begin(), left.end());
        return fields;
    };
    EXPECT_EQ(book.click("save", {{"title", "New"}}), with({{"title", "New"}, {"save", "Save"}, {"quit", "true"}}));
    // Captions match in any case. An ordinary button sends no "quit", unlike the exit button
    // before it.
    EXPECT_EQ(book.click("SAVE MORE", {{"kind", "blue"}}), with({{"kind", "blue"}, {"more", "Save more"}}));
    // Without a name there is no field to send, so closing the form is all that the server learns.
    EXPECT_EQ(book.click("Close", {}), with({{"quit", "true"}}));
    // A tab sends its number, counted from 1, and not its caption.
    EXPECT_EQ(book.click("two", {}), with({{"tabs", "2"}}));
    // Rows of a table are pressed by their number, here the third one, "c".
    EXPECT_EQ(book.click("3", {}), with({{"rows", "click:3:1"}}));
    EXPECT_EQ(book.enter("title", {{"title", "New"}}), with({{"title", "New"}, {"enter", "title"}, {"quit", "true"}}));
    // The form stays open, so "quit" is missing, in contrast to "title" above.
    EXPECT_EQ(book.enter("filter", {{"filter", "x"}}), with({{"filter", "x"}, {"enter", "filter"}}));
    EXPECT_EQ(book.enter("kind", {{"kind", "blue"}}), with({{"kind", "blue"}})) << "a choice is sent when it is made";

    EXPECT_THROW(book.click("Buy", {}), CommandError);
    // A field that the form lacks is refused even though the button exists.
    EXPECT_THROW(book.click("save", {{"name", "x"}}), CommandError);
    EXPECT_THROW(book.enter("kind", {{"kind", "green"}}), CommandError);
    // The text area exists, but Enter begins a new line there and can't send the form.
    EXPECT_THROW(book.enter("text", {{"text", "x"}}), CommandError);
}

}  // namespace hearthvale
