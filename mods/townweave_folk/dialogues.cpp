/*
 * Registers lines for villagers to say, with tags that sort them by speaker. A response leads
 * either to a nested dialogue or to a function that gets the villager and the player. The plea for
 * money also keeps state: its function takes the payment and sets a flag on the villager, and two
 * dialogues that ask for opposite values of this flag take turns.
 */
#include "engine/play/chat.h"
#include "mods/folkmind/hands/exchange.h"
#include "mods/townweave_folk/townweave_folk.h"

namespace hearthvale {

void TownWeaveFolk::register_dialogues() {
    using Tags = Info::Tags;
    Dialogues& dialogue = folkmind_.dialogue;
    dialogue.register_dialogue({.text = "Hello there!", .tags = Tags{"unisex", "phase1"}});
    dialogue.register_dialogue({.text = "How are you doing?", .tags = Tags{"unisex", "phase1"}});
    dialogue.register_dialogue({.text = "Just living another day...", .tags = Tags{"unisex", "phase1"}});
    dialogue.register_dialogue(
        {.text = "Is there any woman in this area more beautiful than I am?", .tags = Tags{"female", "phase1"}});
    dialogue.register_dialogue(
        {.text = "Hello! Have you been to the sea?",
         .tags = Tags{"female", "phase1"},
         .responses =
             Responses{{"No, never before",
                        [this](Npc&, Player& player) {
                            folkmind_.engine.chat.send(player.name(),
                                                       "Oh, never? How come! You should.\n"
                                                       "Here, take this. It will guide you to the sea...");
                        }},
                       {"Yes, sure", Dialogue{.text = "It's so beautiful, and big, and large, and infinite, and..."}},
                       {"Of course! And to all the seas in the world!",
                        Dialogue{.text = "Awww you are no fun then! Go on then know-it-all!"}}}});

    // The functions and dialogues below share this key. It points to a string literal, so the copy
    // captured by `help` stays valid after this method returns.
    const char* const HELPED = "received_money_help";
    const auto help = [this, HELPED](Npc& self, Player& player) {
        // Only a result of exactly `true` counts as paid. The count has to match the 3 in the text
        // of the question below.
        const bool paid =
            self.execute(TakeItem{{.player = player.name(),
                                   .inv_list = "main",
                                   .item_name = folkmind_.trade.prices.get_currency_itemstring(Tier::tier3),
                                   .count = 3}}) == Value(true);
        // Set only after the payment succeeded, so a player who lacks the money can be asked
        // again. The flag names no player: a gift from one counts for the villager as a whole.
        if (paid) self.villager.flags[HELPED] = true;
        folkmind_.talk.chat(
            self.villager, player.name(),
            paid ? "Thank you, thank you so much!" : "Looks like you don't have that amount of money...");
    };
    // The name becomes part of the text right here, so the prices have to know their currencies
    // before this method runs. The item to take is looked up anew at each payment.
    const std::string& money = folkmind_.trade.prices.get_currency_name(Tier::tier3);
    dialogue.register_dialogue(
        {.text = "Hello there, could you help me?",
         .flag = Dialogue::Flag{HELPED, false},
         .tags = Tags{"phase1", "female"},
         .responses = Responses{
             {"Yes, how can I help?",
              Dialogue{.text = "Could you please give me 3 " + money + "?",
                       .responses = Responses{{"Yes, ok, here", help}, {"No, I'm sorry", Dialogue{.text = "Oh..."}}}}},
             {"No, I'm sorry, can't now",
              [this](Npc& self, Player& player) { folkmind_.talk.chat(self.villager, player.name(), "Oh, ok..."); }}}});
    // Has the same tags as the plea, so that the villagers who can ask are also those who can give
    // thanks.
    dialogue.register_dialogue({.text = "Thank you so much for your help, thank you!",
                                .flag = Dialogue::Flag{HELPED, true},
                                .tags = Tags{"phase1", "female"}});

    dialogue.register_dialogue({.text = "Hunting is the best pasttime!", .tags = Tags{"male", "phase1"}});
    dialogue.register_dialogue(
        {.text = "I hope my wheat grows well this harvest.", .tags = Tags{"male", "default_farmer"}});
}

}  // namespace hearthvale
