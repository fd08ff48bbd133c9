/*
 * Turns the offers of a villager into forms and carries out the deals that players accept there.
 * The constructor registers dialogues whose responses open a form; each form's callback keeps
 * copies of the offers it showed, and a press hands one of them to `perform_trade`. That method
 * works on copies of the player's inventory and writes back once both sides of the deal are known
 * to fit. After a deal in the dedicated form, the trade list is updated, new offers are made and
 * the form is shown again. Offer types are named from the villager's side, so `buy` means that the
 * player sells.
 */
#include "mods/folkmind/trade/trading.h"

#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/play/chat.h"
#include "engine/play/form_parts.h"
#include "engine/play/forms.h"
#include "mods/folkmind/hands/inventory.h"
#include "mods/folkmind/talk/talk.h"

namespace hearthvale {
namespace {

// The name is shared because the callback must close the same form that was shown.
constexpr const char* DEDICATED = "folkmind:dedicated_trading_offers";

// The item is escaped because its text could hold characters that have a meaning in forms. The
// name goes in as it is, so callers must pass plain words.
std::string item_button(double x, double y, double size, const std::string& item, const std::string& name) {
    return fmt::format("item_image_button[{:g},{:g};{:g},{:g};{};{};]", x, y, size, size, escape_form(item), name);
}

// `show_single_offer` looks for these two button names, so they must be changed together.
std::string agreement(const std::string& yes) {
    return exit_button(1, 3.3, 2.9, "yes_option", yes) +
           exit_button(4.1, 3.3, 2.9, "no_option", Talk::NEGATIVE_ANSWER_LABEL);
}

// Returns the first payment of an offer, or "" when a damaged record has none.
std::string first_payment(const Offer& offer) { return offer.price.empty() ? "" : offer.price.front().to_text(); }

// Takes items out of a player's main list, beginning with the last slot. It skips worn items, which villagers accept
// neither as money nor as goods. Returns false when there aren't enough.
bool take_unworn(Inventory& inventory, const ItemStack& wanted) {
    // The list is written back even when too little was found, so the caller has to pass a copy
    // that it can throw away on failure. If 6 are wanted and the last two slots hold 2 and 9, both
    // are used and 5 stay in the second of them.
    Inventory::List slots = inventory.list("main");
    int left = wanted.count;
    for (auto slot = slots.rbegin(); slot != slots.rend() && left > 0; ++slot)
        if (slot->name == wanted.name && slot->wear == 0) left -= slot->take(left).count;
    inventory.set_list("main", std::move(slots));
    return left == 0;
}

// Numbers begin at 1, while offers and payments are indexed from 0. The dedicated form draws and
// reads its buttons through this function, so the two can't drift apart.
std::string price_button(std::size_t number) { return "price" + std::to_string(number); }

}  // namespace

// `offers` is built from `prices`, which therefore has to stay declared before it. The handlers
// capture `this`, so the object must stay where it is for as long as the dialogues can be used.
Trading::Trading(Engine& engine, Dialogues& dialogue, Talk& talk)
    : prices(engine.content), offers(engine.content, engine.random, prices), engine_(engine), talk_(talk) {
    const auto single = [this](OfferType type) {
        return [this, type](Npc& self, Player& player) { show_trade_offer_formspec(self, player, type); };
    };
    const auto dedicated = [this](OfferType type) {
        return [this, type](Npc& self, Player& player) { show_dedicated_trade_formspec(self, player, type); };
    };
    // The villager buys here, so the button of the player says "Sell" and leads to the offers of
    // type `buy`.
    dialogue.register_dialogue({.text = "I'm looking to buy some items, are you interested?",
                                .tags = Info::Tags{"default_casual_trade_dialogue", "buy_offer"},
                                .responses = Responses{{"Sell", single(OfferType::buy)}}});
    dialogue.register_dialogue({.text = "I have some items to sell, are you interested?",
                                .tags = Info::Tags{"default_casual_trade_dialogue", "sell_offer"},
                                .responses = Responses{{"Buy", single(OfferType::sell)}}});
    dialogue.register_dialogue({.text = "Hello there, would you like to trade?",
                                .tags = Info::Tags{"default_dedicated_trade_dialogue"},
                                .responses = Responses{{"Buy", dedicated(OfferType::sell)},
                                                       {"Sell", dedicated(OfferType::buy)},
                                                       {"Other", [this](Npc& self, Player& player) {
                                                            // The options are put together at the press, from
                                                            // the villager as he is then.
                                                            talk_.process_dialogue(
                                                                self, player,
                                                                talk_.create_custom_trade_options(self.villager));
                                                        }}}});
}

void Trading::show_trade_offer_formspec(Npc& self, Player& player, OfferType offer_type) const {
    const bool buys = offer_type == OfferType::buy;
    const std::vector<Offer> present = self.villager.trader_data.offers(offer_type);
    // The offer may have gone between the dialogue and the press. The player then gets a dialogue
    // instead of an empty form.
    if (present.empty()) return talk_.start_dialogue(self, player, false);
    const Offer& offer = present.front();
    // The buttons "item" and "price" only show pictures: the callback ignores them, and just the
    // two answers below have an effect.
    show_single_offer(
        self, player, "folkmind:trade_offer",
        label(2, 0.1,
              translate(buys ? "@1 offers to buy from you" : "@1 wants to sell to you", {self.villager.npc_name})) +
            item_button(2, 1.3, 1.2, offer.item.to_text(), "item") + label(3.75, 1.75, "for") +
            item_button(4.8, 1.3, 1.2, first_payment(offer), "price") + agreement(buys ? "Sell" : "Buy"),
        offer);
}

void Trading::show_custom_trade_offer(Npc& self, Player& player, const Offer& offer) const {
    // Layouts for one to four payments: the position of the first one, and how far the goods are moved to the right.
    constexpr struct {
        double x, y, shift;
    } layouts[] = {{2, 1.45, 0}, {1.5, 1.45, 0.3}, {1.15, 1.45, 0.85}, {1.5, 0.8, 0.3}};
    const std::size_t payments = offer.price.size();
    // A record with no payments or more than four falls back to the first layout, which keeps the
    // index inside the table.
    const auto& [x, y, shift] = layouts[payments >= 1 && payments <= 4 ? payments - 1 : 0];
    std::string form = label(2, 0.1, self.villager.npc_name + ": " + offer.dialogue_prompt);
    for (std::size_t i = 0; i < payments; ++i) {
        // Four payments stand in two rows of two, any other number in one row. The last of four
        // has i = 3, so column 1 and row 1, which puts it at 2.5, 1.8.
        const std::size_t in_row = payments == 4 ? 2 : payments;
        form += item_button(x + static_cast<double>(i % in_row), y + static_cast<double>(i / in_row), 1,
                            offer.price[i].to_text(), price_button(i + 1));
    }
    form += label(3.75 + shift, 1.75, "for") + item_button(4.8 + shift, 1.3, 1.2, offer.item.to_text(), "item");
    show_single_offer(self, player, "folkmind:custom_trade_offer", form + agreement(offer.button_prompt), offer);
}

void Trading::show_single_offer(Npc& self, Player& player, const std::string& form, const std::string& text,
                                const Offer& offer) const {
    // The offer is captured by value because the caller's may be gone when the answer comes. The
    // villager and the player are taken from the callback's arguments for the same reason. If both
    // answers arrive, yes wins; a form that is closed without either does nothing.
    talk_.show_form(self, player.name(), form, "size[8,4]" + text,
                    [this, offer](Npc& he, Player& customer, const Fields& fields) {
                        if (fields.contains("yes_option"))
                            perform_trade(he, customer, offer);
                        else if (fields.contains("no_option"))
                            engine_.chat.send(customer.name(), "Talk to me if you change your mind!");
                    });
}

void Trading::show_dedicated_trade_formspec(Npc& self, Player& player, OfferType offers_type) const {
    // The callback keeps this copy, so button n still means the offer drawn beside it after the
    // villager has made new ones.
    const std::vector<Offer> shown = self.villager.trader_data.offers(offers_type);
    const std::string deal = offers_type == OfferType::buy ? "sell" : "buy";  // what the player does
    std::string form = "size[8.9,8.2]" + label(0.2, 0.05, translate("Click on the price button to @1 item", {deal}));
    // Four boxes fill a row: i = 5 is column 1 of row 1, at 2.3, 2.9. The third row ends at 7.6,
    // just above the exit button at 7.9, so twelve offers fit.
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const ItemStack& item = shown[i].item;
        const double x = 0.2 + 2.1 * static_cast<double>(i % 4), y = 0.5 + 2.4 * static_cast<double>(i / 4);
        form += fmt::format("box[{:g},{:g};2,2.3;#212121]", x, y) +
                item_button(x + 0.45, y + 0.15, 1.3, item.name, "item" + std::to_string(i + 1));
        if (item.count > 1) form += label(x + 1.35, y + 1, std::to_string(item.count));
        form += item_button(x + 1.15, y + 1.4, 1, first_payment(shown[i]), price_button(i + 1)) +
                label(x + 0.15, y + 1.7, "Price");
    }
    form += exit_button(2.5, 7.9, 3.9, "exit", Talk::NEGATIVE_ANSWER_LABEL);
    talk_.show_form(self, player.name(), DEDICATED, form,
                    [this, shown, offers_type](Npc& he, Player& customer, const Fields& fields) {
                        // Finds the lowest numbered price button among the fields. If there is
                        // none, as when the player leaves, `pressed` ends at the size of the list
                        // and nothing happens.
                        std::size_t pressed = 0;
                        while (pressed < shown.size() && !fields.contains(price_button(pressed + 1))) ++pressed;
                        if (pressed == shown.size()) return;
                        if (!perform_trade(he, customer, shown[pressed]))
                            return engine_.forms.close(customer.name(), DEDICATED);
                        auto& list = he.villager.trader_data.trade_list;
                        // The trade list may no longer have the item. The trade is valid even so,
                        // but there is no count to raise.
                        if (const auto entry = list.find(shown[pressed].item.name); entry != list.end()) {
                            auto& count = offers_type == OfferType::buy ? entry->second.item_bought_count
                                                                        : entry->second.item_sold_count;
                            count = count.value_or(0) + 1;
                        }
                        // The count has to be raised first, since the new offers depend on it:
                        // after the third purchase with a limit of 3, the item is left out. The
                        // form shown next has its own copy of the new offers.
                        offers.generate_trade_offers_by_status(he.villager);
                        show_dedicated_trade_formspec(he, customer, offers_type);
                    });
}

