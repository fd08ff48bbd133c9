#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/base/hook.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/objects/objects.h"
#include "engine/objects/per_player.h"
#include "engine/play/rules.h"
#include "mods/stamina/settings.h"

namespace hearthvale {

class PlayerApi;

struct ExhaustionReasons {
    const char* craft = "craft";
    const char* dig = "dig";
    const char* heal = "heal";
    const char* jump = "jump";
    const char* move = "move";
    const char* place = "place";
    const char* punch = "punch";
    const char* sprint = "sprint";
};

// Hunger. Efforts such as digging and walking exhaust players, and enough exhaustion costs a point of saturation.
// Players heal and can sprint while their saturation is high, and starve when it is low. Food adds saturation instead
// of health. In a world without damage, there is no hunger.
class Stamina {
public:
    Stamina(Engine& engine, const PlayerApi& player_api);

    const StaminaSettings settings;

    // Creatures that act as players have no hunger: for them, `poison` and `exhaust_player` only run the callbacks, and
    // `change_saturation` does nothing. A callback that returns true prevents the change. `update_saturation` and
    // `exhaust_player` return whether one did.

    std::optional<double> get_saturation(const Player& player) const;
    void set_saturation(Player& player, double level);  // without asking the callbacks
    bool update_saturation(Player& player, double level);
    bool change_saturation(Actor player, double change);  // false for creatures and if `change` is 0
    bool change(Actor player, double change) { return change_saturation(player, change); }
    Callbacks<bool(Player&, double level)> registered_on_update_saturations;
    void register_on_update_saturation(auto f) { registered_on_update_saturations.add(f); }

    bool is_poisoned(const Player& player) const;
    void set_poisoned(Player& player, bool poisoned);
    // Takes a point of health at once, and another one after each of `ticks` intervals. The player keeps his last
    // point.
    void poison(Actor player, double ticks, double interval);
    Callbacks<bool(Actor, double ticks, double interval)> registered_on_poisons;
    void register_on_poison(auto f) { registered_on_poisons.add(f); }

    static constexpr ExhaustionReasons exhaustion_reasons{};
    std::optional<double> get_exhaustion(const Player& player) const;
    void set_exhaustion(Player& player, double exhaustion);
    // Adds to the player's exhaustion. Each call costs at most one point of saturation.
    bool exhaust_player(Actor player, double change, const std::string& cause);
    Callbacks<bool(Actor, double change, const std::string& cause)> registered_on_exhaust_players;
    void register_on_exhaust_player(auto f) { registered_on_exhaust_players.add(f); }

    Callbacks<void(const Player&)> on_starve;  // called when hunger has cost a player health

    void set_sprinting(Player& player, bool sprinting);
    Callbacks<bool(Player&, bool sprinting)> registered_on_sprintings;
    void register_on_sprinting(auto f) { registered_on_sprintings.add(f); }

    // The former function for eating, which heals. It is still used in worlds without damage.
    decltype(Rules::eat)::Function core_item_eat;

    void log(void (Log::*level)(std::string), const std::string& text) const;

private:
    HudElement* bar(Player& player) const;  // on the player's screen; null while there is no hunger
    bool active() const { return engine_.objects.enable_damage; }
    void add_bar(Player& player);
    void follow_setting(Player& player);
    void step(double dtime);
    void move_tick(Player& player);
    void health_tick(Player& player);
    void poison_tick(const std::string& name, double ticks, double interval, int count);
    std::optional<ItemStack> eat(int points, const ItemStack& replacement, ItemStack stack, Actor eater);

    Engine& engine_;
    const PlayerApi& player_api_;
    PerPlayer<int> bars_;  // ids of the HUD elements
    double since_move_ = 0, since_time_ = 0, since_health_ = 0;
};

}  // namespace hearthvale
