// Lying down and getting up, and the night that passes meanwhile.
#include <fmt/format.h>

#include <numbers>

#include "engine/base/clock.h"
#include "engine/base/facing.h"
#include "engine/base/jobs.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/world/map.h"
#include "mods/beds/beds.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

constexpr const char* FORM = "beds_form";
constexpr double DAWN = 0.2;
constexpr double DUSK = 0.805;
constexpr double MORNING = 0.23;
constexpr double SURFACE = 0.07;  // just above the highest bed

// Whoever lies in a bed looks from its head to its foot.
double lying_yaw(int param2) {
    constexpr double yaws[] = {std::numbers::pi, std::numbers::pi / 2, 0, -std::numbers::pi / 2};
    return yaws[param2 % 4];
}

}  // namespace

void Beds::register_sleeping() {
    if (engine_.settings.flag("enable_bed_respawn", true))
        engine_.players.on_respawn.push_back([this](Player& dead, bool placed) {
            const auto place = spawn.find(dead.name());
            if (placed || place == spawn.end()) return false;
            dead.set_position(place->second);
            return true;
        });
    engine_.players.on_leave.add([this](Player& leaving) { left(leaving); });
    engine_.players.on_die.add([this](Player& dead, const std::string&) { died(dead); });
    engine_.forms.on_receive_fields.add([this](Player& sender, const std::string& form, const Fields& fields) {
        return submitted(sender, form, fields);
    });
}

bool Beds::night_skip_enabled() const { return engine_.settings.flag("enable_bed_night_skip", true); }

void Beds::on_rightclick(Pos foot, Actor clicker) {
    Player* sleeper = clicker.player();
    if (!sleeper) return;
    const double time = engine_.clock.time_of_day();
    const bool in_bed = player.contains(sleeper->name());
    if (in_bed) get_up(*sleeper);
    if (time > DAWN && time < DUSK)
        return engine_.chat.send(sleeper->name(), translate("You can only sleep at night."));
    if (!in_bed) {
        lie_down(*sleeper, foot);
        set_spawns();
    }
    show_form(false);
    end_night_if_all_sleep(engine_.players.connected().size());
}

void Beds::lie_down(Player& sleeper, Pos foot) {
    const std::string name = sleeper.name();
    if (!can_dig(foot)) return engine_.chat.send(name, translate("This bed is already occupied!"));
    if (sleeper.velocity.length() > 0.001)
        return engine_.chat.send(name, translate("You have to stop moving before going to bed!"));

    pos[name] = sleeper.position();
    bed_position[name] = foot;
    player[name] = sleeper.physics;

    const int facing = engine_.map.get(foot).param2;
    sleeper.eye_offset = {Vec{0, -13, 0}, Vec{}};
    sleeper.rotation.y = lying_yaw(facing);
    sleeper.physics = {0, 0, 0};
    sleeper.set_position(Vec(foot) + Vec(facing_to_dir(facing)) * 0.5 + Vec{0, SURFACE, 0});
    player_api_.player_attached[name] = true;
    sleeper.hud_flags["wielditem"] = false;
    player_api_.set_animation(sleeper, "lay", 0);
}

void Beds::get_up(Player& sleeper) {
    const auto before = player.extract(sleeper.name());
    if (!before) return;
    bed_position.erase(sleeper.name());
    sleeper.set_position(pos[sleeper.name()]);
    sleeper.physics = before.mapped();
    sleeper.eye_offset = {};
    sleeper.rotation.y = engine_.random.between(1, 180) / 100.0;
    player_api_.player_attached[sleeper.name()] = false;
    sleeper.hud_flags["wielditem"] = true;
    player_api_.set_animation(sleeper, "stand", 30);
}

bool Beds::can_dig(Pos foot) const {
    return std::none_of(bed_position.begin(), bed_position.end(), [&](const auto& bed) { return bed.second == foot; });
}

void Beds::kick_players() {
    for (Player* sleeper : engine_.players.connected()) get_up(*sleeper);
}

void Beds::skip_night() { engine_.clock.set_time_of_day(MORNING); }

void Beds::end_night_if_all_sleep(std::size_t connected) {
    if (player.empty() || player.size() < connected) return;
    engine_.jobs.after(2, [this] {
        const bool skip = night_skip_enabled();
        show_form(skip);
        if (!skip) return;
        skip_night();
        kick_players();
    });
}

void Beds::left(Player& sleeper) {
    player.erase(sleeper.name());
    bed_position.erase(sleeper.name());
    // He is still among the connected.
    end_night_if_all_sleep(engine_.players.connected().size() - 1);
}

void Beds::died(Player& sleeper) {
    if (!player.contains(sleeper.name())) return;
    const Vec place = sleeper.position();
    get_up(sleeper);
    sleeper.rotation.y = lying_yaw(engine_.map.get(node_at(place)).param2);
    sleeper.set_position(place);
}

// ---- The form that darkens the screen while somebody sleeps.

void Beds::show_form(bool finished) {
    if (engine_.players.singleplayer()) return;
    const std::size_t connected = engine_.players.connected().size();
    std::string form = formspec;
    if (finished) {
        form += "label[2.7,9;" + translate("Good morning.") + "]";
    } else {
        form += "label[2.2,9;" +
                translate("@1 of @2 players are in bed", {std::to_string(player.size()), std::to_string(connected)}) +
                "]";
        if (player.size() * 2 > connected && night_skip_enabled())
            form += "button_exit[2,8;4,0.75;force;" + translate("Force night skip") + "]";
    }
    for (const auto& [name, physics] : player) engine_.forms.show(name, FORM, form);
}

bool Beds::submitted(Player& sender, const std::string& form, const Fields& fields) {
    if (form != FORM) return false;
    // The button that forces the night's end closes the form too, and so gets him up first.
    const bool slept = player.contains(sender.name());
    const bool most_slept = player.size() * 2 > engine_.players.connected().size();
    if (fields.contains("quit") || fields.contains("leave")) {
        get_up(sender);
        show_form(false);
    }
    if (fields.contains("force") && slept) {
        const bool skip = most_slept && night_skip_enabled();
        show_form(skip);
        if (skip) {
            skip_night();
            kick_players();
        }
    }
    return true;
}

}  // namespace hearthvale
