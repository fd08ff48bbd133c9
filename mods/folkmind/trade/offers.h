#pragma once

#include "mods/folkmind/mind/mind.h"
#include "mods/folkmind/trade/prices.h"

namespace hearthvale {

// The offers that villagers make to players. A casual trader buys one item and sells another, a dedicated trader deals
// in all items of his trade list, and any villager may also have custom trades.
class Offers {
public:
    Offers(const Registry& content, Random& random, const Prices& prices)
        : content_(content), random_(random), prices_(prices) {}

    TraderStatus get_random_trade_status() const;
    void set_trading_status(Mind& self, TraderStatus status) const;
    // Replaces the offers of a villager by new ones that fit his trader status.
    void generate_trade_offers_by_status(Villager& self) const;
    // Returns an offer for a villager's `custom_trades`. If it is the only one, he introduces it with `option_prompt`.
    static Offer create_custom_sell_trade_offer(const std::string& option_prompt, const std::string& dialogue_prompt,
                                                const std::string& button_prompt, const ItemStack& item,
                                                const std::vector<ItemStack>& payments);

private:
    std::vector<ItemStack> get_currencies_in_inventory(const Villager& self) const;
    // Returns everything that a villager would buy with one of the currencies that he has.
    std::vector<Buyable> wanted(const Villager& self) const;
    std::optional<Offer> get_casual_trade_offer(const Villager& self, OfferType offer_type) const;
    void add_dedicated_trade_offers(Villager& self) const;
    static Offer create_buy_offer(const Buyable& ware, int count);
    std::optional<Offer> create_sell_offer(const std::string& item, int count) const;

    const Registry& content_;
    Random& random_;
    const Prices& prices_;
};

// ---- Instructions

void register_offers(Skills& skills, const Offers& offers);

struct ChangeTraderStatus {
    static constexpr const char* NAME = "folkmind:trade:change_trader_status";
    TraderStatus status = TraderStatus::none;
    static void fields(auto& r, auto&& field) { field("status", r.status); }
    void run(Mind& self, const Offers& offers) const;
};

// An instruction that sets the entries of these items in the villager's trade list, and keeps all others.
struct SetTradeList {
    static constexpr const char* NAME = "folkmind:trade:set_trade_list";
    struct Item {
        std::string name;
        std::optional<int> buy, sell, keep;
        static void fields(auto& r, auto&& field) {
            field("name", r.name);
            field("buy", r.buy);
            field("sell", r.sell);
            field("keep", r.keep);
        }
    };
    std::vector<Item> items;
    static void fields(auto& r, auto&& field) { field("items", r.items); }
    void run(Mind& self) const;
};

}  // namespace hearthvale
