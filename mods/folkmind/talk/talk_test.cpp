/*
 * Runs dialogues against a villager named Otto and checks what alice hears and what her answers
 * do. The tests put Otto into a known state, let him speak directly or through a click, and then
 * read alice's messages with told(). Answers go in as the fields that a form would send. Some
 * tests instead look at the state behind the talk, such as his flags, his yaw, or the numbers of
 * his dialogues.
 */
#include "mods/folkmind/folk_test.h"

namespace hearthvale {
namespace {

// Otto starts without gifts and trades, so that neither gets in front of the line that a test
// expects. The told() at the end of the constructor drops the messages that came before.
struct TalkTest : FolkTest {
    TalkTest() {
        folkmind.newcomers.initialize(somebody, nullptr, {.gender = Gender::male, .name = "Otto"});
        otto().can_receive_gifts = false;
        otto().trader_data = {};
        told();
    }
    Villager& otto() { return somebody.change_data<Villager>(); }
    // Lets Otto say a dialogue, and returns the messages that alice gets.
    std::string say(const Dialogue& dialogue) {
        Npc he = folkmind.npc(somebody);
        folkmind.talk.process_dialogue(he, *alice, dialogue);
        return told();
    }
    std::string answer(const Fields& fields) {
        engine.forms.submit(*alice, fields);
        return told();
    }
    Creature& somebody = villager();
};

// The first search takes dialogues whose tags are all among the searched ones, and also the one
// that has them all plus `extra`; `male` rules out first + 2. With `true`, a dialogue must have
// all the searched tags, so the empty set at first + 4 drops out.
TEST_F(TalkTest, FindsDialoguesByTheirTags) {
    const int first = folkmind.dialogue.register_dialogue({.text = "a", .tags = Info::Tags{"female", "phase1"}});
    for (const Info::Tags& tags : {Info::Tags{"unisex", "phase1"}, Info::Tags{"male", "phase1"},
                                   Info::Tags{"unisex", "female", "phase1", "extra"}, Info::Tags{}})
        folkmind.dialogue.register_dialogue({.text = "b", .tags = tags});
    // Leaving the tags out differs from an empty set: this one is found by the strict search for
    // phase1 and unisex, but not by the one for trade.
    const int last = folkmind.dialogue.register_dialogue({.text = "c"});
    EXPECT_EQ(first, 4) << "behind those of trade";
    EXPECT_EQ(folkmind.dialogue.search_dialogue_by_tags({"unisex", "female", "phase1"}),
              (std::vector{first, first + 1, first + 3, first + 4, last}));
    EXPECT_EQ(folkmind.dialogue.search_dialogue_by_tags({"phase1", "unisex"}, true),
              (std::vector{first + 1, first + 3, last}));
    EXPECT_EQ(folkmind.dialogue.search_dialogue_by_tags({"default_casual_trade_dialogue", "buy_offer"}, true),
              std::vector{1});
}

TEST_F(TalkTest, SaysOnlyWhatHisFlagsAllow) {
    // An empty `set` leaves the flag out. A missing flag passes for false and 0, but not for true
    // and 1.
    const struct {
        Value set, expected;
        bool said;
    } rows[] = {{{}, false, true},  {{}, true, false},    {{}, 0, true},        {{}, 1, false},
                {true, true, true}, {true, false, false}, {false, false, true}, {2, 2, true}};
    for (const auto& row : rows) {
        otto().flags.clear();
        if (!row.set.is_nothing()) otto().flags["helped"] = row.set;
        EXPECT_EQ(say({.text = "Thanks!", .flag = Dialogue::Flag{"helped", row.expected}}),
                  row.said ? "Otto: Thanks!" : "")
            << shown(row.set) << ", " << shown(row.expected);
    }
}

TEST_F(TalkTest, GoesByTheAnswerThatWasPressed) {
    std::string done;
    const auto note = [&](const char* word) { return [&done, word](Npc&, Player&) { done += word; }; };
    const Dialogue dialogue{
        .text = "Well?",
        .responses = Responses{{"Left", Dialogue{.text = "Left!", .responses = Responses{{"a", note("left")}}}},
                               {"Right", Dialogue{.text = "Right!", .responses = Responses{{"a", note("right")}}}},
                               {"Bye", Dialogue{.text = "Bye!"}}}};
    say(dialogue);
    // A pressed button also closes the form, so `quit` comes along with the answer and mustn't
    // hide it.
    EXPECT_EQ(answer({{"opt2", ""}, {"quit", "true"}}), "Otto: Right!");
    EXPECT_TRUE(otto().npc_state.is_in_dialogue);
    // Both inner dialogues have an answer `a`, so `right` proves that the press went to the form
    // shown last.
    answer({{"opt1", ""}, {"quit", "true"}});
    EXPECT_EQ(done, "right");
    EXPECT_FALSE(otto().npc_state.is_in_dialogue);
    // None of these picks an answer; opt4 is one past the three that exist.
    for (const Fields& nothing : {Fields{{"quit", "true"}}, {{"exit", ""}, {"quit", "true"}}, {{"opt4", ""}}}) {
        say(dialogue);
        EXPECT_EQ(answer(nothing), "");
    }
}

TEST_F(TalkTest, TurnsToWhoSpeaksToHim) {
    Player& bob = *join("bob");
    otto().dialogues.normal = {folkmind.dialogue.register_dialogue({.text = "Hello!"})};
    const double before = somebody.yaw();
    for (const Vec at : {Vec(2, FLOOR, 2), Vec(2, FLOOR, -2), Vec(0, FLOOR, 0)}) {
        alice->set_position(at);
        engine.player_actions.click(*alice, somebody);
        // The quotient is the cosine of the angle between his look and the way to alice, so 1
        // means that he faces her.
        const Vec looks = yaw_to_dir(somebody.yaw()), way = at - somebody.position();
        EXPECT_NEAR(looks.dot(way) / way.length(), 1, 1e-6) << at.x << "," << at.z;
    }
    for (const Event& event : engine.feed.take()) {
        const auto* const chat = std::get_if<ChatEvent>(&event);
        EXPECT_TRUE(chat == nullptr || chat->player != bob.name());
    }

    // He turns back to where he looked before the first click, not to where an earlier click had
    // turned him.
    wait(3);
    EXPECT_EQ(somebody.yaw(), before) << "that was all";

    alice->set_position({2, FLOOR, 2});
    folkmind.npc(somebody).interrupt({.program_name = "sleep", .interrupt_options = {.allow_rightclick = false}});
    engine.player_actions.click(*alice, somebody);
    EXPECT_EQ(told(), "");
    EXPECT_EQ(somebody.yaw(), before);
}

TEST_F(TalkTest, IsFreeWhenThePlayerSpeaksToSomebodyElse) {
    const Dialogue question{.text = "Well?", .responses = Responses{{"a", [](Npc&, Player&) {}}}};
    say(question);
    EXPECT_TRUE(otto().npc_state.is_in_dialogue);
    Npc other = folkmind.npc(villager({4, FLOOR, 0}));
    // Alice never closes Otto's form. The form of the other villager takes its place, and that
    // alone has to free Otto.
    folkmind.talk.process_dialogue(other, *alice, question);
    EXPECT_FALSE(otto().npc_state.is_in_dialogue);
    EXPECT_TRUE(other.villager.npc_state.is_in_dialogue);
}

// Offers, lines and hints come as often as they should.
TEST_F(TalkTest, DrawsWhatHeSays) {
    otto().dialogues = {.normal = {folkmind.dialogue.register_dialogue({.text = "Line"})},
                        .hints = {{1, folkmind.dialogue.register_dialogue({.text = "Hint"})}}};
    const Offer offer{.item = "default:apple", .price = {"default:iron_lump"}};
    // Returns the share of talks in which alice gets exactly this line. For a share of 0.145 the
    // standard deviation over 5000 talks is about 0.005, so a tolerance of 0.02 rarely fails by
    // chance.
    const auto share = [&](const std::string& line) {
        constexpr int TALKS = 5000;
        int said = 0;
        for (int i = 0; i < TALKS; ++i) {
            Npc he = folkmind.npc(somebody);
            folkmind.talk.start_dialogue(he, *alice);
            said += told() == "Otto: " + line;
        }
        return static_cast<double>(said) / TALKS;
    };
    const char* const buys = "I'm looking to buy some items, are you interested?";
    // Otto has one of four hints. When he draws one of the missing ones, he says a line instead.
    EXPECT_NEAR(share("Hint"), 0.0275, 0.01);
    otto().trader_data = {.trader_status = TraderStatus::casual, .buy_offers = {offer}, .sell_offers = {offer}};
    EXPECT_NEAR(share(buys), 0.145, 0.02);
    // Buying and selling take 0.145 each and the hint 0.0275, which leaves 1 - 0.29 - 0.0275 =
    // 0.6825.
    EXPECT_NEAR(share("Line"), 0.6825, 0.02);
    otto().trader_data.buy_offers.clear();
    EXPECT_EQ(share(buys), 0) << "he has nothing to offer";
    const char* const trades = "Hello there, would you like to trade?";
    otto().trader_data = {.trader_status = TraderStatus::trader};
    EXPECT_NEAR(share("Line"), 0.9725, 0.01) << "he has nothing to trade";
    otto().trader_data.custom_trades = {offer};
    EXPECT_EQ(share(trades), 1);
    // An entry in the trade list is enough, even with no buy or sell offers.
    otto().trader_data = {.trader_status = TraderStatus::trader, .trade_list = {{"default:apple", {}}}};
    EXPECT_EQ(share(trades), 1);
    otto().trader_data = {};
    otto().dialogues = {};
    EXPECT_NEAR(share("Line") + share("Hint"), 1, 0.05) << "without lines of his own he says what fits him";
}

TEST_F(TalkTest, OldFriendsKeepTheirLines) {
    const int line = folkmind.dialogue.register_dialogue({.text = "Hello!"});
    // The hints become dialogues too: the one for phase1 gets number line + 1, the one for phase2
    // line + 2.
    folkmind.relationships.register_favorite_item("default:apple", "phase1", Gender::male, {{"Apples..."}, {}});
    folkmind.relationships.register_favorite_item("farming:bread", "phase2", Gender::male, {{"Bread..."}, {}});
    folkmind.newcomers.initialize(somebody, nullptr, {.gender = Gender::male});
    EXPECT_GE(otto().dialogues.normal.size(), 2u);
    EXPECT_EQ(otto().dialogues.hints.at(1), line + 1);

    std::vector<Relationship>& friends = somebody.change_data<Friends>().relationships;
    friends = {{.name = "alice", .points = 9.9, .gift_timer_value = 360, .talk_timer_value = 360}};
    Npc he = folkmind.npc(somebody);
    folkmind.relationships.dialogue_relationship_update(he, "alice");
    EXPECT_EQ(friends[0].phase, "phase2");
    EXPECT_EQ(otto().gift_data.favorite_items.fav1, "farming:bread");
    // The new phase replaces the favorite item and its hint, but not his ordinary line.
    EXPECT_EQ(otto().dialogues.normal.at(0), line);
    EXPECT_EQ(otto().dialogues.hints.at(1), line + 2);
}

}  // namespace
}  // namespace hearthvale
