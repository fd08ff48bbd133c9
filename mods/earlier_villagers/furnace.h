#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

class FolkMind;

// A program in which the villager cooks something from his inventory with fuel from his inventory. `run` returns
// - true when the cooking is planned,
// - nothing when `pos` names no place,
// - false when he lacks the goods or has no fuel, or when the item can't be cooked,
// - with too little fuel: one item's cooking time minus the burning time of one piece of the fuel, in seconds.
struct UseFurnace {
    static constexpr const char* NAME = "folkmind:use_furnace";
    Value pos;
    ItemStack item;
    // Whether the villager stays while the goods cook. With false, he may leave and walks back afterwards; when it is
    // unset, he may leave and doesn't walk back.
    std::optional<bool> freeze;
    bool enable_usage_marking = true;  // reserves the furnace until the villager has taken out his goods
    static void fields(auto& r, auto&& field) {
        field("pos", r.pos);
        field("item", r.item);
        field("freeze", r.freeze);
        field("enable_usage_marking", r.enable_usage_marking);
    }
    Value run(Mind& self, FolkMind& folkmind) const;
};

void register_furnace(FolkMind& folkmind);

}  // namespace hearthvale
