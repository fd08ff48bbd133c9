#pragma once

#include "mods/mobs_npc/mobs_npc.h"

namespace hearthvale {

// What is kept with each of these people.
struct Person {
    std::string id;
    // Of traders, as soon as somebody has asked for them.
    std::optional<std::string> game_name;
    std::optional<std::vector<Trade>> trades;

    static void fields(auto& r, auto&& field) {
        field("id", r.id);
        field("game_name", r.game_name);
        field("trades", r.trades);
    }
};

}  // namespace hearthvale
