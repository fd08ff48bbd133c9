#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/content/registry.h"

namespace hearthvale {

// What villagers take for money, from the most valuable to the least.
enum class Tier { tier1, tier2, tier3 };

struct Currency {
    std::string string;  // the item
    std::string name;    // as players read it
};

struct Price {
    std::string item_name;
    std::string tier;  // the item that is paid with
    double count = 0;  // so many of it for one

    static void fields(auto& r, auto&& field) {
        field("item_name", r.item_name);
        field("tier", r.tier);
        field("count", r.count);
    }
};

// How somebody with a certain budget buys a thing. What a lot costs is a whole number.
struct Buyable {
    Price price;
    double min_buyable_item_price = 0;  // that of one
    int min_buyable_item_count = 0;     // the smallest lot
    int max_buyable_item_count = 0;     // the largest, a multiple of it
};

// What things are worth to villagers. Any package may change it.
class Prices {
public:
    explicit Prices(const Registry& content);

    // In the order in which they were added.
    const std::vector<Price>& all() const { return prices_; }
    const Price* get(const std::string& item_name) const;  // null when it has none
    // Both refuse a price that isn't above 0. Who has one gets another.
    void add(const std::string& item_name, Tier tier, double count);
    void update(const std::string& item_name, Tier tier, double count);  // only where there is one
    void remove(const std::string& item_name);

    // Of things that exist. Villagers pay half of what they are worth.
    std::vector<Buyable> get_items_for_currency_count(const std::string& currency, int budget,
                                                      double price_factor = 0.5) const;

    // What has a price keeps it, in the money of before.
    void set_currency(const Currency& tier1, const Currency& tier2, const Currency& tier3);
    const std::string& get_currency_name(Tier tier) const { return currency(tier).name; }
    const std::string& get_currency_itemstring(Tier tier) const { return currency(tier).string; }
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
