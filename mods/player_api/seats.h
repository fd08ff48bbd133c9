#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/content/item_field.h"
#include "engine/objects/per_player.h"
#include "mods/player_api/rest.h"

namespace hearthvale {

class Engine;
class PlayerApi;
struct Pose;

// Furniture on which players and creatures sit and lie: chairs, benches, beds. Each package decides which of its nodes
// are seats, who may use them, and where exactly one sits. All else is the same for all seats and done here. A player
// gets up when his seat disappears for any reason, when something else holds or moves him, and before he leaves the
// game.
class Seats {
public:
    Seats(Engine& engine, PlayerApi& player_api);

    // Whether one can sit or lie on a node. A player stays seated when his seat turns or is replaced by another seat.
    ItemField<bool> is_seat;
    ItemField<Rest> rest;

    // ---- Who uses which place. Functions for players call `take` and `leave`; code for creatures does so itself.

    // Gives somebody a place, which is one node or several, such as both halves of a bed. He loses his former place.
    // Returns false and changes nothing when somebody else uses one of the nodes.
    bool take(ObjectId who, const std::vector<Pos>& place);
    void leave(ObjectId who);
    // Returns who uses a node, or an empty id when it is free. An object that has been removed from the world uses
    // none.
    ObjectId user(Pos node) const;

    // ---- Players

    struct Sitter {
        Pos seat;
        NodeId kind;                                 // of the seat's node when he sat down
        Vec stood;                                   // where the player stood before he sat down
        enum { sits, lies, posed } posture = posed;  // posed: in the pose given to `put_in_pose`
    };
    PerPlayer<Sitter> sitters;

    // Whether the player can sit down or get up. For that he may not be moving, and nothing may hold him except a seat
    // on which `sit_down` has put him.
    bool is_free(const Player& player) const;

    // Lets the player sit at the position `at`. `place` has the nodes that he then uses, first the seat itself. Returns
    // false and changes nothing when somebody else uses one of them.
    bool sit_down(Player& player, const std::vector<Pos>& place, const Vec& at);
    // Like `sit_down`, but in a pose that the caller chooses. The caller has to release the player. `let_go` runs when
    // he is free, whoever released him.
    bool put_in_pose(Player& player, const std::vector<Pos>& place, const Vec& at, const Pose& pose,
                     const std::function<void(Player&)>& let_go = {});
    void lie_down(Player& player);  // on his seat
    // Lets the player stand up in the node `pos`: on the ground or, if there is no room for that, on the furniture. If
    // he has no room there at all, he stands where he stood before he sat down.
    void get_up(Player& player, Pos pos);

private:
    // Whether nobody but `who` uses any node of a place.
    bool is_free(const std::vector<Pos>& place, ObjectId who) const;

    Engine& engine_;
    PlayerApi& player_api_;
    std::map<Pos, ObjectId> users_;  // may still have objects that are gone
};

}  // namespace hearthvale
