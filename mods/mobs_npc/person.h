#pragma once

#include "mods/mobs_npc/mobs_npc.h"

namespace hearthvale {

// What this package stores with each of its people.
struct Person {
    std::string id;  // made by `MobsNpc::set_npc_id`, and empty until then
    // Only traders have these, and only once they have got a name and a stock.
    std::optional<std::string> game_name;
    std::optional<std::vector<Trade>> trades;

    static void fields(auto& r, auto&& field) {
        field("id", r.id);
        field("game_name", r.game_name);
        field("trades", r.trades);
    }
};

}  // namespace hearthvale
