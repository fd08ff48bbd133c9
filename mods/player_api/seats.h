#pragma once

#include "engine/content/item_field.h"
#include "engine/objects/per_player.h"

namespace hearthvale {

class Engine;
class PlayerApi;

// Furniture on which players sit and lie: chairs, benches, beds. Each package says on which of its nodes,
// who may, and where exactly; what happens to who does is the same for all. He gets up when his seat is
// gone, whatever took it, and when anything else takes him or holds him.
class Seats {
public:
    Seats(Engine& engine, PlayerApi& player_api);

    // Of a definition: players can sit on it. One seat may become another one, or turn, under who sits there.
    ItemField<bool> is_seat;

    struct Sitter {
        Pos seat;
        bool lies = false;
    };
    PerPlayer<Sitter> sitters;

    // Whether he can sit down or get up: he stands still, and nothing but a seat holds him.
    bool is_free(const Player& player) const;
    // Whether somebody sits there, other than he.
    bool is_taken(Pos seat, const std::string& but_by = "") const;

    void sit_down(Player& player, Pos seat, const Vec& at);
    void lie_down(Player& player);         // where he sits
    void get_up(Player& player, Pos pos);  // and stand on the floor of that node

private:
    Engine& engine_;
    PlayerApi& player_api_;
};

}  // namespace hearthvale
