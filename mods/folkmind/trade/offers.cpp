/*
 * Makes the buy and sell offers of villagers from what they carry, the price list and chance, and
 * stores them in their trader data. A change of status sets or stops the timer for casual offers
 * and then makes new offers at once; the timer later does the same through
 * generate_trade_offers_by_status. Buy offers start from the money that the villager holds, sell
 * offers from his goods. Offers are thrown away each time, while the entries of the trade list
 * remember the last direction and the counts from one round to the next.
 */
#include "mods/folkmind/trade/offers.h"

#include "mods/folkmind/hands/inventory.h"

namespace hearthvale {
namespace {

constexpr std::size_t MOST_OFFERS = 12;  // to buy or to sell: a form has no room for more
constexpr int DEDICATED_MAX_BUY_AMOUNT = 5;

constexpr const char* CASUAL_OFFERS = "folkmind:trade:casual_offer_regeneration";
constexpr double CASUAL_OFFERS_LAST = 60;  // seconds

}  // namespace

// Of the numbers 1 to 10, two give none, five casual and three trader.
TraderStatus Offers::get_random_trade_status() const {
    const int drawn = random_.between(1, 10);
    return drawn <= 2 ? TraderStatus::none : drawn <= 7 ? TraderStatus::casual : TraderStatus::trader;
}

void Offers::set_trading_status(Mind& self, TraderStatus status) const {
    // The status has to be stored first, because the new offers are made according to it.
    self.villager.trader_data.trader_status = status;
    if (status == TraderStatus::casual)
        // This also restarts a timer that was stopped.
        self.villager.execution.monitor.timer[CASUAL_OFFERS] = {.interval = CASUAL_OFFERS_LAST};
    else
        self.stop_timer(CASUAL_OFFERS);
    generate_trade_offers_by_status(self.villager);
}

// Both lists are emptied first, so a villager with status none ends up without offers. Custom
// trades stay as they are.
void Offers::generate_trade_offers_by_status(Villager& self) const {
    TraderData& trader = self.trader_data;
    trader.buy_offers.clear();
    trader.sell_offers.clear();
    if (trader.trader_status == TraderStatus::casual) {
        if (const auto offer = get_casual_trade_offer(self, OfferType::buy)) trader.buy_offers = {*offer};
        if (const auto offer = get_casual_trade_offer(self, OfferType::sell)) trader.sell_offers = {*offer};
    }
    if (trader.trader_status == TraderStatus::trader) add_dedicated_trade_offers(self);
}

std::vector<ItemStack> Offers::get_currencies_in_inventory(const Villager& self) const {
    std::vector<ItemStack> held;
    for (const Tier tier : {Tier::tier3, Tier::tier2, Tier::tier1})
        if (const ItemStack* const money = inventory_contains(self, prices_.get_currency_itemstring(tier)))
            held.push_back(*money);
    return held;
}

// Spends only one currency, drawn anew at each call, with the count of the stack found as the
// budget. A villager with several currencies may therefore want different things from call to
// call.
std::vector<Buyable> Offers::wanted(const Villager& self) const {
    const std::vector<ItemStack> held = get_currencies_in_inventory(self);
    if (held.empty()) return {};
    const ItemStack& money = random_.pick(held);
    return prices_.get_items_for_currency_count(money.name, money.count);
}

std::optional<Offer> Offers::get_casual_trade_offer(const Villager& self, OfferType offer_type) const {
    if (offer_type == OfferType::buy) {
        const std::vector<Buyable> wares = wanted(self);
        if (wares.empty()) return {};
        const Buyable& ware = random_.pick(wares);
        const int lot = ware.min_buyable_item_count;
        // The maximum is a multiple of the lot, so the division is exact. With a lot of 10 and a
        // maximum of 50 he asks for 10, 20, 30, 40 or 50.
        return create_buy_offer(ware, lot * random_.between(1, ware.max_buyable_item_count / lot));
    }
    std::vector<ItemStack> wares;
    for (const ItemStack& stack : self.inventory)
        if (!stack.empty() && !prices_.is_item_currency(stack)) wares.push_back(stack);
    if (wares.empty()) return {};
    // The draw is among stacks, so an item in two stacks is twice as likely. If the drawn item has
    // no price, there is no sell offer this round.
    const ItemStack& ware = random_.pick(wares);
    return create_sell_offer(ware.name, random_.between(1, ware.count));
}

// A dedicated trader offers to sell the items that he has, and to buy those that he doesn't have. Once he has offered
// to buy an item, he never sells it, and the other way round.
void Offers::add_dedicated_trade_offers(Villager& self) const {
    TraderData& trader = self.trader_data;
    for (auto& [item, entry] : trader.trade_list) {
        // The map goes by item name, and one full list ends the round for both, so later items
        // have to wait until earlier ones make no offer.
        if (std::max(trader.buy_offers.size(), trader.sell_offers.size()) >= MOST_OFFERS) return;
        const ItemStack* const held = inventory_contains(self, item);
        // An item last offered for sale that he no longer has fits neither branch and gets no
        // offer until he has it again.
        if (held != nullptr && entry.last_offer_type != OfferType::buy) {
            // An item without a `max_item_sell_count` is sold only once.
            if (entry.item_sold_count && *entry.item_sold_count >= entry.max_item_sell_count.value_or(0)) {
                entry.item_sold_count = 0;
            } else if (!entry.amount_to_keep || *entry.amount_to_keep < held->count) {
                if (const auto offer = create_sell_offer(item, 1)) trader.sell_offers.push_back(*offer);
                entry.last_offer_type = OfferType::sell;
            }
        } else if (entry.last_offer_type != OfferType::sell) {
            const std::vector<Buyable> wares = wanted(self);
            const auto ware = std::find_if(wares.begin(), wares.end(),
                                           [&](const Buyable& known) { return known.price.item_name == item; });
            // He can't afford the item, or drew another currency. The entry is unchanged, so a
            // later round can still offer it.
            if (ware == wares.end()) continue;
            const int limit = entry.max_item_buy_count.value_or(DEDICATED_MAX_BUY_AMOUNT);
            if (entry.item_bought_count && *entry.item_bought_count >= limit) {
                entry.item_bought_count = 0;
            } else {
                trader.buy_offers.push_back(create_buy_offer(*ware, ware->min_buyable_item_count));
                entry.last_offer_type = OfferType::buy;
            }
        }
    }
}

Offer Offers::create_buy_offer(const Buyable& ware, int count) {
    // The price is for one item: 30 items at 0.1 cost 3.
    const auto payment = static_cast<int>(std::lround(ware.min_buyable_item_price * count));
    return {.offer_type = OfferType::buy, .item = {ware.price.item_name, count}, .price = {{ware.price.tier, payment}}};
}

// Villagers sell items for their full price, but never for less than 1 each.
std::optional<Offer> Offers::create_sell_offer(const std::string& item, int count) const {
    const Price* const price = prices_.get(item);
    if (price == nullptr || content_.find(item) == nullptr) return {};
    // Three items at 0.1 cost 3, since each counts as at least 1. The product stays a double until
    // it is compared, because converting a number too large for an int is undefined.
    const double payment = std::round(std::max(1.0, price->count) * count);
    if (payment > std::numeric_limits<int>::max()) return {};
    return Offer{
        .offer_type = OfferType::sell, .item = {item, count}, .price = {{price->tier, static_cast<int>(payment)}}};
}

Offer Offers::create_custom_sell_trade_offer(const std::string& option_prompt, const std::string& dialogue_prompt,
                                             const std::string& button_prompt, const ItemStack& item,
                                             const std::vector<ItemStack>& payments) {
    // These values go by position, so they must follow the order of the fields in Offer.
    return {OfferType::sell, item, payments, option_prompt, dialogue_prompt, button_prompt};
}

// ---- Instructions

void ChangeTraderStatus::run(Mind& self, const Offers& offers) const { offers.set_trading_status(self, status); }

void SetTradeList::run(Mind& self) const {
    for (const Item& item : items)
        self.villager.trader_data.trade_list[item.name] = {
            .max_item_buy_count = item.buy, .max_item_sell_count = item.sell, .amount_to_keep = item.keep};
}

void register_offers(Skills& skills, const Offers& offers) {
    skills.instructions.add<ChangeTraderStatus>(offers);
    skills.instructions.add<SetTradeList>();
    // The callback keeps a reference to `offers`, which must outlive the timer.
    skills.register_timer(CASUAL_OFFERS, CASUAL_OFFERS_LAST, [&offers](Mind& self, const Value&) {
        offers.generate_trade_offers_by_status(self.villager);
        return Value();
    });
}

}  // namespace hearthvale
