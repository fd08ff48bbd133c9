// Texts that players write: books, the shelf for them, and signs.
#include "mods/game_test.h"

#include "engine/play/rules.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

// Members are built in the order of their declaration, so `player_api` exists before `default_`
// takes it, and both before `start` runs.
struct BooksTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};

    BooksTest() { start(); }

    void open(Player& reader) { engine.player_actions.use(reader, {}); }
    // Plays one whole round of writing: alice takes the stack in hand, opens it and sends the
    // form. What she holds afterwards is returned, so a refused save shows as the stack that went
    // in.
    ItemStack write(const ItemStack& book, const std::string& title, const std::string& text) {
        alice->set_wielded(book);
        open(*alice);
        engine.forms.submit(*alice, {{"save", "Save"}, {"quit", "true"}, {"title", title}, {"text", text}});
        return alice->wielded();
    }
};

TEST_F(BooksTest, TextIsCutIntoPages) {
    const auto lines = [](int n) {
        std::string text = "1";
        for (int i = 2; i <= n; ++i) text += "\r\n" + std::to_string(i);
        return text;
    };
    // A page takes 14 lines: 14 give one page, 15 give two, and 29 = 14 + 14 + 1 give three. A
    // lone "\r" at the end counts as a break too and starts a fifteenth, empty line. The longest
    // text comes last because bob reads it below.
    for (const auto& [text, pages] :
         {std::pair{lines(14), "1"}, {lines(15), "2"}, {lines(14) + "\r", "2"}, {lines(29), "3"}}) {
        const ItemStack book = write("default:book", "Tale", text);
        EXPECT_EQ(book.name, "default:book_written");
        EXPECT_EQ(book.text("page_max"), pages);
        EXPECT_EQ(book.text("text").find('\r'), std::string::npos);
    }

    Player& bob = *join("bob");
    bob.set_wielded(alice->wielded());
    open(bob);
    const auto shows = [&](const std::string& part) {
        return engine.forms.open("bob")->text.find(part) != std::string::npos;
    };
    EXPECT_TRUE(shows(";1\n2\n") && shows("\n14\n;") && shows("Page 1 of 3") && shows("by alice"));
    engine.forms.submit(bob, {{"book_prev", "<"}});
    EXPECT_TRUE(shows(";29\n;") && shows("Page 3 of 3"));
    for (const auto& [button, page] : {std::pair{"book_prev", "2"}, {"book_next", "3"}, {"book_next", "1"}}) {
        engine.forms.submit(bob, {{button, ""}});
        EXPECT_TRUE(shows("Page " + std::string(page) + " of 3")) << page;
    }
}

TEST_F(BooksTest, TitlesAndTextsEndAtACharacter) {
    const std::string e = "\xc3\xa9";  // two bytes
    const auto times = [](int n, const std::string& part) {
        std::string text;
        while (n-- > 0) text += part;
        return text;
    };
    // The kept title has room for 80 bytes and the shown one for 38, dots included. In the third
    // case 1 + 2 * 39 = 79 bytes are kept, as one more character would end at byte 81; for
    // display, 1 + 2 * 17 = 35 bytes and three dots fit.
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {times(38, "a"), times(38, "a"), times(38, "a")},
        {times(39, "a"), times(39, "a"), times(35, "a") + "..."},
        {"a" + times(50, e), "a" + times(39, e), "a" + times(17, e) + "..."},
        {times(50, e), times(40, e), times(17, e) + "..."},
    };
    for (const auto& [title, kept, shown] : cases) {
        const ItemStack book = write("default:book", title, "a" + times(6000, e));
        EXPECT_EQ(book.text("title"), kept);
        EXPECT_EQ(book.text("description"), "\"" + shown + "\" by alice");
        // The text sent has 1 + 2 * 6000 bytes. After byte 9999 the next character would end at
        // 10001, so the cut comes before it.
        EXPECT_EQ(book.text("text").size(), 9999U);
    }
}

