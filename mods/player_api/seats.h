#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/content/item_field.h"
#include "engine/objects/per_player.h"

namespace hearthvale {

class Engine;
class PlayerApi;
struct Pose;

// Furniture on which players and creatures sit and lie: chairs, benches, beds. Each package says on which of its
// nodes, who may, and where exactly; what happens to players who do is the same for all. One gets up when his seat is
// gone, whatever took it, when anything else takes him or holds him, and before he leaves the game.
class Seats {
public:
    Seats(Engine& engine, PlayerApi& player_api);

    // Of a definition: one can sit or lie on it. One seat may become another one, or turn, under who sits there.
    ItemField<bool> is_seat;

    // ---- Who has which place: players, whom the calls below put there, and creatures, which do it themselves.

    // A place is one node or several, such as both halves of a bed. Answers false, and nothing changes, when somebody
    // else has one of them. Nobody has two places.
    bool take(ObjectId who, const std::vector<Pos>& place);
    void leave(ObjectId who);
    // Who has that node; no object when it's free. Whoever died, fell asleep with his land or left has none.
    ObjectId user(Pos node) const;

    // ---- Players

    struct Sitter {
        Pos seat;
        NodeId kind;                                     // of its node
        Vec stood;                                       // before he sat down
        enum { sits, lies, settled } posture = settled;  // settled: in a pose that `settle` was given
    };
    PerPlayer<Sitter> sitters;

    // Whether he can sit down or get up: he stands still, and nothing holds him but a seat on which `sit_down` put him.
    bool is_free(const Player& player) const;

    // Answers false, and nothing changes, when somebody else has the place.
    bool sit_down(Player& player, const std::vector<Pos>& place, const Vec& at);
    // The same in a pose of the caller's, who lets him get up and hears when he is up again.
    bool settle(Player& player, const std::vector<Pos>& place, const Vec& at, const Pose& pose,
                const std::function<void(Player&)>& let_go = {});
    void lie_down(Player& player);  // where he sits
    // The player stands on that node's furniture then, or where he stood before he sat down when he has no room there.
    void get_up(Player& player, Pos pos);

private:
    // Nobody else has one of its nodes.
    bool is_free(const std::vector<Pos>& place, ObjectId who) const;

    Engine& engine_;
    PlayerApi& player_api_;
    std::map<Pos, ObjectId> users_;  // some are gone
};

}  // namespace hearthvale
