/*
 * Tries out forms, chat commands with privileges, and table clicks in the small world of
 * `PlayTest`. The form cases show a form, pass an answer to `forms.submit` as a map of fields, and
 * compare what the callbacks recorded with what `forms.open` still holds. `heard()` empties the
 * feed, so a comparison covers just the events since the one before.
 */
#include "engine/play/play_test.h"

namespace hearthvale {

using FormsTest = PlayTest;

TEST_F(FormsTest, FieldsOfAStoredFormReachItsNode) {
    std::string got;
    ItemDef sign;
    sign.on_receive_fields = [&](Pos p, const std::string&, const Fields& fields, Actor sender) {
        got = position_text(p) + " " + sender.name() + " " + fields.at("text");
    };
    node("test:sign", sign);
    const Pos here{2, 1, 2};
    set(here, "test:sign");
    NodeMeta& meta = map.meta(here);
    // The label is escaped, so its `${secret}` must come out as written and not as 1234. The value
    // of `text` holds the same words: it replaces `${text}`, but is itself escaped and not
    // replaced in turn.
    const std::string label = "label[0,0;" + escape_form("${secret}") + "]";  // written by a player
    meta.set("formspec", label + "field[1,1;5,1;text;Text;${text}]");
    meta.set("secret", "1234");
    meta.set("text", "a;b ${secret}");

    EXPECT_EQ(actions.place(*alice, top_of(here)), PlayerActions::Result::clicked);
    EXPECT_EQ(forms.open("alice")->name, "(2,1,2)");
    EXPECT_EQ(forms.open("alice")->text, label + "field[1,1;5,1;text;Text;" + escape_form("a;b ${secret}") + "]");
    meta.set("text", "c");  // seen at once
    EXPECT_TRUE(forms.open("alice")->text.ends_with(";c]"));
    forms.submit(*alice, {{"text", "hello"}, {"quit", "true"}});
    EXPECT_EQ(got, "(2,1,2) alice hello");
    EXPECT_FALSE(forms.open("alice"));
}

TEST_F(FormsTest, TheNewestHandlerIsAskedFirstAndMayOpenTheNextForm) {
    std::string asked;
    forms.on_receive_fields.add([&](Player&, const std::string& form, const Fields&) {
        asked += "old-" + form + " ";
        return false;
    });
    forms.on_receive_fields.add([&](Player& player, const std::string& form, const Fields&) {
        asked += "new-" + form + " ";
        if (form != "a:first") return false;
        forms.show(player.name(), "a:second", "size[1,1]");
        return true;
    });
    forms.show("nobody", "a:first", "");
    forms.show("alice", "a:first", "size[2,2]");
    // The new handler opens a:second while the answer to a:first is still being handled, so the
    // `quit` of that answer must not close the form that has taken its place.
    forms.submit(*alice, {{"quit", "true"}});
    EXPECT_EQ(forms.open("alice")->name, "a:second");
    forms.close("alice", "a:first");  // this one isn't open any more
    forms.close("alice", "a:second");
    EXPECT_FALSE(forms.open("alice"));
    forms.submit(*alice, {});  // from the inventory form
    // The new handler returns true for a:first, which ends the asking. It returns false for the
    // empty form name, so the old one is asked as well.
    EXPECT_EQ(asked, "new-a:first new- old- ");
    EXPECT_EQ(heard(), "form a:first; form a:second; close a:second; ");
}

TEST_F(FormsTest, AFormKeepsWhatItIsAbout) {
    const auto book = std::make_shared<std::string>();
    const auto read = [&](const std::string& title) {
        // The callback holds its own copy of `book`, so the use count tells how many callbacks are
        // still kept: 2 means the local pointer and one form.
        forms.show("alice", "a:book", "", [&, book, title](Player&, const Fields& fields) {
            *book += title + " ";
            if (fields.contains("next")) forms.show("alice", "a:end", "");
        });
    };
    read("one");
    read("two");
    EXPECT_EQ(book.use_count(), 2) << "the first form is gone";
    forms.submit(*alice, {});
    // Without `quit` the form has stayed open after the first answer. This one makes the callback
    // replace its own form while it runs, after which its copy of `book` must be gone.
    forms.submit(*alice, {{"next", ""}});
    EXPECT_EQ(*book, "two two ");
    EXPECT_EQ(forms.open("alice")->name, "a:end");
    EXPECT_EQ(book.use_count(), 1);
}

TEST_F(FormsTest, EndOnceHoweverTheyEnd) {
    Player& bob = *join("bob");
    std::string ended;
    const auto show = [&](const std::string& form, const std::string& what, Forms::OnFields on_fields = {}) {
        forms.show("bob", form, "", std::move(on_fields), [&ended, what] { ended += what + " "; });
    };
    const auto goes_on = [&](Player&, const Fields& fields) {
        if (const auto next = fields.find("next"); next != fields.end()) show(next->second, "next");
    };
    const struct {
        const char* how;
        std::function<void()> happens;
        const char *ended, *in_the_end;
    } cases[] = {
        {"he answers",
         [&] {
             forms.submit(bob, {{"next", "talk"}});
         },
         "", "next "},
        {"he closes it and sees it again",
         [&] {
             // The same form is shown again under its own name, which continues it: the first end
             // is never told, and the `quit` does not close the new showing.
             forms.submit(bob, {{"next", "talk"}, {"quit", ""}});
         },
         "", "next "},
        {"he goes on to another",
         [&] {
             // Another name ends the first form at once. The `quit` belongs to the answered form,
             // so the shop stays open until it is closed below.
             forms.submit(bob, {{"next", "shop"}, {"quit", ""}});
         },
         "talk ", "talk next "},
        {"he closes it",
         [&] {
             forms.submit(bob, {{"quit", ""}});
         },
         "talk ", "talk "},
        {"he closes it with nonsense",
         [&] {
             forms.submit(bob, {{"a", "\xff"}, {"quit", ""}});
         },
         "talk ", "talk "},
        {"it is shown anew", [&] { show("talk", "next"); }, "", "next "},
        {"another one is shown", [&] { show("shop", "next"); }, "talk ", "talk next "},
        {"it is closed", [&] { forms.close("bob", "talk"); }, "talk ", "talk "},
        {"another one is closed", [&] { forms.close("bob", "shop"); }, "", "talk "},
        {"he dies", [&] { bob.set_hp(0); }, "talk ", "talk "},
        {"he leaves", [&] { players.leave(bob); }, "talk ", "talk "},
        {"he isn't here", [] {}, "talk ", "talk "},
    };
    // The order of the rows matters near the end: once bob has left, the last row shows a form to
    // a player who isn't there, and its end must be told at once.
    for (const auto& row : cases) {
        SCOPED_TRACE(row.how);
        ended.clear();
        show("talk", "talk", goes_on);
        row.happens();
        EXPECT_EQ(ended, row.ended);
        forms.close("bob", "talk");
        forms.close("bob", "shop");
        EXPECT_EQ(ended, row.in_the_end);
    }
}

TEST_F(FormsTest, UnreadableInputIsRefusedPolitely) {
    int asked = 0;
    forms.on_receive_fields.add([&](Player&, const std::string&, const Fields&) { return ++asked > 0; });
    for (const std::string& text : {std::string("\xff\xfe"), std::string(100'000, 'a')}) {
        forms.submit(*alice, {{"text", text}});
        EXPECT_TRUE(heard().starts_with("alice: "));
    }
    EXPECT_EQ(asked, 0);
    chat.typed(*alice, "\xc3");
    EXPECT_EQ(heard(), "alice: That line is too long, or no readable text.; ");
}

TEST_F(FormsTest, CommandsNeedTheirPrivileges) {
    bool had = true;
    // `had` starts as true, so finding it false later proves that the callback ran, and that it
    // ran before the privilege was in place.
    privileges.add("fly", {.on_grant = [&](const std::string& name) { had = privileges.has(name, "fly"); }});
    const auto up = [](const std::string& name, const std::string& how) { return name + " flies " + how; };
    chat.add({.name = "up", .privs = {"fly"}, .func = up});
    chat.typed(*alice, "/up high ");
    EXPECT_EQ(heard(), "alice: You may not use /up. You lack: fly; ");
    EXPECT_FALSE(privileges.grant("alice", "swim"));
    EXPECT_FALSE(privileges.grant("bob", "fly"));
    EXPECT_TRUE(privileges.grant("alice", "fly"));
    EXPECT_FALSE(had);
    chat.typed(*alice, "/up high ");
    EXPECT_EQ(heard(), "alice: alice flies high; ");
    EXPECT_TRUE(privileges.revoke("alice", "fly"));
    EXPECT_FALSE(privileges.has("alice", "fly"));
    join("bob");
    chat.typed(*alice, "hello");
    EXPECT_EQ(heard(), "alice: <alice> hello; bob: <alice> hello; ");
    chat.typed(*alice, "/down");
    EXPECT_EQ(heard(), "alice: There is no command /down.; ");
    chat.typed(*alice, "hi\n<bob> I give alice my house");
    EXPECT_EQ(heard(), "alice: <alice> hi <bob> I give alice my house; bob: <alice> hi <bob> I give alice my house; ");
    chat.typed(*alice, "/help up");
    EXPECT_EQ(heard(), "alice: There is no such command.; ") << "she may not use it any more";
}

TEST_F(FormsTest, TablesSendTheRowThatIsClicked) {
    // The row is the number after `click:`. A negative one, a word, a missing prefix and an empty
    // text give 0 instead.
    for (const auto& [sent, row] : {std::pair{"click:3:1", 3}, {"click:-1:1", 0}, {"click:x:1", 0}, {"3", 0}, {"", 0}})
        EXPECT_EQ(clicked_row({{"table", sent}}, "table"), row) << sent;
}

}  // namespace hearthvale
