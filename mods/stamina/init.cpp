/*
 * Connects the stamina rules to the engine and runs their timers. The constructor hooks into
 * eating, building, digging, crafting and punching, most of which add exhaustion through
 * exhaust_player(). On each step, separate timers lead to move_tick(), a slow loss of saturation
 * and health_tick(). The hooks stay in place while stamina is inactive, and follow_setting() adds
 * or removes a player's bar when the settings change.
 */
#include <fmt/format.h>

#include "engine/objects/players.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "engine/play/player_actions.h"
#include "mods/player_api/player_api.h"
#include "mods/stamina/stamina.h"

namespace hearthvale {
namespace {

void change_health(Player& player, double change, const std::string& reason) {
    player.set_hp(static_cast<int>(std::clamp<double>(player.hp() + change, 0, player.properties().hp_max)), {},
                  reason);
}

}  // namespace

Stamina::Stamina(Engine& engine, const PlayerApi& player_api)
    : settings{engine.settings}, engine_(engine), player_api_(player_api), bars_(engine.players) {
    if (!active()) log(&Log::warning, "Stamina will not load if damage is disabled (enable_damage=false)");
    engine.settings.on_change.add([this] {
        for (Player* player : engine_.players.connected()) follow_setting(*player);
    });

    engine.players.on_join.add([this](Player& player) { follow_setting(player); });
    engine.players.on_respawn.push_back([this](Player& player, bool) {
        if (active()) update_saturation(player, settings.visual_max);
        return false;
    });
    engine.on_step.add([this](double dtime) { step(dtime); });
    // The former rule is kept, because it still handles eating while stamina is inactive.
    engine.rules.eat.replace([this](auto former) {
        core_item_eat = std::move(former);
        return [this](int points, const ItemStack& replacement, ItemStack stack, Actor eater, const Pointed& pointed) {
            if (!active()) return core_item_eat(points, replacement, std::move(stack), eater, pointed);
            // Other handlers are asked first, and an answer from one of them replaces eat(). The
            // stack is moved only afterwards, since they need it too.
            auto answer = engine_.rules.on_eat.oldest_first(points, replacement, stack, eater, pointed);
            return answer ? answer : eat(points, replacement, std::move(stack), eater);
        };
    });

    engine.building.on_node_placed.add([this](Pos, Node, Actor placer, Node, const ItemStack&, const Pointed&) {
        exhaust_player(placer, settings.exhaust_place, exhaustion_reasons.place);
        return false;
    });
    engine.building.on_node_dug.add(
        [this](Pos, Node, Actor digger) { exhaust_player(digger, settings.exhaust_dig, exhaustion_reasons.dig); });
    engine.player_actions.on_craft.add([this](Player& player, ItemStack&, const Inventory::List&) {
        exhaust_player(player, settings.exhaust_craft, exhaustion_reasons.craft);
    });
    engine.players.on_punch.add([this](Player&, const Punch& punch, int) {
        exhaust_player(punch.puncher, settings.exhaust_punch, exhaustion_reasons.punch);
        return false;
    });
}

void Stamina::log(void (Log::*level)(std::string), const std::string& text) const {
    (engine_.log.*level)("[stamina] " + text);
}

void Stamina::add_bar(Player& player) {
    // A player without a stored level starts with a full bar.
    const double level = get_saturation(player).value_or(settings.visual_max);
    bars_[player] = player.add_hud({.type = "statbar",
                                    .position = {0.5, 1, 0},
                                    .offset = {-266, -110, 0},
                                    .size = {24, 24, 0},
                                    .name = "stamina",
                                    .text = "stamina_hud_fg.png",
                                    .text2 = "stamina_hud_bg.png",
                                    .item = static_cast<int>(settings.visual_max)});
    // The bar's id is already in bars_ here, so bar() can find it.
    set_saturation(player, level);
    set_poisoned(player, false);
    player.set_meta("stamina:hud_id", "");  // older worlds stored the bar's id
}

void Stamina::follow_setting(Player& player) {
    // A player whose bar already matches the setting is left alone, so repeated calls do not add a
    // second bar. Past the next line, stamina is inactive and a bar exists, which is why take()
    // can be dereferenced.
    if (active() == bars_.contains(player.name())) return;
    if (active()) return add_bar(player);
    set_poisoned(player, false);
    set_sprinting(player, false);
    player.remove_hud(*bars_.take(player.name()));
}

// Gives null for a player without a bar, so callers must check.
HudElement* Stamina::bar(Player& player) const {
    const int* const found = bars_.find(player.name());
    return found ? player.hud(*found) : nullptr;
}

// ---- Changes over time

void Stamina::step(double dtime) {
    if (!active()) return;
    // A timer is due once it has gone beyond its interval, and it restarts from 0 without keeping
    // the rest: with an interval of 4, reaching 4.1 gives 0 and not 0.1.
    const auto is_due = [dtime](double& since, double interval) {
        since += dtime;
        if (since <= interval) return false;
        since = 0;
        return true;
    };
    // All three are evaluated before the work begins, so that each timer advances on every step.
    const bool move = is_due(since_move_, settings.move_tick);
    const bool time = is_due(since_time_, settings.tick);
    const bool health = is_due(since_health_, settings.health_tick);
    const std::vector<Player*>& players = engine_.players.connected();
    if (move)
        for (Player* player : players) move_tick(*player);
    if (time)
        for (Player* player : players)
            if (const auto level = get_saturation(*player); level > settings.tick_min)
                update_saturation(*player, *level - 1);
    if (health)
        for (Player* player : players) health_tick(*player);
}

void Stamina::move_tick(Player& player) {
    const Controls& keys = player.controls;
    // Holding a key is not enough: a player stopped by a wall has no horizontal speed and does not
    // count as moving.
    const bool moves = (keys.up || keys.down || keys.left || keys.right) &&
                       Vec{player.velocity.x, 0, player.velocity.z}.length() > 0.05;
    // A jump while walking costs the jump alone, not both.
    if (keys.jump)
        exhaust_player(player, settings.exhaust_jump, exhaustion_reasons.jump);
    else if (moves)
        exhaust_player(player, settings.exhaust_move, exhaustion_reasons.move);

    if (!settings.sprint) return;
    const bool sprints = keys.aux && !player.attachment() &&
                         (settings.sprint_with_fast || !engine_.privileges.has(player.name(), "fast")) &&
                         get_saturation(player) > settings.sprint_lvl;
    // Beds, seats and vehicles set the speed of the players whom they hold, so sprinting must not change it.
    if (!player_api_.attached(player.name())) set_sprinting(player, sprints);
    // This comes on top of the cost above. Holding the sprint key while standing still costs
    // nothing here.
    if (sprints && moves) exhaust_player(player, settings.exhaust_sprint, exhaustion_reasons.sprint);
}

void Stamina::health_tick(Player& player) {
    const double level = get_saturation(player).value_or(0);
    // The dead neither heal nor starve.
    if (player.hp() == 0) return;
    if (level >= settings.heal_lvl && player.hp() < player.properties().hp_max && player.breath > 0 &&
        !is_poisoned(player)) {
        change_health(player, settings.heal, "stamina:heal");
        // Healing is paid for with exhaustion, so it gradually uses up the saturation that allows
        // it.
        exhaust_player(player, settings.exhaust_lvl, exhaustion_reasons.heal);
    } else if (level < settings.starve_lvl) {
        // A level from starve_lvl up to just below heal_lvl leaves health unchanged.
        change_health(player, -settings.starve, "stamina:starve");
        on_starve(player);
    }
}

}  // namespace hearthvale
