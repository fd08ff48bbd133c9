// What villagers offer to buy and to sell.
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/inventory.h"

namespace hearthvale {
namespace {

constexpr std::size_t MOST_OFFERS = 12;  // of a kind: what a form has room for
constexpr int DEDICATED_MAX_BUY_AMOUNT = 5;

}  // namespace

TraderStatus Trading::get_random_trade_status() const {
    const int drawn = folkmind_.engine.random.between(1, 10);
    // 1 and 2 give none, 3 to 7 casual, 8 to 10 trader: 20, 50 and 30 percent.
    return drawn <= 2 ? TraderStatus::none : drawn <= 7 ? TraderStatus::casual : TraderStatus::trader;
}

// Replaces all former offers. With the status none both lists stay empty; a casual trader gets at
// most one offer of each kind.
void Trading::generate_trade_offers_by_status(Villager& self) const {
    TraderData& trader = self.trader_data;
    trader.buy_offers.clear();
    trader.sell_offers.clear();
    if (trader.trader_status == TraderStatus::casual) {
        if (const auto offer = get_casual_trade_offer(self, OfferType::buy)) trader.buy_offers = {*offer};
        if (const auto offer = get_casual_trade_offer(self, OfferType::sell)) trader.sell_offers = {*offer};
    }
    if (trader.trader_status == TraderStatus::trader) add_dedicated_trade_offers(self);
}

std::vector<ItemStack> Trading::get_currencies_in_inventory(const Villager& self) const {
    std::vector<ItemStack> held;
    // At most one stack for each tier; a tier he doesn't hold is left out.
    for (const Tier tier : {Tier::tier3, Tier::tier2, Tier::tier1})
        if (const ItemStack* const money = inventory_contains(self, prices.get_currency_itemstring(tier)))
            held.push_back(*money);
    return held;
}

// What he can pay for with one of his currencies. The currency is drawn anew at each call, so two
// calls in a row can give different wares; without money there are none.
std::vector<Buyable> Trading::wanted(const Villager& self) const {
    const std::vector<ItemStack> held = get_currencies_in_inventory(self);
    if (held.empty()) return {};
    const ItemStack& money = folkmind_.engine.random.pick(held);
    return prices.get_items_for_currency_count(money.name, money.count);
}

std::optional<Offer> Trading::get_casual_trade_offer(const Villager& self, OfferType offer_type) const {
    Random& random = folkmind_.engine.random;
    if (offer_type == OfferType::buy) {
        const std::vector<Buyable> wares = wanted(self);
        if (wares.empty()) return {};
        const Buyable& ware = random.pick(wares);
        const int lot = ware.min_buyable_item_count;
        // A whole number of lots: with a lot of 4 and a maximum of 10, 10 / 4 is 2, so he asks for
        // 4 or 8. The lot has to be at least 1 and no larger than the maximum.
        return create_buy_offer(ware, lot * random.between(1, ware.max_buyable_item_count / lot));
    }
    std::vector<ItemStack> wares;
    for (const ItemStack& stack : self.inventory)
        if (!stack.empty() && !prices.is_item_currency(stack)) wares.push_back(stack);
    if (wares.empty()) return {};
    const ItemStack& ware = random.pick(wares);
    // Any part of the stack up to the whole. There is still no offer when the thing has no price.
    return create_sell_offer(ware.name, random.between(1, ware.count));
}

// He buys what he doesn't have, and sells what he has. What he has bought he goes on buying.
void Trading::add_dedicated_trade_offers(Villager& self) const {
    TraderData& trader = self.trader_data;
    for (auto& [item, entry] : trader.trade_list) {
        // Each entry adds at most one offer, so checking before each keeps both lists within the
        // limit. As soon as one is full, the remaining entries are passed over for both kinds.
        if (std::max(trader.buy_offers.size(), trader.sell_offers.size()) >= MOST_OFFERS) return;
        const ItemStack* const held = inventory_contains(self, item);
        // The last offer decides along with what he holds. Held and not last bought: sell. Not
        // last sold otherwise: buy, even if he holds some by now. Last sold and no longer held:
        // neither.
        if (held != nullptr && entry.last_offer_type != OfferType::buy) {
            // Without a limit of its own, a thing is sold once.
            if (entry.item_sold_count && *entry.item_sold_count >= entry.max_item_sell_count.value_or(0)) {
                // Reaching the limit costs him this round: no offer is made, and the count starts
                // again from 0.
                entry.item_sold_count = 0;
            } else if (!entry.amount_to_keep || *entry.amount_to_keep < held->count) {
                // One at a time, and only while he holds more than he keeps: with 5 to keep, a
                // stack of 6 is offered and one of 5 is not.
                if (const auto offer = create_sell_offer(item, 1)) trader.sell_offers.push_back(*offer);
                entry.last_offer_type = OfferType::sell;
            }
        } else if (entry.last_offer_type != OfferType::sell) {
            const std::vector<Buyable> wares = wanted(self);
            const auto ware = std::find_if(wares.begin(), wares.end(),
                                           [&](const Buyable& known) { return known.price.item_name == item; });
            // The currency drawn for this entry can't buy it. Another draw may, so the entry stays
            // as it is.
            if (ware == wares.end()) continue;
            const int limit = entry.max_item_buy_count.value_or(DEDICATED_MAX_BUY_AMOUNT);
            if (entry.item_bought_count && *entry.item_bought_count >= limit) {
                // As with selling, a full count skips one round and starts again.
                entry.item_bought_count = 0;
            } else {
                // The smallest lot, where a casual trader may ask for several.
                trader.buy_offers.push_back(create_buy_offer(*ware, ware->min_buyable_item_count));
                entry.last_offer_type = OfferType::buy;
            }
        }
    }
}

Offer Trading::create_buy_offer(const Buyable& ware, int count) {
    // The price is for one item and is rounded only after multiplying: 3 items at 0.5 make 1.5, so
    // he pays 2.
    const auto payment = static_cast<int>(std::lround(ware.min_buyable_item_price * count));
    return {.offer_type = OfferType::buy, .item = {ware.price.item_name, count}, .price = {{ware.price.tier, payment}}};
}

// For the full price, and nothing costs less than 1.
std::optional<Offer> Trading::create_sell_offer(const std::string& item, int count) const {
    const Price* const price = prices.get(item);
    // A trade list may name things without a price or unknown to the engine; they get no offer.
    if (price == nullptr || folkmind_.engine.content.find(item) == nullptr) return {};
    // The minimum holds for each item, before multiplying: 3 items at 0.25 cost 3, not 1.
    const auto payment = static_cast<int>(std::lround(std::max(1.0, price->count) * count));
    return Offer{.offer_type = OfferType::sell, .item = {item, count}, .price = {{price->tier, payment}}};
}

// Takes the payments as given, without looking at the price table, and there may be several.
Offer Trading::create_custom_sell_trade_offer(const std::string& option_prompt, const std::string& dialogue_prompt,
                                              const std::string& button_prompt, const ItemStack& item,
                                              const std::vector<ItemStack>& payments) {
    return {OfferType::sell, item, payments, option_prompt, dialogue_prompt, button_prompt};
}

}  // namespace hearthvale
