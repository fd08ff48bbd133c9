#pragma once

#include "mods/folkmind/mind/npc.h"
#include "mods/folkmind/trade/offers.h"

namespace hearthvale {

class Player;

// Trading with players. A deal that is agreed in a form is the one that the form showed, also when the villager has new
// offers since.
class Trading {
public:
    // Registers the dialogues that lead to the forms.
    explicit Trading(FolkMind& folkmind);

    Prices prices;
    const Offers offers;

    // Shows the one thing that a villager who trades casually buys or sells.
    void show_trade_offer_formspec(Npc& self, Player& player, OfferType offer_type) const;
    void show_dedicated_trade_formspec(Npc& self, Player& player, OfferType offers_type) const;
    void show_custom_trade_offer(Npc& self, Player& player, const Offer& offer) const;

    // All items move, or none, and the player hears why. The villager always can pay.
    bool perform_trade(Npc& self, Player& player, const Offer& offer) const;

private:
    void show_single_offer(Npc& self, Player& player, const std::string& form, const std::string& text,
                           const Offer& offer) const;

    FolkMind& folkmind_;
};

}  // namespace hearthvale
