#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/content/registry.h"

namespace hearthvale {

// The currencies of villagers, from the most valuable to the least.
enum class Tier { tier1, tier2, tier3 };

struct Currency {
    std::string item_name;
    std::string name;  // the name that players read
};

struct Price {
    std::string item_name;
    std::string tier;  // the item in which the price is paid
    double count = 0;  // how many of them one item costs

    static void fields(auto& r, auto&& field) {
        field("item_name", r.item_name);
        field("tier", r.tier);
        field("count", r.count);
    }
};

// How many of an item can be bought with a certain budget. Items are bought in lots, to make the price a whole number
// if possible.
struct Buyable {
    Price price;
    double min_buyable_item_price = 0;  // of one item
    int min_buyable_item_count = 0;     // items in the smallest lot
    int max_buyable_item_count = 0;     // items in the largest lot, a multiple of the smallest
};

// The prices of items for villagers. Any package may change them.
class Prices {
public:
    explicit Prices(const Registry& content);

    // Returns the prices in the order in which they were added.
    const std::vector<Price>& all() const { return prices_; }
    const Price* get(const std::string& item_name) const;  // null when the item has no price
    // Both functions do nothing when `count` isn't above 0. `add` also replaces the price that an item already has.
    void add(const std::string& item_name, Tier tier, double count);
    void update(const std::string& item_name, Tier tier, double count);  // does nothing when the item has no price
    void remove(const std::string& item_name);

    // Returns the existing items whose price is in this currency and not above `budget`. Villagers only pay the part
    // `price_factor` of it, by default half.
    std::vector<Buyable> get_items_for_currency_count(const std::string& currency, int budget,
                                                      double price_factor = 0.5) const;

    // Items that already have a price keep it in the former currencies.
    void set_currency(const Currency& tier1, const Currency& tier2, const Currency& tier3);
    const std::string& get_currency_name(Tier tier) const { return currency(tier).name; }
    const std::string& get_currency_itemstring(Tier tier) const { return currency(tier).item_name; }
    bool is_item_currency(const ItemStack& item) const;

private:
    const Currency& currency(Tier tier) const { return currencies_[static_cast<std::size_t>(tier)]; }

    const Registry& content_;
    std::array<Currency, 3> currencies_{{{"default:gold_lump", "Gold lump"},
                                         {"default:copper_lump", "Copper lump"},
                                         {"default:iron_lump", "Iron lump"}}};
    std::vector<Price> prices_;
};

}  // namespace hearthvale
