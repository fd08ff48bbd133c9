/*
 * Plays the catalogue through a whole game: a player sends the fields of the form's buttons, and
 * the checks look at the text of her inventory form and at the detached inventory behind it. Items
 * made for the purpose give the searches for "zz" a known result. Further tests check who may take
 * or put items, and what building costs. The player begins without the privilege, so a test has to
 * make her creative first, unless the whole world is.
 */
#include "mods/creative/creative.h"

#include "mods/default/default.h"
#include "mods/game_test.h"

namespace hearthvale {
namespace {

struct CreativeTest : GameTest {
    explicit CreativeTest(bool world = false) : GameTest({{"creative_mode", world ? "true" : "false"}}) {
        const auto item = [](const char* description, Groups groups = {}) {
            ItemDef def;
            def.description = description;
            def.groups = std::move(groups);
            return def;
        };
        Registry& content = engine.content;  // no other item has "zz" in its name or description
        content.register_node("test:plain", item("Zz"));
        // Of the description only the first line is searched, so this one counts as "zz block".
        content.register_node("test:b", item("Zz Block\nzzz and more"));
        content.register_node("test:a", item("Old ZZ Rug"));
        content.register_craftitem("test:zz", item("Something Long"));
        content.register_craftitem("test:QqXx", item("Something Else"));
        content.register_tool("test:tool", item("Zz Tool"));
        // Registered as a craftitem, but its group puts it under the tools.
        content.register_craftitem("test:bucket", item("Zz Bucket", {{"tool", 1}}));
        // This node and the next have "zz" in their names, but have to stay out of the catalogue:
        // one because of its group, the other for want of a description.
        content.register_node("test:hidden_zz", item("Zz Hidden", {{"not_in_creative_inventory", 1}}));
        content.register_node("test:nameless_zz", item(""));
        // The members are built before this body runs, so Creative is ready to sort the items when
        // the packages are loaded.
        start();
    }
    void make_creative() {
        engine.privileges.grant("alice", "creative");
        engine.step(0);
    }
    void search(const std::string& text) {
        engine.forms.submit(*alice, {{"creative_search", ""}, {"creative_filter", text}});
    }
    void press(const std::string& button) { engine.forms.submit(*alice, {{button, ""}}); }
    std::string found() {
        std::string names;
        for (const ItemStack& stack : engine.forms.detached("creative_alice").inventory.list("main"))
            names += (names.empty() ? "" : " ") + stack.to_text();
        return names;
    }
    bool shows(const std::string& text) const { return alice->inventory_form.find(text) != std::string::npos; }
    // "main" is the player's own inventory, and other names are detached ones. Returns how many of
    // at most 99 items were moved to slot 1.
    int move(Player& player, const std::string& from, int slot, const std::string& to) {
        const auto place = [](const std::string& name) {
            return name == "main" ? InventoryPlace{}
                                  : InventoryPlace{.owner = InventoryPlace::Owner::detached, .name = name};
        };
        return engine.player_actions.move(player, place(from), slot, place(to), 1, 99);
    }

