#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

class Players;
struct Ways;

void register_following(Skills& skills, Ways& ways, const Players& players);

// A program that follows a player until the villager's flag `follow_flag` is set to false. When the villager doesn't
// see the player, he goes to where he last saw the player, and gives up after a minute.
struct Follow {
    static constexpr const char* NAME = "folkmind:follow";
    std::string target;  // has to be "player"
    std::string player_name;
    Value radius = 3;  // a number, also as text: how many nodes far he sees; it grows while the player is out of sight
    double max_radius = 20;
    double speed = 3;  // in nodes a second
    std::string follow_flag;
    std::string on_reach;  // the instruction that runs when he reaches the player, which also ends the program
    std::optional<Vec> last_seen;
    std::optional<double> lost_at;  // since when he hasn't seen the player, in seconds of the game clock
    static void fields(auto& r, auto&& field) {
        field("target", r.target);
        field("player_name", r.player_name);
        field("radius", r.radius);
        field("max_radius", r.max_radius);
        field("speed", r.speed);
        field("follow_flag", r.follow_flag);
        field("on_reach", r.on_reach);
        field("last_seen", r.last_seen);
        field("lost_at", r.lost_at);
    }
    void run(Mind& self) const;
    void go_on(Mind& self) const;
};

// The flag of a villager who follows a player. `follow_player` sets it, and makes him follow until it is false or he
// has lost the player. He ignores his schedule meanwhile.
inline constexpr const char* FOLLOWS = "follow_player";
void follow_player(Mind& self, const std::string& player_name);
// The flag of a villager who waits. `stay_here` sets it, and makes him wait where he is until a player asks him to
// follow, or until the hour at which he goes to bed.
inline constexpr const char* WAITS = "waits";
void stay_here(Mind& self);
bool waits(const Villager& villager);

}  // namespace hearthvale
