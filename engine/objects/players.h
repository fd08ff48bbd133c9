#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/objects/player.h"
#include "engine/world/storage.h"

namespace hearthvale {

// The players who are in the world.
class Players {
public:
    Players(Objects& objects, Storage& storage, bool singleplayer);

    Player* find(const std::string& name) const;  // null when the player isn't here
    const std::vector<Player*>& connected() const { return connected_; }
    bool singleplayer() const { return singleplayer_; }

    static bool is_name(std::string_view name);  // letters, digits, "_" and "-", at most 20 characters

    // Returns nullptr when the name isn't allowed, when the player is already here, when his stored record is damaged,
    // and when a callback has made him leave again. A damaged record stays as it is.
    Player* join(const std::string& name);
    void leave(Player& player);
    void respawn(Player& player);  // does nothing when the player is alive

    Callbacks<void(Player&)> on_new;  // on a player's first visit, before `on_join`
    Callbacks<void(Player&)> on_join;
    Callbacks<void(Player&)> on_leave;
    // Called after all `on_leave` callbacks, when the player has been stored.
    Callbacks<void(const std::string& name)> after_leave;
    // Called before `set_position` moves a player. Walking and riding don't count.
    Callbacks<void(Player&)> on_taken_away;
    Callbacks<void(Player&, const std::string& reason)> on_die;
    // Each callback is told whether an earlier one has placed the player, and returns whether it has placed him itself.
    // If none has, the player goes to `start_place`.
    std::vector<std::function<bool(Player&, bool placed)>> on_respawn;
    // A callback returns true when it has dealt with the blow, which then has no further effect.
    Callbacks<bool(Player&, const Punch&, int damage)> on_punch;

    // ---- For the engine.

    std::function<Vec()> start_place;  // where new players start, and respawn if no package places them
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
