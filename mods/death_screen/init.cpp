/*
 * Shows a form to players who die or who join while dead, and respawns them when they submit
 * anything but its heading.
 */
#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/forms.h"
#include "mods/death_screen/death_screen.h"

namespace hearthvale {
namespace {

constexpr const char* FORM = "bultin:death";
constexpr const char* HEADING = "you_died";

}  // namespace

DeathScreen::DeathScreen(Engine& engine) {
    // The heading is drawn as a button without a border, and {0} serves both as its name and in
    // its style. Pressing it therefore sends a field called `HEADING`, by which the handler below
    // tells it from the ways to leave.
    const std::string text = fmt::format(
        "size[8,5]no_prefix[]background_color[#320000b4;false]window_image[0,0;8,5;bg_dead.png;true;40]"
        "style[{0};border=false;font_size=+7]button[1,1;6,1;{0};{1}]exit_button[2,3;4,1;btn_respawn;{2}]",
        HEADING, translate("Game Over"), translate("Respawn"));
    // The text is captured by value because the callbacks outlive this constructor.
    const auto show = [&engine, text](Player& dead) {
        engine.forms.show(dead.name(), FORM, text, [&engine](Player& player, const Fields& fields) {
            if (!fields.contains(HEADING)) engine.players.respawn(player);
        });
    };
    engine.players.on_die.add([show](Player& dead, const std::string&) { show(dead); });
    engine.players.on_join.add([show](Player& player) {
        if (player.hp() == 0) show(player);
    });
    // Also closes the form when the respawn was started elsewhere.
    engine.players.on_respawn.push_back([&engine](Player& player, bool) {
        engine.forms.close(player.name(), FORM);
        return false;
    });
}

}  // namespace hearthvale