bool Trading::perform_trade(Npc& self, Player& player, const Offer& offer) const {
    const bool buys = offer.offer_type == OfferType::buy;
    const std::vector<ItemStack> goods{offer.item};
    // Both branches are existing vectors of the same type, so the references bind to them without
    // a copy. From here on the code only speaks of what the player gives and receives, whichever
    // way the deal goes.
    const std::vector<ItemStack>&given = buys ? goods : offer.price, &received = buys ? offer.price : goods;
    const auto say = [&](const char* text) { talk_.chat(self.villager, player.name(), text); };

    Inventory& inventory = *player.inventory();
    // All stacks are taken from this one copy, so payments of the same item add up: 2 apples and 1
    // more need 3. A refusal leaves the real inventory untouched.
    Inventory after = inventory;
    for (const ItemStack& stack : given)
        if (!take_unworn(after, stack)) {
            say(buys ? "Looks like you don't have what I want to buy..."
                     : "Looks like you don't have what I'm asking for!");
            return false;
        }
    // The player needs room for what he gets before he has given anything away.
    Inventory with_both = inventory;
    // `add` returns what didn't fit. A player whose only slot holds 6 apples can't sell them for
    // iron, although the slot would become free.
    for (const ItemStack& stack : received)
        if (!with_both.add("main", stack).empty()) {
            say(buys ? "Looks like you can't get what I'm giving you for payment!"
                     : "Looks like you can't carry anything else...");
            return false;
        }
    // `after` holds no more than `with_both` did, so what fitted there fits here too. The villager
    // pays before he receives, so that a slot he empties can take the goods.
    for (const ItemStack& stack : received) {
        after.add("main", stack);
        take_item_from_inventory(self.villager, stack);
    }
    for (const ItemStack& stack : given) add_item_to_inventory(self.villager, stack);
    // The player's real list changes only here, after both checks have passed.
    inventory.set_list("main", after.list("main"));
    say("Thank you!");
    return true;
}

}  // namespace hearthvale