    // The order matters, as each later member refers to one declared before it.
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    TabForm tabform{engine, default_};
    Creative creative{engine, tabform};
};

TEST_F(CreativeTest, ThePrivilegeOpensAndClosesTheCatalogue) {
    EXPECT_EQ(alice->inventory_form, "");
    // Sends what the page's button would send, though that page wasn't offered to her.
    engine.forms.submit(*alice, {{"creative:all", "All"}});
    EXPECT_EQ(alice->inventory_form, "") << "he who isn't creative doesn't get in by asking";
    make_creative();
    EXPECT_TRUE(shows("list[detached:creative_alice;main;0.375,0.375;16,3;0]"));
    EXPECT_TRUE(
        shows("style[creative:all;font=bold;background_color=#676767]button[0.375,7;2,1;creative:all;All]"
              "button[2.375,7;2,1;creative:nodes;Blocks]"));

    engine.privileges.revoke("alice", "creative");
    engine.step(0);
    EXPECT_EQ(alice->inventory_form, "");
    // A move can be sent without the form, so the inventory itself has to refuse it.
    EXPECT_EQ(move(*alice, "creative_alice", 1, "main"), 0);
}

TEST_F(CreativeTest, PageButtonsStandBelowTheWindow) {
    const TabForm::Context two{.nav = {"a", "b"}, .nav_titles = {"A", "B"}};
    // An empty size stands for size[8,8], so y is 8 - 1 = 7. The width of 9.5 isn't whole, so
    // there the version decides: 8.4 without one, 7 for version 4.
    for (const auto& [size, y] : std::map<std::string, std::string>{
             {"", "7"}, {"size[9,12]", "11"}, {"size[9.5,12]", "8.4"}, {"version[4]size[9.5,12]", "7"}}) {
        SCOPED_TRACE(size);
        const std::string form = tabform.make_formspec(*alice, two, "content", false, size);
        EXPECT_NE(form.find("button[2.375," + y + ";2,1;b;B]content"), std::string::npos) << form;
    }
}

TEST_F(CreativeTest, TheBestMatchComesFirst) {
    make_creative();
    struct Case {
        const char* tab;
        const char* filter;
        const char* found;
    };
    // For "zz" the differences are 0 for test:plain, 5 for test:tool and test:zz, 6 for test:b, 7
    // for test:bucket and 8 for test:a. test:zz is found by its name, the others by their
    // descriptions.
    for (const auto& [tab, filter, found_] :
         std::vector<Case>{// Sorted by how much longer the best text is than the search, then by name.
                           {"all", "zz", "test:plain test:tool test:zz test:b test:bucket test:a"},
                           {"nodes", "ZZ", "test:plain test:b test:a"},
                           {"tools", "zz", "test:tool test:bucket"},
                           {"craftitems", "zz", "test:zz"},
                           {"all", "test:zz", "test:zz"},
                           {"all", "qQxX", "test:QqXx"},
                           {"all", "zz.", ""}}) {
        SCOPED_TRACE(std::string(tab) + " " + filter);
        press(std::string("creative:") + tab);
        search(filter);
        EXPECT_EQ(found(), found_);
    }
    // The last search found nothing, which gives 0 pages.
    EXPECT_TRUE(shows("1\x1b(#FFFFFF) / 0]"));
    press("creative:nodes");
    // Enter in the field searches like the button. The brackets and the semicolon have to be
    // escaped to stay inside the field.
    engine.forms.submit(*alice, {{"enter", "creative_filter"}, {"creative_filter", "a];list[x"}});
    EXPECT_TRUE(shows("creative_filter;;a\\]\\;list\\[x]"));
    press("creative:tools");
    EXPECT_TRUE(shows("creative_filter;;a\\]\\;list\\[x]")) << "it stays for the other pages";
    press("creative_clear");
    EXPECT_TRUE(shows("creative_filter;;]"));
}

TEST_F(CreativeTest, PagesTurnInACircle) {
    make_creative();
    Creative::Catalogue& record = creative.init_creative_inventory(*alice);
    struct Case {
        int size;
        std::vector<int> next;  // the first items of the pages, from the first page round to it again
    };
    // With 96 items the page after 48 would begin at 96, where there is nothing, so it goes back
    // to 0. Without items the single page leads to itself.
    for (const auto& [size, starts] :
         std::vector<Case>{{100, {0, 48, 96, 0}}, {96, {0, 48, 0}}, {48, {0, 0}}, {0, {0, 0}}}) {
        SCOPED_TRACE(size);
        const auto turn = [&](const char* button) {
            record.size = size;  // the same search doesn't build the list again, so the size stays
            press(button);
            return record.start_i;
        };
        press("creative_clear");
        for (std::size_t i = 1; i < starts.size(); ++i) EXPECT_EQ(turn("creative_next"), starts[i]);
        // Walks the same pages backwards: for 100 items from 0 to 96, 48 and 0.
        for (std::size_t i = starts.size() - 1; i-- > 0;) EXPECT_EQ(turn("creative_prev"), starts[i]);
    }
}

TEST_F(CreativeTest, SearchAndPageWaitForWhoComesBack) {
    make_creative();
    search("default:");
    press("creative_next");
    const std::string items = found();
    engine.players.leave(*alice);
    alice = join("alice");
    EXPECT_TRUE(shows("main;0.375,0.375;16,3;48]") && shows("creative_filter;;default:]"));
    EXPECT_EQ(found(), items);
    EXPECT_EQ(move(*alice, "creative_alice", 1, "main"), 1);
}

TEST_F(CreativeTest, TheCatalogueNeverRunsDryAndTheTrashNeverFills) {
    make_creative();
    search("zz");
    // One item is moved though 99 were asked for, as the list holds single items.
    EXPECT_EQ(move(*alice, "creative_alice", 1, "main"), 1);
    EXPECT_EQ(alice->inventory()->get("main", 1), "test:plain");
    EXPECT_EQ(found().substr(0, 10), "test:plain");
    EXPECT_EQ(engine.log.lines().back().text, "alice takes test:plain from creative inventory");
    EXPECT_EQ(move(*alice, "main", 1, "creative_alice"), 0);

    Player* bob = join("bob");
    EXPECT_EQ(move(*bob, "creative_alice", 1, "main"), 0) << "it is hers";
    for (Player* player : {alice, bob}) {
        player->inventory()->set("main", 1, "test:b 99");
        // The trash is open to both players, creative or not, and has room for a full stack each
        // time because it is emptied at once.
        EXPECT_EQ(move(*player, "main", 1, "trash"), 99);
        EXPECT_TRUE(player->inventory()->get("main", 1).empty());
        EXPECT_TRUE(engine.forms.detached("trash").inventory.empty("main"));
    }
}

TEST_F(CreativeTest, BuildersUseNothingUpAndGetWhatTheyLack) {
    const Pos pos{0, 9, 3};
    EXPECT_EQ(place("test:b 3", face({0, 8, 3})), "test:b 2");
    make_creative();
    // Makes room for placing the same node again, this time without using one up.
    engine.map.remove(pos);
    EXPECT_EQ(place("test:b 3", face({0, 8, 3})), "test:b 3");

    struct Case {
        const char* has;
        const char* dropped;
        const char* then;
    };
    // A creative player gets a drop that he lacks. One test:b adds nothing to the one he has, but
    // two are added and make 3. A tool with other metadata is a different item, so it goes to slot
    // 2.
    for (const auto& [has, dropped, then] : std::vector<Case>{{"", "test:b", "test:b"},
                                                              {"test:b", "test:b", "test:b"},
                                                              {"test:b", "test:b 2", "test:b 3"},
                                                              {"test:tool", "test:tool 1 {key=\"x\"}", "test:tool"}}) {
        SCOPED_TRACE(std::string(has) + " gets " + dropped);
        alice->inventory()->set_list("main", Inventory::List(2));
        alice->inventory()->set("main", 1, has);
        engine.rules.handle_node_drops(pos, {dropped}, *alice);
        EXPECT_EQ(alice->inventory()->get("main", 1), then);
        EXPECT_EQ(alice->inventory()->get("main", 2).text("key"), std::string(has) == "test:tool" ? "x" : "");
    }
    alice->inventory()->set_list("main", Inventory::List(1, "test:a 99"));
    engine.rules.handle_node_drops(pos, {"test:b"}, *alice);
    EXPECT_EQ(engine.objects.within(pos, 5).size(), 1U) << "what doesn't fit is gone, and doesn't lie about";

    EXPECT_FALSE(engine.rules.is_creative(""));
    EXPECT_FALSE(creative.is_enabled_for("bob"));
}

struct CreativeWorldTest : CreativeTest {
    CreativeWorldTest() : CreativeTest(true) {}
};

TEST_F(CreativeWorldTest, TheHandDigsEverythingInAMoment) {
    ItemDef node;
    node.groups = {{"cracky", 1}, {"level", 4}};
    // 42 / 252 is a sixth of a second.
    EXPECT_NEAR(engine.building.dig_time(node, {})->seconds, 42.0 / 252, 1e-9);
    EXPECT_EQ(engine.content.item("").range, 10);
    EXPECT_TRUE(shows("creative:all")) << "without any privilege";

    // The setting works at once, without a step: the hand can no longer dig the node at all, and
    // the catalogue closes.
    engine.settings.set("creative_mode", "off");
    EXPECT_FALSE(engine.building.dig_time(node, {}));
    EXPECT_FALSE(shows("creative:all"));
    engine.settings.set("creative_mode", "on");
    EXPECT_TRUE(engine.building.dig_time(node, {}));
}

}  // namespace
}  // namespace hearthvale
