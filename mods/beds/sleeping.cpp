// Lying down, getting up, and skipping the night.
#include <fmt/format.h>

#include <numbers>

#include "engine/base/clock.h"
#include "engine/base/facing.h"
#include "engine/base/jobs.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/engine.h"
#include "engine/objects/objects.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/beds/beds.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {
namespace {

constexpr const char* FORM = "beds_form";
// Times of day. Players can go to bed from dusk to dawn. When they skip the night, it becomes morning.
constexpr double DAWN = 0.2;
constexpr double DUSK = 0.805;
constexpr double MORNING = 0.23;

constexpr double SURFACE = 0.07;  // how far sleepers lie above the middle of the bed's nodes, just above the mattress

// Returns the yaw of a player in bed, who looks from its head to its foot.
double lying_yaw(int param2) {
    constexpr double yaws[] = {std::numbers::pi, std::numbers::pi / 2, 0, -std::numbers::pi / 2};
    return yaws[param2 % 4];
}

}  // namespace

void Beds::register_sleeping() {
    if (engine_.settings.at_start("enable_bed_respawn", true, "Players wake after death where they slept last."))
        engine_.players.on_respawn.push_back([this](Player& dead, bool placed) {
            const auto slept = spawn.find(dead.name());
            if (placed || slept == spawn.end()) return false;
            const auto place = waking_place(dead, slept->second);
            if (place) dead.set_position(*place);
            return place.has_value();
        });
    // The player who leaves is still counted as connected, but no longer in bed.
    engine_.players.on_leave.add([this](Player&) { end_night_if_all_sleep(engine_.players.connected().size() - 1); });
}

void Beds::on_rightclick(Pos foot, Actor clicker) {
    Player* sleeper = clicker.player();
    if (!sleeper) return;
    const double time = engine_.clock.time_of_day();
    const bool in_bed = player.contains(sleeper->name());
    if (in_bed) {
        get_up(*sleeper);
        engine_.forms.close(sleeper->name(), FORM);
    }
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

    const int facing = engine_.map.get(foot).param2;
    Seats& seats = player_api_.seats;
    seats.put_in_pose(sleeper, {foot}, lying_place(foot, facing),
                      {.animation = "lay", .speed = 0, .eye_offset = {Vec{0, -13, 0}, Vec{}}},
                      [this](Player& held) { let_go(held); });
    sleeper.rotation.y = lying_yaw(facing);
    sleeper.hud_flags["wielditem"] = false;
    player[sleeper] = {foot, seats.sitters[sleeper].stood};
}

void Beds::let_go(Player& sleeper) {
    // Who gets up isn't counted as in bed any more, and keeps a form that tells him that it is morning. Anybody else
    // has lost his bed or was taken out of it.
    if (player.take(sleeper.name())) engine_.forms.close(sleeper.name(), FORM);
    sleeper.hud_flags["wielditem"] = true;
    if (sleeper.hp() == 0) sleeper.rotation.y = lying_yaw(engine_.map.get(node_at(sleeper.position())).param2);
}

void Beds::get_up(Player& sleeper) {
    const auto lying = player.take(sleeper.name());
    if (!lying) return;
    player_api_.release(sleeper);
    sleeper.set_position(lying->pos);
    sleeper.rotation.y = engine_.random.between(1, 180) / 100.0;
}

std::optional<Vec> Beds::waking_place(const Player& dead, const Vec& lay) const {
    constexpr int NEAR = 2;
    const Pos bed = node_at(lay);
    const Box around = Box::around(bed, NEAR);
    engine_.terrain.emerge(around.grown(1));
    const Cuboid &body = dead.properties().collisionbox, in_bed = body + lay;
    bool hurts = false;
    Box{node_at(in_bed.min), node_at(in_bed.max)}.for_each(
        [&](Pos pos) { hurts = hurts || engine_.map.def(pos).damage_per_second > 0; });
    if (!hurts && engine_.objects.place_to_stand(dead, bed)) return lay;
    const auto beside = engine_.objects.safe_place(body, lay, around);
    return beside || hurts ? beside : lay;
}

Vec Beds::lying_place(Pos foot, int facing) {
    return Vec(foot) + Vec(facing_to_dir(facing)) * 0.5 + Vec{0, SURFACE, 0};
}

bool Beds::can_dig(Pos foot) const { return !player_api_.seats.user(foot); }

void Beds::kick_players() {
    for (Player* sleeper : engine_.players.connected()) get_up(*sleeper);
}

void Beds::skip_night() { engine_.clock.set_time_of_day(MORNING); }

void Beds::end_night_if_all_sleep(std::size_t connected) {
    if (player.size() == 0 || player.size() < connected) return;
    engine_.jobs.after(2, [this] {
        const bool skip = night_skip_enabled_;
        show_form(skip);
        if (!skip) return;
        skip_night();
        kick_players();
    });
}

// ---- The form that darkens the screen while a player is in bed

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
        if (player.size() * 2 > connected && night_skip_enabled_)
            form += "exit_button[2,8;4,0.75;force;" + translate("Force night skip") + "]";
    }
    for (const auto& [name, sleeper] : player)
        engine_.forms.show(name, FORM, form,
                           [this](Player& sender, const Fields& fields) { submitted(sender, fields); });
}

void Beds::submitted(Player& sender, const Fields& fields) {
    // The button "force" also closes the form, which gets the sender up. Whether he slept has to be known before that.
    const bool slept = player.contains(sender.name());
    const bool most_slept = player.size() * 2 > engine_.players.connected().size();
    if (fields.contains("quit") || fields.contains("leave")) {
        get_up(sender);
        show_form(false);
    }
    if (fields.contains("force") && slept) {
        const bool skip = most_slept && night_skip_enabled_;
        show_form(skip);
        if (skip) {
            skip_night();
            kick_players();
        }
    }
}

}  // namespace hearthvale
