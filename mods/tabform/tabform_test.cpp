/*
 * Checks the tabs and page turns of the inventory form with three small pages whose form is just
 * their title. Two are offered as tabs, and "secret" isn't. Their callbacks write to `seen`, "+"
 * for entering, "-" for leaving and "?" for fields, so a test can compare the calls and their
 * order. `start_at` sets the homepage before it starts the game, because the first form is built
 * when alice joins.
 */
#include "mods/tabform/tabform.h"

#include "engine/base/errors.h"
#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

TabForm::Page page(std::string title) {
    TabForm::Page page;
    page.title = std::move(title);
    // The lambda owns a copy of the title, as the local `page` may be gone when it is called.
    page.get = [title = page.title](Player&, TabForm::Context&) { return title; };
    return page;
}

struct TabFormTest : GameTest {
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    TabForm tabform{engine, default_};
    std::string seen;  // the calls that the pages got

    TabFormTest() {
        // The callbacks copy this pointer, which stays valid because it points to a literal.
        for (const char* name : {"a", "b", "secret"}) {
            TabForm::Page added = page(name);
            added.is_in_nav = [=](const Player&, const TabForm::Context&) { return std::string(name) != "secret"; };
            added.on_enter = [=, this](Player&, const TabForm::Context&) { seen += std::string("+") + name; };
            added.on_leave = [=, this](Player&, const TabForm::Context&) { seen += std::string("-") + name; };
            added.on_player_receive_fields = [=, this](Player&, const TabForm::Context&, const Fields&) {
                seen += std::string("?") + name;
                return false;
            };
            tabform.register_page(std::string("test:") + name, added);
        }
    }
    void start_at(const std::string& home) {
        // The inner function copies `home`, since it is still called after `start_at` has
        // returned.
        tabform.get_homepage_name.replace([&](auto) { return [=](const Player&) { return home; }; });
        start();
    }
};

TEST_F(TabFormTest, TabsTurnToThePagesThatAreOffered) {
    start_at("test:a");
    EXPECT_EQ(alice->inventory_form, "a");
    struct Case {
        const char* tab;
        const char* seen;
        const char* form;
    };
    // Two tabs are offered, so "3" is out of range, and "two" counts as 0. Just "2" turns the
    // page: "a" is left, then "b" is entered.
    for (const auto& [tab, told, form] :
         std::vector<Case>{{"0", "", "a"}, {"-1", "", "a"}, {"3", "", "a"}, {"two", "", "a"}, {"2", "-a+b", "b"}}) {
        SCOPED_TRACE(tab);
        seen.clear();
        engine.forms.submit(*alice, {{"tabform_nav_tabs", tab}});
        EXPECT_EQ(seen, told);
        EXPECT_EQ(alice->inventory_form, form);
    }
    seen.clear();
    // Without a tab among them, the fields go to the current page.
    engine.forms.submit(*alice, {{"anything", "else"}});
    EXPECT_EQ(seen, "?b");

    tabform.set_page(*alice, "test:secret");
    EXPECT_EQ(alice->inventory_form, "secret") << "shown, though it isn't offered";
    EXPECT_EQ(tabform.get_or_create_context(*alice).nav_idx, 1);

    engine.players.leave(*alice);
    EXPECT_EQ(join("alice")->inventory_form, "a") << "she begins at home again";
}

TEST_F(TabFormTest, MissingPagesLeadHome) {
    start_at("test:b");
    // Neither "test:gone" nor "404" is registered. `set_page` leaves "b" and finds nothing to
    // enter; the switch home happens later, while the form is built.
    tabform.set_page(*alice, "test:gone");
    EXPECT_EQ(seen, "-b") << "nobody enters by that road";
    EXPECT_EQ(alice->inventory_form, "b");
    EXPECT_EQ(engine.log.lines().back().text, "[tabform] Couldn't find \"test:gone\" so switching to homepage");
    EXPECT_EQ(engine.log.lines().back().level, "info") << "whoever becomes creative leaves a page that no package has";
}

TEST_F(TabFormTest, WithoutAHomeThereIsNoForm) {
    // The homepage stays "tabform:crafting", which isn't registered here, so the current page and
    // the homepage are the same missing one.
    start();
    EXPECT_EQ(alice->inventory_form, "");
    EXPECT_EQ(engine.log.lines().back().level, "info") << "nothing is wrong with it";
    EXPECT_EQ(engine.log.lines().back().text,
              "[tabform] Couldn't find \"tabform:crafting\", which is also the old page");
}

TEST_F(TabFormTest, FormsHaveTabsForTwoPagesOrMore) {
    start();
    TabForm::Context context{.nav_titles = {"A", "B"}, .nav_idx = 2};
    EXPECT_EQ(tabform.make_formspec(*alice, context, "content", false, ""),
              "size[8,6]tab_header[0,0;tabform_nav_tabs;A,B;2;true;false]content");
    // One title is left, so the tab header goes away.
    context.nav_titles.pop_back();
    EXPECT_EQ(tabform.make_formspec(*alice, context, "content", true, "size[9,9]"),
              "size[9,9]" + tabform.player_inventory() + "content");
}

TEST_F(TabFormTest, WrongPagesStopTheStart) {
    // The text "none" stands for no exception, so a wrong page that is let through shows up as a
    // wrong message.
    const auto message = [](const auto& f) -> std::string {
        try {
            f();
        } catch (const LoadError& e) {
            return e.what();
        }
        return "none";
    };
    EXPECT_EQ(message([&] { tabform.register_page("", page("")); }), "Invalid tabform page. Requires a name");
    EXPECT_EQ(message([&] { tabform.register_page("test:c", {}); }),
              "Invalid tabform page. Def requires a get function.");
    EXPECT_EQ(message([&] { tabform.register_page("test:a", page("")); }),
              "Attempt to register already registered tabform page \"test:a\"");
    // The change is callable though it does nothing, so the unknown name is the error that is met.
    EXPECT_EQ(message([&] { tabform.override_page("test:c", [](TabForm::Page&) {}); }),
              "Attempt to override tabform page \"test:c\" which does not exist.");
}

}  // namespace
}  // namespace hearthvale
