/*
 * Switches a player between walking and sprinting by changing his physics, and shows a puff of
 * dust for a sprint. The callbacks are asked first; if one returns true, physics and dust are left
 * alone.
 */
#include "engine/base/feed.h"
#include "engine/objects/player.h"
#include "engine/world/map.h"
#include "mods/stamina/stamina.h"

namespace hearthvale {
namespace {

Particles dust(const Vec& feet) {
    return {.texture = "default_dirt.png",
            .amount = 5,
            .seconds = 0.01,
            .position = {feet + Vec{-0.25, 0.1, -0.25}, feet + Vec{0.25, 0.1, 0.25}},
            .velocity = {{-0.5, 1, -0.5}, {0.5, 2, 0.5}},
            .acceleration = {{0, -12, 0}, {0, -5, 0}},
            .lifetime_min = 0.25,
            .lifetime_max = 0.5,
            .size_min = 0.5,
            .size_max = 1};
}

}  // namespace

void Stamina::set_sprinting(Player& player, bool sprinting) {
    if (registered_on_sprintings.oldest_first(player, sprinting)) return;
    // Replaces the whole struct, so members that aren't named here, such as gravity, go back to
    // their defaults.
    player.physics = {.speed = 1 + (sprinting ? settings.sprint_speed : 0),
                      .jump = 1 + (sprinting ? settings.sprint_jump : 0)};
    if (!sprinting || !settings.sprint_particles) return;
    // Looks one node below the player's position; air and liquids raise no dust.
    const DrawType ground = engine_.map.def(node_at(player.position() - Vec{0, 1, 0})).drawtype;
    if (ground != DrawType::airlike && ground != DrawType::liquid && ground != DrawType::flowingliquid)
        engine_.feed.show(dust(player.position()));
}

}  // namespace hearthvale
