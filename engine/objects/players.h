#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/objects/player.h"
#include "engine/world/storage.h"

namespace hearthvale {

// Who is in the world. Callbacks run in the order of registration, all of them.
class Players {
public:
    Players(Objects& objects, Storage& storage, bool singleplayer);

    Player* find(const std::string& name) const;  // null when he isn't here
    const std::vector<Player*>& connected() const { return connected_; }
    bool singleplayer() const { return singleplayer_; }

    static bool is_name(std::string_view name);  // letters, digits, "_" and "-", at most 20

    // Null for a name that is none or already here, and for a player whose record is damaged: it
    // stays as it is.
    Player* join(const std::string& name);
    void leave(Player& player);
    void respawn(Player& player);  // does nothing for the living

    Callbacks<void(Player&)> on_new;  // his first visit; before `on_join`
    Callbacks<void(Player&)> on_join;
    Callbacks<void(Player&)> on_leave;
    Callbacks<void(const std::string& name)> has_left;  // after all have heard of it and he was stored
    // Somebody is about to place him elsewhere; his own steps and what carries him don't count.
    Callbacks<void(Player&)> on_taken_away;
    Callbacks<void(Player&, const std::string& reason)> on_die;
    // Told whether an earlier one has placed the player; answers whether it has. When none has, the
    // engine places him.
    std::vector<std::function<bool(Player&, bool placed)>> on_respawn;
    // Answers true when it has dealt with the blow.
    Callbacks<bool(Player&, const Punch&, int damage)> on_punch;

    // ---- For the engine.

    std::function<Vec()> start_place;  // where players stand whom no package has placed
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
