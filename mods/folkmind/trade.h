#pragma once

#include "mods/folkmind/prices.h"
#include "mods/folkmind/villager.h"

namespace hearthvale {

class FolkMind;
class Npc;
class Player;

// Trading with players. He who trades casually buys one thing and sells another, a dedicated trader deals in all that
// stands in his trade list, and anybody may have custom trades beside that.
class Trading {
public:
    // Registers the dialogues that lead to the forms.
    explicit Trading(FolkMind& folkmind);

    Prices prices;

    // ---- Offers, of which a villager has those of his status until they are made anew

    TraderStatus get_random_trade_status() const;
    void generate_trade_offers_by_status(Villager& self) const;
    // For his `custom_trades`. With a single one, he speaks to players with the first prompt.
    static Offer create_custom_sell_trade_offer(const std::string& option_prompt, const std::string& dialogue_prompt,
                                                const std::string& button_prompt, const ItemStack& item,
                                                const std::vector<ItemStack>& payments);

    // ---- Forms. What is agreed in one is what it showed, also when he has new offers since.

    // The one thing that he buys or sells.
    void show_trade_offer_formspec(Npc& self, Player& player, OfferType offer_type) const;
    void show_dedicated_trade_formspec(Npc& self, Player& player, OfferType offers_type) const;
    void show_custom_trade_offer(Npc& self, Player& player, const Offer& offer) const;

    // All of it moves, or nothing, and the player hears why. Of the villager it isn't asked whether he can pay.
    bool perform_trade(Npc& self, Player& player, const Offer& offer) const;

private:
    std::vector<ItemStack> get_currencies_in_inventory(const Villager& self) const;
    // All that he would buy with one of the currencies that he has.
    std::vector<Buyable> wanted(const Villager& self) const;
    std::optional<Offer> get_casual_trade_offer(const Villager& self, OfferType offer_type) const;
    void add_dedicated_trade_offers(Villager& self) const;
    static Offer create_buy_offer(const Buyable& ware, int count);
    std::optional<Offer> create_sell_offer(const std::string& item, int count) const;

    void show_single_offer(Npc& self, Player& player, const std::string& form, const std::string& text,
                           const Offer& offer) const;

    FolkMind& folkmind_;
};

}  // namespace hearthvale
