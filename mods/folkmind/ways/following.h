#pragma once

#include "mods/folkmind/mind/mind.h"

namespace hearthvale {

class FolkMind;

void register_following(FolkMind& folkmind);

// A program that goes behind a player, until the villager's flag `follow_flag` is false. Out of sight of the player,
// the villager goes to where he last saw him, and gives up after a minute.
struct Follow {
    static constexpr const char* NAME = "folkmind:follow";
    std::string target;  // "player"
    std::string player_name;
    Value radius = 3;  // within which he looks for the player; it grows while he doesn't find him
    double max_radius = 20;
    double speed = 3;
    std::string follow_flag;
    std::string on_reach;  // an instruction that runs with `player_name` once he is there, and ends the program
    std::optional<Vec> last_seen;
    std::optional<double> lost_at;  // the second of the game since which he hasn't seen the player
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

// The villager leaves all else to follow a player, also what an hour would have him do, until this flag is false.
inline constexpr const char* FOLLOWS = "follow_player";
void follow_player(Mind& self, const std::string& player_name);
// The villager waits where he is, until he is called or the hour comes at which he goes to bed. This flag says so.
inline constexpr const char* WAITS = "waits";
void stay_here(Mind& self);

}  // namespace hearthvale
