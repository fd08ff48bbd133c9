/*
 * Tests trading from the price table up to the forms that players press, with a villager called
 * Otto. The fixture leaves him 99 iron lumps and an empty trader record; tests that need offers
 * set his stock or trade list before they call `trade`, which makes offers from them. Deals go
 * straight to `perform_trade` or through a shown form and submitted fields, and are judged by
 * belongings and by what Otto says. `told` returns the lines said since its last call, so it is
 * also called just to drop old ones.
 */
#include "mods/folkmind/folk_test.h"
#include "mods/folkmind/hands/inventory.h"

namespace hearthvale {
namespace {

constexpr const char* IRON = "default:iron_lump";

struct TradeTest : FolkTest {
    // The initializer of `somebody` runs before this body, although it is declared further down.
    // The fields are set after `initialize` so that nothing it has drawn for them remains.
    TradeTest() {
        folkmind.newcomers.initialize(somebody, nullptr, {.name = "Otto"});
        otto().can_receive_gifts = false;
        otto().inventory = {ItemStack(IRON, 99)};
        otto().trader_data = {};
        told();
    }
    Villager& otto() { return somebody.change_data<Villager>(); }
    TraderData& trader() { return otto().trader_data; }
    void trade(TraderStatus status) {
        Npc he = folkmind.npc(somebody);
        folkmind.trade.offers.set_trading_status(he, status);
    }
    // Returns the items of the offers with their prices.
    std::string offers(const std::vector<Offer>& offers) {
        std::string text;
        for (const Offer& offer : offers) text += offer.item.to_text() + " for " + offer.price.at(0).to_text() + "\n";
        return text;
    }
    // Adds up the counts by item name, so that two states compare equal however the items are
    // spread over the slots.
    std::map<std::string, int> belongings(Player& player) {
        std::map<std::string, int> all;
        for (const ItemStack& stack : player.inventory()->list("main"))
            if (!stack.empty()) all[stack.name] += stack.count;
        return all;
    }
    Creature& somebody = villager();
};

TEST_F(TradeTest, PricesStayAsTheyWereSet) {
    Prices& prices = folkmind.trade.prices;
    // Returns the price of one item at the default factor of a half, then the smallest and the
    // largest lot, or an empty string when the item isn't among the results.
    const auto lots = [&](const std::string& item, const std::string& currency, int budget) {
        for (const Buyable& ware : prices.get_items_for_currency_count(currency, budget))
            if (ware.price.item_name == item)
                return fmt::format("{:g} {} {}", ware.min_buyable_item_price, ware.min_buyable_item_count,
                                   ware.max_buyable_item_count);
        return std::string();
    };
    otto().inventory = {ItemStack("default:cobble", 99)};
    // Making offers must not write to the price table. Otto asks a whole lump for each cobble, far
    // above its listed price, and that minimum would show up in the lots below if it leaked into
    // the table.
    for (int i = 0; i < 100; ++i) trade(TraderStatus::casual);
    EXPECT_EQ(trader().sell_offers.at(0).price.at(0).count, trader().sell_offers.at(0).item.count);
    // A listed price of 0.1 becomes 0.05 at half. The smallest lot that costs a whole lump is 1 /
    // 0.05 = 20, and 10 lumps buy 200.
    EXPECT_EQ(lots("default:cobble", IRON, 10), "0.05 20 200") << "though he sells none for less than 1";
    EXPECT_EQ(lots("default:cobble", IRON, 5), "0.05 20 100");
    EXPECT_EQ(lots("default:pick_stone", IRON, 5), "");
    EXPECT_EQ(lots("vessels:drinking_glass", IRON, 5), "") << "there is none";
    EXPECT_EQ(prices.get("vessels:drinking_glass")->count, 1);

    for (const double count : {0.0, -1.0}) prices.add("default:apple", Tier::tier1, count);
    EXPECT_EQ(prices.get("default:apple")->count, 1);
    prices.update("default:dirt", Tier::tier3, 5);
    EXPECT_EQ(prices.get("default:dirt"), nullptr);
    // From here on the lowest tier is paid in apples. Dirt at 5 apples costs 2.5 at half, so 2
    // pieces make the whole price of 5, which is also the budget. Tree was priced before the
    // change and therefore isn't found under apples.
    prices.set_currency({"test:a", "A"}, {"test:b", "B"}, {"default:apple", "Apple"});
    prices.add("default:dirt", Tier::tier3, 5);
    EXPECT_EQ(lots("default:dirt", "default:apple", 5), "2.5 2 2");
    EXPECT_EQ(lots("default:tree", "default:apple", 5), "");
    EXPECT_TRUE(prices.is_item_currency("default:apple 7") && !prices.is_item_currency(IRON));
}

TEST_F(TradeTest, CasualOffersChangeEveryMinute) {
    folkmind.trade.prices.remove("default:cobble");
    otto().inventory[1] = {"default:apple", 90};
    trade(TraderStatus::casual);
    wait(30);
    trade(TraderStatus::casual);
    // Setting the same status again after 30 seconds must not start a second timer, or the offers
    // would change more often than once a minute.
    EXPECT_EQ(otto().execution.monitor.timer.size(), 1u);
    std::vector<int> changes;
    for (int second = 1; second <= 600; ++second) {
        const std::string before = offers(trader().sell_offers);
        wait(1, 0.5);
        // Offers are compared as text, so a redraw that happens to give the same offers doesn't
        // count as a change. That is why 8 changes are enough below, although 600 seconds have
        // room for 10.
        if (offers(trader().sell_offers) == before) continue;
        changes.push_back(second);
        for (const Offer& offer : trader().buy_offers) {
            const double price = folkmind.trade.prices.get(offer.item.name)->count;
            // Villagers pay half the listed price for the whole lot: 6 items listed at 1 bring 3.
            EXPECT_EQ(offer.price.at(0).count, offer.item.count * price / 2) << offer.item.to_text();
        }
    }
    EXPECT_GE(changes.size(), 8u);
    // The first change sets the phase, and the others must follow it by whole minutes. With no
    // changes the loop doesn't run, so `changes[0]` isn't read from an empty list.
    for (const int second : changes) EXPECT_EQ((second - changes[0]) % 60, 0) << second;
    trade(TraderStatus::none);
    wait(1);
    EXPECT_TRUE(otto().execution.monitor.timer.empty() && trader().buy_offers.empty() && trader().sell_offers.empty());
}

TEST_F(TradeTest, TradersDealInWhatIsOnTheirList) {
    // Returns the kinds of successive offers for an item, each made after the player has accepted the one before: b
    // when Otto buys, s when he sells, and - when there is no offer.
    const auto lists = [&](const SetTradeList::Item& item, int held, int count) {
        otto().inventory = {ItemStack(IRON, 99), ItemStack(item.name, held)};
        trader() = {};
        Npc he = folkmind.npc(somebody);
        he.execute(SetTradeList{{item}});
        trade(TraderStatus::trader);
        std::string made;
        for (; count > 0; --count) {
            const bool buys = !trader().buy_offers.empty(), sells = !trader().sell_offers.empty();
            made += buys ? 'b' : sells ? 's' : '-';
            if (!buys && !sells) {
                // Setting the status anew restarts the counts of what was bought and sold, so a
                // limit of 3 gives "bbb-bbb-". This round still uses up one of `count`.
                trade(TraderStatus::trader);
                continue;
            }
            // A fresh list with 90 pieces lets the player pay in every round, so a missing offer
            // is due to Otto and not to her.
            alice->inventory()->set_list("main", Inventory::List(32));
            alice->inventory()->add("main", {buys ? item.name : IRON, 90});
            folkmind.trade.show_dedicated_trade_formspec(he, *alice, buys ? OfferType::buy : OfferType::sell);
            // The list has a single item, so the first button is its offer. The press also raises
            // the count in the trade list and makes new offers, which the next round reads.
            engine.forms.submit(*alice, {{"price1", ""}});
        }
        return made;
    };
    EXPECT_EQ(lists({.name = "default:apple"}, 0, 8), "bbbbb-bb");
    EXPECT_EQ(lists({.name = "default:apple", .buy = 3}, 0, 8), "bbb-bbb-");
    EXPECT_EQ(lists({.name = "default:apple", .sell = 2}, 20, 7), "ss-ss-s");
    EXPECT_EQ(lists({.name = "default:apple"}, 20, 4), "s---");
    // He has 6 and keeps 4, so he sells twice. Restarting the counts brings no further offer,
    // because the stock is what holds him back.
    EXPECT_EQ(lists({.name = "default:apple", .sell = 9, .keep = 4}, 6, 4), "ss--");
    EXPECT_EQ(lists({.name = "default:dirt"}, 0, 2), "--") << "it has no price";

    // Thirteen wares, one more than the form has places for in its three rows of four. Items that
    // have a price but aren't registered are passed over, since the test needs wares that exist.
    trader() = {};
    otto().inventory = {};
    int slot = 0;
    for (const Price& price : folkmind.trade.prices.all())
        if (slot < 13 && engine.content.find(price.item_name) != nullptr) {
            otto().inventory[static_cast<std::size_t>(slot++)] = {price.item_name, 1};
            trader().trade_list[price.item_name] = {};
        }
    ASSERT_EQ(slot, 13);
    trade(TraderStatus::trader);
    EXPECT_EQ(trader().sell_offers.size(), 12u);
}

TEST_F(TradeTest, AllMovesOrNothing) {
    const Offer buy{.offer_type = OfferType::buy, .item = "default:apple 6", .price = {"default:iron_lump 3"}};
    // Apples appear twice in this price, so it takes 3 of them in all. A player with 2 could cover
    // either stack alone and must still be refused.
    const Offer sell = Offers::create_custom_sell_trade_offer("", "", "", "default:pick_steel",
                                                              {"default:apple 2", "default:tree", "default:apple"});
    // In the rows without a free slot, the goods handed over would leave one empty, but the trade
    // is refused all the same, since the room must be there beforehand.
    const struct {
        const Offer& offer;
        std::vector<ItemStack> has;
        int free;  // empty slots of the player
        const char* said;
        std::map<std::string, int> left;
    } rows[] = {
        {buy, {"default:apple 5"}, 9, "Looks like you don't have what I want to buy...", {{"default:apple", 5}}},
        {buy,
         {"default:apple 6"},
         0,
         "Looks like you can't get what I'm giving you for payment!",
         {{"default:apple", 6}}},
        {buy, {"default:apple 7"}, 9, "Thank you!", {{"default:apple", 1}, {IRON, 3}}},
        {sell,
         {"default:apple 2", "default:tree"},
         9,
         "Looks like you don't have what I'm asking for!",
         {{"default:apple", 2}, {"default:tree", 1}}},
        {sell,
         {"default:apple 3", "default:tree"},
         0,
         "Looks like you can't carry anything else...",
         {{"default:apple", 3}, {"default:tree", 1}}},
        {sell, {"default:apple 3", "default:tree"}, 9, "Thank you!", {{"default:pick_steel", 1}}},
    };
    for (const auto& row : rows) {
        Inventory& things = *alice->inventory();
        // Shrinking the list to nothing first drops what the row before has left.
        things.set_size("main", 0);
        things.set_size("main", static_cast<int>(row.has.size()) + row.free);
        for (const ItemStack& stack : row.has) things.add("main", stack);
        const auto before = otto().inventory;
        Npc he = folkmind.npc(somebody);
        const bool traded = folkmind.trade.perform_trade(he, *alice, row.offer);
        EXPECT_EQ(told(), std::string("Otto: ") + row.said);
        EXPECT_EQ(belongings(*alice), row.left) << row.said;
        // Otto's slots must change exactly when the trade is reported as done, so a refusal may
        // not leave him with half of it.
        EXPECT_EQ(otto().inventory == before, !traded) << row.said;
    }
}

TEST_F(TradeTest, NewWaresTakeThePlaceOfTheLastOnes) {
    const InventoryPutMultiple wares{{{.name = "default:apple", .count = 5}, {.name = "default:wood", .count = 2}}};
    otto().inventory[1] = "default:apple 99";
    otto().inventory[2] = "default:apple 7";
    // If the wares were added to the old ones, the second day would already show 10 apples and 4
    // wood.
    for (int day = 0; day < 3; ++day) {
        Npc he = folkmind.npc(somebody);
        he.execute(wares);
        EXPECT_EQ(inventory_contains(otto(), "default:apple")->count, 5);
        EXPECT_EQ(inventory_contains(otto(), "default:wood")->count, 2);
    }
}

// Players send random fields from near and far. Items only move as an open form has offered.
TEST_F(TradeTest, OnlyOpenOffersMoveAnything) {
    Player& bob = *join("bob");
    Random dice(1);
    const std::vector<const char*> buttons = {"yes_option", "no_option", "price1", "price2", "price3", "item1", "opt1",
                                              "opt2",       "opt3",      "opt4",   "exit",   "quit",   "main"};
    trader().trade_list = {{"default:apple", {}}, {"default:tree", {}}};
    int trades = 0;
    for (int i = 0; i < 10'000; ++i) {
        Player& player = dice.one_in(2) ? bob : *alice;
        player.inventory()->set_list("main", Inventory::List(32));
        player.inventory()->add("main", "default:apple 9");
        player.inventory()->add("main", "default:iron_lump 50");
        // In the other half of the rounds no form is opened, so the fields meet a form from an
        // earlier round or none at all. Otto's state and the player's place are reset here because
        // earlier rounds may have changed them.
        if (dice.one_in(2)) {
            somebody.state = "stand";
            player.set_position({0, FLOOR, 0});
            const OfferType type = dice.one_in(2) ? OfferType::buy : OfferType::sell;
            Npc he = folkmind.npc(somebody);
            switch (dice.between(1, 3)) {
                case 1: engine.player_actions.click(player, somebody); break;
                case 2:
                    trade(TraderStatus::casual);
                    folkmind.trade.show_trade_offer_formspec(he, player, type);
                    break;
                default: trade(TraderStatus::trader); folkmind.trade.show_dedicated_trade_formspec(he, player, type);
            }
        }
        const bool away = dice.one_in(10), dead = dice.one_in(10);
        if (away) player.set_position({0, FLOOR, 40});
        if (dead) somebody.state = "die";
        // The text is copied before the fields are submitted, because a press can close the form
        // or put another in its place.
        const Forms::Open* const open = engine.forms.open(player.name());
        const std::string form = open == nullptr ? "" : open->text;
        const auto before = belongings(player), others = belongings(&player == alice ? bob : *alice);
        told();
        Fields fields;
        for (int n = dice.between(1, 3); n > 0; --n) fields[dice.pick(buttons)] = "true";
        engine.forms.submit(player, fields);
        const auto after = belongings(player);
        EXPECT_EQ(belongings(&player == alice ? bob : *alice), others);
        const bool thanked = told().find("Otto: Thank you!") != std::string::npos;
        // Thanks and moved items must come together: neither a silent move nor thanks for nothing
        // is accepted.
        EXPECT_EQ(after != before, thanked);
        if (!thanked) continue;
        ++trades;
        // Payment buttons have names that begin with "price", so a trade must come from a form
        // that showed one, and an item whose count differs must be named in that form.
        EXPECT_TRUE(!away && !dead && form.find("price") != std::string::npos) << form;
        for (const auto& [name, count] : after)
            EXPECT_TRUE((before.contains(name) && before.at(name) == count) || form.find(name) != std::string::npos);
    }
    // Without a fair number of trades, the checks after `continue` would pass by hardly ever
    // running.
    EXPECT_GT(trades, 100);
}

}  // namespace
}  // namespace hearthvale
