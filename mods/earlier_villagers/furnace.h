#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

class FolkMind;

// The villager cooks something from his inventory with fuel from his inventory. Returns true when the cooking is
// planned, and false when he lacks the goods or has no fuel. When he has too little fuel, it returns by how many
// seconds one item cooks longer than one piece of the fuel burns.
struct UseFurnace {
    static constexpr const char* NAME = "folkmind:use_furnace";
    Value pos;
    ItemStack item;
    std::optional<bool> freeze;        // false: the villager may leave while it cooks, and then walks back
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
