#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/objects/player.h"
#include "engine/world/storage.h"

namespace hearthvale {

// The players who are in the world. All registered callbacks run, in the order of their registration.
class Players {
public:
    Players(Objects& objects, Storage& storage, bool singleplayer);

    Player* find(const std::string& name) const;  // null when the player isn't here
    const std::vector<Player*>& connected() const { return connected_; }
    bool singleplayer() const { return singleplayer_; }

    static bool is_name(std::string_view name);  // letters, digits, "_" and "-", at most 20

    // Returns nullptr when the name isn't allowed or the player is already here, and when his stored record is damaged.
    // Such a record stays as it is.
    Player* join(const std::string& name);
    void leave(Player& player);
    void respawn(Player& player);  // does nothing when the player is alive

    Callbacks<void(Player&)> on_new;  // on a player's first visit, before `on_join`
    Callbacks<void(Player&)> on_join;
    Callbacks<void(Player&)> on_leave;
    // Called after all `on_leave` callbacks, when the player has been stored.
    Callbacks<void(const std::string& name)> has_left;
    // Called before a player is placed elsewhere. Movement in his own steps or by what carries him doesn't count.
    Callbacks<void(Player&)> on_taken_away;
    Callbacks<void(Player&, const std::string& reason)> on_die;
    // Each callback is told whether an earlier one has placed the player, and returns whether it has placed him itself.
    // If none has, the player goes to `start_place`.
    std::vector<std::function<bool(Player&, bool placed)>> on_respawn;
    // A callback returns true when it has dealt with the blow, which then has no further effect.
    Callbacks<bool(Player&, const Punch&, int damage)> on_punch;

    // ---- For the engine.

    std::function<Vec()> start_place;  // returns the position of players whom no package has placed
    std::function<std::set<std::string>()> first_privileges;
    void save();

private:
    void died(Player& player, const std::string& reason);

    Objects& objects_;
    Storage& storage_;
    bool singleplayer_;
    std::vector<Player*> connected_;
};

}  // namespace hearthvale
