#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/describe.h"
#include "engine/base/item_stack.h"

// What is stored of a villager's trades.
namespace hearthvale {

enum class TraderStatus { none, casual, trader };
inline std::string_view enum_name(TraderStatus status) { return pick_name(status, {"none", "casual", "trader"}); }

enum class OfferType { buy, sell };  // the villager buys, or sells
inline std::string_view enum_name(OfferType type) { return pick_name(type, {"buy", "sell"}); }

struct Offer {
    OfferType offer_type = OfferType::buy;
    ItemStack item;
    std::vector<ItemStack> price;
    // Only for custom trades: what the villager says before he makes the offer, what he says with it, and the text of
    // the buttons with which the player asks for the offer and accepts it.
    std::string option_prompt, dialogue_prompt, button_prompt;

    static void fields(auto& r, auto&& field) {
        field("offer_type", r.offer_type);
        field("item", r.item);
        field("price", r.price);
        field("option_prompt", r.option_prompt);
        field("dialogue_prompt", r.dialogue_prompt);
        field("button_prompt", r.button_prompt);
    }
};

// How a dedicated trader deals in one kind of item. The four counts are numbers of trades, even when several items are
// traded at once.
struct TradeListEntry {
    std::optional<int> max_item_buy_count, max_item_sell_count;
    std::optional<int> amount_to_keep;  // he only sells while he has more items than this
    std::optional<int> item_bought_count, item_sold_count;
    std::optional<OfferType> last_offer_type;

    static void fields(auto& r, auto&& field) {
        field("max_item_buy_count", r.max_item_buy_count);
        field("max_item_sell_count", r.max_item_sell_count);
        field("amount_to_keep", r.amount_to_keep);
        field("item_bought_count", r.item_bought_count);
        field("item_sold_count", r.item_sold_count);
        field("last_offer_type", r.last_offer_type);
    }
};

struct TraderData {
    TraderStatus trader_status = TraderStatus::none;
    std::vector<Offer> buy_offers, sell_offers;
    std::map<std::string, TradeListEntry> trade_list;  // by item
    std::vector<Offer> custom_trades;

    // Returns the offers of a type. An older record may hold an empty offer where there is none; these are left out.
    std::vector<Offer> offers(OfferType type) const {
        std::vector<Offer> offers = type == OfferType::buy ? buy_offers : sell_offers;
        std::erase_if(offers, [](const Offer& offer) { return offer.item.empty(); });
        return offers;
    }

    static void fields(auto& r, auto&& field) {
        field("trader_status", r.trader_status);
        field("buy_offers", r.buy_offers);
        field("sell_offers", r.sell_offers);
        field("trade_list", r.trade_list);
        field("custom_trades", r.custom_trades);
    }
};

}  // namespace hearthvale