TEST_F(BooksTest, OnlyABookInTheHandOfItsWriterChanges) {
    EXPECT_EQ(write("default:book 3", "Tale", "Once"), ItemStack("default:book 2"));
    ItemStack book = alice->items().get("main", 2);
    EXPECT_EQ(book.text("text"), "Once");

    alice->set_wielded("default:book");
    open(*alice);
    alice->set_wielded("default:book 5");  // alice got more books while she wrote
    engine.forms.submit(*alice, {{"save", "Save"}, {"title", "Tale"}, {"text", "Once"}});
    // The save takes one book from the stack now in hand, 5 - 1 = 4, and doesn't bring back the
    // single book with which the form was opened.
    EXPECT_EQ(alice->wielded(), ItemStack("default:book 4"));

    EXPECT_EQ(write("default:book", "", "Once").name, "default:book");
    EXPECT_EQ(write("default:diamond", "Tale", "Once"), ItemStack("default:diamond"));
    open(*alice);
    book.set_text("owner", "bob");
    EXPECT_EQ(write(book, "Tale", "Twice"), book);
}

TEST_F(BooksTest, OldBooksAreConvertedOnce) {
    ItemStack old("default:book_written");
    old.set_text("", "return {owner = \"alice\", title = \"Tale\", text = \"Once\", page = 1, page_max = 1}");
    alice->set_wielded(old);
    open(*alice);
    EXPECT_EQ(alice->wielded().text("title"), "Tale");
    EXPECT_EQ(alice->wielded().text("page"), "1");
    // With the old field gone, the next opening finds nothing left to convert.
    EXPECT_FALSE(alice->wielded().meta.contains(""));
}

TEST_F(BooksTest, ShelfTakesBooksAndCountsThem) {
    constexpr Pos SHELF{3, 9, 3};
    set(SHELF, "default:bookshelf");
    // Offers the stack in alice's first slot to the shelf and returns how many items it took, 0
    // for a refusal.
    const auto put = [&](const ItemStack& stack, int slot) {
        alice->set_wielded(stack);
        return engine.player_actions.move(*alice, {}, 1, {InventoryPlace::Owner::node, SHELF, "", "books"}, slot, 99);
    };
    EXPECT_EQ(engine.map.meta(SHELF).text("infotext"), "Empty Bookshelf");
    EXPECT_EQ(put("default:stone", 1), 0);
    EXPECT_EQ(put("default:book 5", 1), 5);
    EXPECT_EQ(put(write("default:book", "Tale", "Once"), 16), 1);
    EXPECT_EQ(engine.map.meta(SHELF).text("infotext"), "Bookshelf (1 written, 5 empty books)");
    EXPECT_EQ(engine.map.meta(SHELF).inventory().get("books", 2).name,
              "default:book_written");  // moved to a slot that the form shows
    EXPECT_FALSE(engine.building.dig(SHELF, *alice));
}

TEST_F(BooksTest, SignHoldsAShortText) {
    constexpr Pos SIGN{3, 9, 3};
    place("default:sign_wall_wood", face(SIGN.below()));
    const auto submit = [&](const std::string& text) {
        engine.player_actions.place(*alice, face(SIGN));
        engine.forms.submit(*alice, {{"text", text}, {"quit", "true"}});
        return engine.map.meta(SIGN).text("infotext");
    };
    const std::string longest(512, 'a');
    EXPECT_EQ(submit(longest), "\"" + longest + "\"");
    EXPECT_EQ(submit(longest + "a"), "\"" + longest + "\"");
    EXPECT_EQ(submit("Inn"), "\"Inn\"");
    engine.player_actions.place(*alice, face(SIGN));
    EXPECT_NE(engine.forms.open("alice")->text.find("Inn"), std::string::npos);
    EXPECT_EQ(submit(""), "");
    // From here on the land counts as protected everywhere, so the sign has to keep the empty text
    // of the step before.
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    EXPECT_EQ(submit("Mine"), "");
}

}  // namespace
}  // namespace hearthvale
