#include "mods/player_api/seats.h"

#include <cmath>

#include "engine/engine.h"
#include "engine/world/map.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

const Pose SITTING{.animation = "sit", .eye_offset = {Vec{0, -7, 2}, Vec{}}};
const Pose LYING{.animation = "lay", .eye_offset = {Vec{0, -14, 2}, Vec{}}};

}  // namespace

Seats::Seats(Engine& engine, PlayerApi& player_api)
    : is_seat(engine.content, "is_seat"), sitters(engine.players), engine_(engine), player_api_(player_api) {
    // Digging, fire and explosions each take nodes away in their own manner. Looking is the same for all.
    engine.on_step.add([this](double) {
        if (sitters.size() == 0) return;
        for (Player* player : engine_.players.connected()) {
            const Sitter* const sitter = sitters.find(player->name());
            if (!sitter) continue;
            const Node node = engine_.map.get(sitter->seat);
            if (node.id != IGNORE && !is_seat[node.id]) player_api_.release(*player);
        }
    });
}

bool Seats::is_free(const Player& player) const {
    constexpr double STILL = 0.0001;
    const Vec& v = player.velocity;
    return std::abs(v.x) < STILL && std::abs(v.y) < STILL && std::abs(v.z) < STILL &&
           (sitters.contains(player.name()) || !player_api_.attached(player.name()));
}

bool Seats::is_taken(Pos seat, const std::string& but_by) const {
    return std::any_of(sitters.begin(), sitters.end(),
                       [&](const auto& entry) { return entry.second.seat == seat && entry.first != but_by; });
}

void Seats::sit_down(Player& player, Pos seat, const Vec& at) {
    player.set_position(at);
    player_api_.hold(player, SITTING, [this](Player& held) { sitters.take(held.name()); });
    sitters[player] = {seat};
}

void Seats::lie_down(Player& player) {
    Sitter* const sitter = sitters.find(player.name());
    if (!sitter) return;
    sitter->lies = true;
    player_api_.set_pose(player, LYING);
}

void Seats::get_up(Player& player, Pos pos) {
    player_api_.release(player);
    player.set_position(Vec(pos) - Vec{0, 0.5, 0});
}

}  // namespace hearthvale
