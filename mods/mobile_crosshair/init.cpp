/*
 * Shows a crosshair image when a player joins and lets him switch it by a chat command. The state
 * is kept in the player's metadata under `KEY`: a number there means that the crosshair is shown,
 * and it is also the id by which the command removes it.
 */
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "mods/mobile_crosshair/mobile_crosshair.h"

namespace hearthvale {
namespace {

constexpr const char* KEY = "mobile_crosshair";  // stores the id of the HUD element while the crosshair is shown

}  // namespace

MobileCrosshair::MobileCrosshair(Engine& engine) {
    engine.players.on_join.add([&engine](Player& player) {
        // An id from an earlier visit counts just as a sign that the crosshair was on: `show` adds
        // a new element and overwrites it.
        if (engine.players.singleplayer() || parse_int(player.meta(KEY))) show(player);
    });
    engine.chat.add({.name = "crosshair", .func = [&engine](const std::string& name, const std::string&) {
                         Player* const player = engine.players.find(name);
                         if (!player) return "";
                         if (const auto shown = parse_int(player->meta(KEY))) {
                             player->remove_hud(*shown);
                             player->set_meta(KEY, "");
                         } else {
                             show(*player);
                         }
                         return "";
                     }});
}

void MobileCrosshair::show(Player& player) {
    const int id = player.add_hud(
        {.type = "image", .position = {0.5, 0.5, 0}, .scale = {1, 1, 0}, .text = "mobile_crosshair.png"});
    player.set_meta(KEY, std::to_string(id));
}

}  // namespace hearthvale
