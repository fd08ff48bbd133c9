// The stored values of a player's hunger, and how they change.
#include <algorithm>

#include "engine/base/jobs.h"
#include "engine/objects/players.h"
#include "engine/play/chat.h"
#include "mods/stamina/stamina.h"

namespace hearthvale {
namespace {

// Renaming one of these keys would cut players off from the values already stored under it.
constexpr const char* LEVEL = "stamina:level";
constexpr const char* EXHAUSTION = "stamina:exhaustion";
constexpr const char* POISONED = "stamina:poisoned";

}  // namespace

// ---- Saturation

std::optional<double> Stamina::get_saturation(const Player& player) const { return parse_number(player.meta(LEVEL)); }

void Stamina::set_saturation(Player& player, double level) {
    player.set_meta(LEVEL, number_text(level));
    // The stored level may exceed `visual_max`, but the bar stops there. The cast drops fractions,
    // so 7.9 shows as 7.
    if (HudElement* bar = this->bar(player)) bar->number = static_cast<int>(std::min(settings.visual_max, level));
}

bool Stamina::update_saturation(Player& player, double level) {
    if (registered_on_update_saturations.oldest_first(player, level)) return true;
    // An empty optional compares as less than any number, so a player without a stored level falls
    // under `kept` too if he lacks the privilege.
    const auto old = get_saturation(player);
    // The saturation of players without the privilege "interact" stays as it is once it is too low for healing.
    const bool kept = old < settings.heal_lvl && !engine_.privileges.has(player.name(), "interact");
    if (old != level && !kept) set_saturation(player, level);
    return false;
}

bool Stamina::change_saturation(Actor actor, double change) {
    Player* player = actor.player();
    if (player == nullptr || change == 0) return false;
    // A missing level counts as 0. With a maximum of 20, adding 5 at 19 gives 24, which is clamped
    // to 20. The answer isn't looked at, so this function returns true even when a callback or a
    // missing privilege keeps the level.
    update_saturation(*player, std::clamp(get_saturation(*player).value_or(0) + change, 0.0, settings.visual_max));
    return true;
}

// ---- Exhaustion

std::optional<double> Stamina::get_exhaustion(const Player& player) const {
    return parse_number(player.meta(EXHAUSTION));
}

void Stamina::set_exhaustion(Player& player, double exhaustion) {
    player.set_meta(EXHAUSTION, number_text(exhaustion));
}

bool Stamina::exhaust_player(Actor actor, double change, const std::string& cause) {
    if (!active()) return false;
    if (registered_on_exhaust_players.oldest_first(actor, change, cause)) return true;
    Player* player = actor.player();
    if (player == nullptr || engine_.rules.is_creative(player->name())) return false;
    double exhaustion = get_exhaustion(*player).value_or(0) + change;
    // One payment per call, however large the sum: with a limit of 160, 2 + 1000 gives 1002, one
    // point is paid, and 842 stays for later calls.
    if (exhaustion >= settings.exhaust_lvl) {
        exhaustion -= settings.exhaust_lvl;
        change_saturation(actor, -1);
    }
    set_exhaustion(*player, exhaustion);
    return false;
}

// ---- Poison

bool Stamina::is_poisoned(const Player& player) const { return player.meta(POISONED) == "yes"; }

void Stamina::set_poisoned(Player& player, bool poisoned) {
    player.set_meta(POISONED, poisoned ? "yes" : "no");
    if (HudElement* bar = this->bar(player)) bar->text = poisoned ? "stamina_hud_poison.png" : "stamina_hud_fg.png";
}

void Stamina::poison(Actor actor, double ticks, double interval) {
    if (registered_on_poisons.oldest_first(actor, ticks, interval)) return;
    Player* player = actor.player();
    if (player == nullptr) return;
    set_poisoned(*player, true);
    poison_tick(player->name(), ticks, interval, 0);
}

// Each tick plans the next one. The chain ends early when the player isn't found or something else
// has cleared the poison.
void Stamina::poison_tick(const std::string& name, double ticks, double interval, int count) {
    Player* player = engine_.players.find(name);
    if (player == nullptr || !is_poisoned(*player)) return;
    // The first tick comes at once with count 0, so 2 ticks cost up to three points, at counts 0,
    // 1 and 2. Count 3 only ends the poison.
    if (count > ticks) return set_poisoned(*player, false);
    if (player->hp() > 1) player->set_hp(player->hp() - 1, {}, "stamina:poison");
    // The job holds the name rather than the pointer, as the player may leave before it runs.
    engine_.jobs.after(interval, [=, this] { poison_tick(name, ticks, interval, count + 1); });
}

}  // namespace hearthvale
