#pragma once

#include "mods/folkmind/mind/npc.h"
#include "mods/folkmind/trade/offers.h"

namespace hearthvale {

class Dialogues;
class Engine;
class Player;
class Talk;

// The trades of villagers with players. A player who accepts an offer in a form gets the offer that the form showed,
// even if the villager has made new offers since.
class Trading {
public:
    // Registers the dialogues that lead to the forms.
    Trading(Engine& engine, Dialogues& dialogue, Talk& talk);

    Prices prices;
    const Offers offers;

    // Shows the one offer that a casual trader has for buying or selling.
    void show_trade_offer_formspec(Npc& self, Player& player, OfferType offer_type) const;
    void show_dedicated_trade_formspec(Npc& self, Player& player, OfferType offers_type) const;
    void show_custom_trade_offer(Npc& self, Player& player, const Offer& offer) const;

    // Exchanges all items of an offer, or none, in which case the player is told why. The villager can always pay, even
    // with items that he doesn't have.
    bool perform_trade(Npc& self, Player& player, const Offer& offer) const;

private:
    void show_single_offer(Npc& self, Player& player, const std::string& form, const std::string& text,
                           const Offer& offer) const;

    Engine& engine_;
    Talk& talk_;
};

}  // namespace hearthvale
