#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

class FolkMind;

// He cooks something that he has, with fuel of his own. Answers true when that is planned, false when he lacks
// something, and by how many seconds an item cooks longer than his fuel burns when there is too little of it.
struct UseFurnace {
    static constexpr const char* NAME = "folkmind:use_furnace";
    Value pos;
    ItemStack item;
    std::optional<bool> freeze;        // false: he may go away meanwhile, and walks back
    bool enable_usage_marking = true;  // until he has taken out what is his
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
