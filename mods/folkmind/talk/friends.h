#pragma once

#include <string>
#include <vector>

#include "engine/base/describe.h"

// What is stored of a villager's tastes, and of his friendships with players.
namespace hearthvale {

// The items that a villager likes and dislikes, by their names; "" where there is none.
struct GiftData {
    struct Favorites {
        std::string fav1, fav2;
        static void fields(auto& r, auto&& field) {
            field("fav1", r.fav1);
            field("fav2", r.fav2);
        }
    };
    struct Disliked {
        std::string dis1, dis2;
        static void fields(auto& r, auto&& field) {
            field("dis1", r.dis1);
            field("dis2", r.dis2);
        }
    };
    Favorites favorite_items;
    Disliked disliked_items;
    bool enable_gift_items_hints = true;

    static void fields(auto& r, auto&& field) {
        field("favorite_items", r.favorite_items);
        field("disliked_items", r.disliked_items);
        field("enable_gift_items_hints", r.enable_gift_items_hints);
    }
};

// A villager's friendship with one player. Intervals and timers are seconds.
struct Relationship {
    std::string name;
    double points = 0;
    std::string phase = "phase1";
    double gift_interval = 360;
    double gift_timer_value = 0;
    double relationship_decrease_interval = 720;
    double relationship_decrease_timer_value = 0;
    double talk_timer_value = 0;

    // Lets time pass. The timers run one after the other: first `gift_timer_value`, until the villager takes another
    // gift, then `talk_timer_value`, until another talk counts, and then `relationship_decrease_timer_value`, until the
    // friendship loses points.
    void pass_time(double seconds);
    double time_to_loss() const;

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("points", r.points);
        field("phase", r.phase);
        field("gift_interval", r.gift_interval);
        field("gift_timer_value", r.gift_timer_value);
        field("relationship_decrease_interval", r.relationship_decrease_interval);
        field("relationship_decrease_timer_value", r.relationship_decrease_timer_value);
        field("talk_timer_value", r.talk_timer_value);
    }
};

// All friendships of a villager. They are a record of their own because they seldom change, so that they aren't stored
// again each time that the rest of the villager is.
struct Friends {
    std::vector<Relationship> relationships;
    double relationships_at = 0;  // when the timers were last brought up to date, in seconds of the game clock
    double decays_at = 0;  // when the friendships have to be looked at again, in seconds of the game clock; not stored

    static void fields(auto& r, auto&& field) {
        field("relationships", r.relationships);
        field("relationships_at", r.relationships_at);
    }
};

}  // namespace hearthvale
