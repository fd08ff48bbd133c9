/*
 * Keeps track of who uses which seat and puts players on it. `users_` maps nodes to players and
 * creatures alike, while `sitters` remembers for players what they sit on and where they stood
 * before. The pose itself is left to `PlayerApi::hold`, whose `let_go` clears both records, so
 * they end together however the player is freed. Callbacks free players whose seat is gone and
 * move those who leave the game.
 */
#include "mods/player_api/seats.h"

#include <algorithm>
#include <cmath>

#include "engine/engine.h"
#include "engine/objects/objects.h"
#include "engine/world/map.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

const Pose SITTING{.animation = "sit", .eye_offset = {Vec{0, -7, 2}, Vec{}}};
const Pose LYING{.animation = "lay", .eye_offset = {Vec{0, -14, 2}, Vec{}}};

}  // namespace

Seats::Seats(Engine& engine, PlayerApi& player_api)
    : is_seat(engine.content, "is_seat"),
      rest(engine.content, "rest"),
      sitters(engine.players),
      engine_(engine),
      player_api_(player_api) {
    // Digging, fire and explosions remove nodes in different ways. So each step checks whether the seats are still
    // there.
    engine.on_step.add([this](double) {
        if (sitters.size() == 0) return;
        for (Player* player : engine_.players.connected()) {
            const Sitter* const sitter = sitters.find(player->name());
            if (!sitter) continue;
            const NodeId now = engine_.map.get(sitter->seat).id;
            // IGNORE means that the node isn't loaded, which says nothing about the seat. An
            // unchanged node passes even if it isn't marked as a seat, since `put_in_pose` accepts
            // other nodes too.
            if (now != IGNORE && now != sitter->kind && !is_seat[now]) player_api_.release(*player);
        }
    });
    // A player who leaves the game is moved to where he can stand, so that he doesn't come back inside his seat or in
    // the air.
    engine.players.on_leave.add([this](Player& player) {
        const Sitter* const sitter = sitters.find(player.name());
        if (!sitter) return;
        if (engine_.objects.can_stand(player, sitter->stood))
            player.set_position(sitter->stood);
        else
            get_up(player, sitter->seat);
    });
}

bool Seats::is_free(const std::vector<Pos>& place, ObjectId who) const {
    return std::all_of(place.begin(), place.end(), [&](Pos node) {
        const ObjectId now = user(node);
        return !now || now == who;
    });
}

bool Seats::take(ObjectId who, const std::vector<Pos>& place) {
    if (!is_free(place, who)) return false;
    // Follows the check, so that a refused player keeps his former place.
    leave(who);
    for (const Pos node : place) users_[node] = who;
    return true;
}

void Seats::leave(ObjectId who) {
    std::erase_if(users_, [&](const auto& entry) { return entry.second == who; });
}

ObjectId Seats::user(Pos node) const {
    const auto it = users_.find(node);
    // Objects can vanish without calling `leave`, so an entry counts only while its object exists.
    return it != users_.end() && engine_.objects.find(it->second) ? it->second : ObjectId{};
}

bool Seats::is_free(const Player& player) const {
    constexpr double STILL = 0.0001;
    const Vec& v = player.velocity;
    const Sitter* const sitter = sitters.find(player.name());
    // For a sitter the posture decides, as he is attached in any case: sitting or lying is free,
    // posed is not.
    return std::abs(v.x) < STILL && std::abs(v.y) < STILL && std::abs(v.z) < STILL &&
           (sitter ? sitter->posture != Sitter::posed : !player_api_.attached(player.name()));
}

bool Seats::sit_down(Player& player, const std::vector<Pos>& place, const Vec& at) {
    if (!put_in_pose(player, place, at, SITTING)) return false;
    sitters[player].posture = Sitter::sits;
    return true;
}

bool Seats::put_in_pose(Player& player, const std::vector<Pos>& place, const Vec& at, const Pose& pose,
                        const std::function<void(Player&)>& let_go) {
    if (!is_free(place, player.id())) return false;
    const Sitter* const former = sitters.find(player.name());
    // Whoever changes from one seat to another keeps the spot where he last stood, not the former
    // seat. It is read before `set_position`, which frees him and so removes the record.
    const Vec stood = former ? former->stood : player.position();
    player.set_position(at);
    player_api_.hold(player, pose, [this, let_go](Player& held) {
        sitters.take(held.name());
        leave(held.id());
        if (let_go) let_go(held);
    });
    // Both records are written after `hold`, because the `let_go` of a former seat, which may run
    // in there, would delete them.
    sitters[player] = {place.front(), engine_.map.get(place.front()).id, stood};
    return take(player.id(), place);
}

void Seats::lie_down(Player& player) {
    Sitter* const sitter = sitters.find(player.name());
    if (!sitter) return;
    sitter->posture = Sitter::lies;
    // Changes the pose without a new hold, so his nodes and his `let_go` stay as they are.
    player_api_.set_pose(player, LYING);
}

void Seats::get_up(Player& player, Pos pos) {
    const Sitter* const sitter = sitters.find(player.name());
    if (!sitter) return;
    // Copied, because `release` removes the record to which `sitter` points.
    const Vec stood = sitter->stood;
    player_api_.release(player);
    player.set_position(engine_.objects.place_to_stand(player, pos).value_or(stood));
}

}  // namespace hearthvale
