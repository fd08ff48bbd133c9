/*
 * Keeps a list of what items cost, each in one of three currencies, and works out how many of them
 * a given amount of money buys. The list starts with a fixed table and can be changed item by
 * item. Changes go through add and update, which keep one entry for each item and accept only
 * prices above 0.
 */
#include "mods/folkmind/trade/prices.h"

#include <algorithm>
#include <cmath>

namespace hearthvale {
namespace {

// `count` is the price of a single item, so 0.1 means ten items for one piece of the currency.
constexpr struct {
    const char* item_name;
    Tier tier;
    double count;
} USUAL[] = {
    {"default:cobble", Tier::tier3, 0.1},
    {"flowers:geranium", Tier::tier3, 0.5},
    {"default:apple", Tier::tier3, 1},
    {"vessels:drinking_glass", Tier::tier3, 1},
    {"default:tree", Tier::tier3, 2},
    {"flowers:rose", Tier::tier3, 2},
    {"flowers:dandelion_yellow", Tier::tier3, 2},
    {"flowers:dandelion_white", Tier::tier3, 2},
    {"default:stone", Tier::tier3, 2},
    {"farming:seed_cotton", Tier::tier3, 3},
    {"farming:seed_wheat", Tier::tier3, 3},
    {"default:clay_lump", Tier::tier3, 3},
    {"default:wood", Tier::tier3, 3},
    {"mobs:meat_raw", Tier::tier3, 4},
    {"flowers:chrysanthemum_green", Tier::tier3, 4},
    {"default:sapling", Tier::tier3, 5},
    {"mobs:meat", Tier::tier3, 5},
    {"mobs:leather", Tier::tier3, 6},
    {"default:sword_stone", Tier::tier3, 6},
    {"default:shovel_stone", Tier::tier3, 6},
    {"default:axe_stone", Tier::tier3, 6},
    {"farming:hoe_stone", Tier::tier3, 6},
    {"default:pick_stone", Tier::tier3, 7},
    {"bucket:bucket_empty", Tier::tier3, 10},
    {"farming:cotton", Tier::tier3, 15},
    {"farming:bread", Tier::tier3, 20},
    {"default:mese_crystal", Tier::tier1, 45},
    {"default:diamond", Tier::tier1, 90},
    {"folkmind:marriage_ring", Tier::tier1, 100},
};

constexpr double ROUNDING = 1e-9;   // tolerance for fractions such as 0.1
constexpr double MOST_ITEMS = 1e9;  // in a lot

}  // namespace

Prices::Prices(const Registry& content) : content_(content) {
    for (const auto& row : USUAL) add(row.item_name, row.tier, row.count);
}

// The pointer leads into the list, so it must not be kept across a later add or remove.
const Price* Prices::get(const std::string& item_name) const {
    const auto found =
        std::find_if(prices_.begin(), prices_.end(), [&](const Price& price) { return price.item_name == item_name; });
    return found == prices_.end() ? nullptr : &*found;
}

void Prices::add(const std::string& item_name, Tier tier, double count) {
    if (get(item_name) != nullptr) return update(item_name, tier, count);
    if (count > 0) prices_.push_back({item_name, get_currency_itemstring(tier), count});
}

// An unknown item or a price of 0 or less changes nothing.
void Prices::update(const std::string& item_name, Tier tier, double count) {
    for (Price& price : prices_)
        if (price.item_name == item_name && count > 0) price = {item_name, get_currency_itemstring(tier), count};
}

void Prices::remove(const std::string& item_name) {
    std::erase_if(prices_, [&](const Price& price) { return price.item_name == item_name; });
}

std::vector<Buyable> Prices::get_items_for_currency_count(const std::string& currency, int budget,
                                                          double price_factor) const {
    std::vector<Buyable> buyable;
    for (const Price& price : prices_) {
        if (price.tier != currency || price.count > budget || content_.find(price.item_name) == nullptr) continue;
        const double each = price.count * price_factor;
        // Fractional prices are sold in lots that cost about a whole number. With a factor of 1, a
        // price of 0.1 gives lots of 10; a price of 3 with a factor of 0.5 gives 1.5 each and lots
        // of 2.
        const double lot = each == std::floor(each) ? 1 : std::round(1 / (price.count < 1 ? each : price_factor));
        const double most = std::floor(MOST_ITEMS / lot);
        // For a budget of 5 and lots of 10 at 0.1 each, this gives 5 lots, so 50 items at most.
        // The upper bound keeps the count within an int, and the lower bound of 1 keeps the
        // maximum from falling below one lot, which Offers relies on when it draws a number of
        // lots.
        const double lots = std::clamp(std::floor(budget / (lot * each) + ROUNDING), 1.0, std::max(1.0, most));
        buyable.push_back({price, each, static_cast<int>(lot), static_cast<int>(lot * lots)});
    }
    return buyable;
}

void Prices::set_currency(const Currency& tier1, const Currency& tier2, const Currency& tier3) {
    currencies_ = {tier1, tier2, tier3};
}

// Only the name counts, not the number. Offers uses this to keep villagers from selling their
// money.
bool Prices::is_item_currency(const ItemStack& item) const {
    return std::any_of(currencies_.begin(), currencies_.end(),
                       [&](const Currency& currency) { return currency.item_name == item.name; });
}

}  // namespace hearthvale
