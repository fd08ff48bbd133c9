#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/item_stack.h"
#include "mods/folkmind/process.h"

namespace hearthvale {

enum class Gender { male, female };
inline std::string_view enum_name(Gender gender) { return pick_name(gender, {"male", "female"}); }
enum class Age { adult, child };
inline std::string_view enum_name(Age age) { return pick_name(age, {"adult", "child"}); }

// ---- What he is to players

// Names of items; "" where there is none.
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

// How he stands with one player. Intervals and timers are seconds.
struct Relationship {
    std::string name;
    double points = 0;
    std::string phase = "phase1";
    double gift_interval = 360;
    double gift_timer_value = 0;
    double relationship_decrease_interval = 720;
    double relationship_decrease_timer_value = 0;
    double talk_timer_value = 0;

    // Each timer runs when the one before it is full: the next gift, the next talk that counts, and at last a loss.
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

// Whom he knows. It stands apart from the rest of him, which changes all the time: so it seldom has to be stored.
struct Friends {
    std::vector<Relationship> relationships;
    double relationships_at = 0;  // the second of the game at which their timers were true
    double cools_at = 0;          // before that second nobody loses points; only while he is here

    static void fields(auto& r, auto&& field) {
        field("relationships", r.relationships);
        field("relationships_at", r.relationships_at);
    }
};

// His lines, by the numbers of registered dialogues.
struct ChosenDialogues {
    std::vector<int> normal;
    std::map<int, int> hints;  // 1 and 2 about what he likes, 3 and 4 about what he dislikes

    static void fields(auto& r, auto&& field) {
        field("normal", r.normal);
        field("hints", r.hints);
    }
};

enum class TraderStatus { none, casual, trader };
inline std::string_view enum_name(TraderStatus status) { return pick_name(status, {"none", "casual", "trader"}); }

enum class OfferType { buy, sell };  // the villager buys, or sells
inline std::string_view enum_name(OfferType type) { return pick_name(type, {"buy", "sell"}); }

struct Offer {
    OfferType offer_type = OfferType::buy;
    ItemStack item;
    std::vector<ItemStack> price;
    // Of custom trades: what he says, and what the answer to it is called.
    std::string option_prompt, dialogue_prompt, button_prompt;

    static void fields(auto& r, auto&& field) {
        field("offer_type", r.offer_type);
        field("item", r.item);
        field("price", r.price);
        field("option_prompt", r.option_prompt);
        field("dialogue_prompt", r.dialogue_prompt);
        field("button_prompt", r.button_prompt);
    }
};

// How a dedicated trader deals in one kind of item.
struct TradeListEntry {
    std::optional<int> max_item_buy_count, max_item_sell_count;
    std::optional<int> amount_to_keep;
    std::optional<int> item_bought_count, item_sold_count;
    std::optional<OfferType> last_offer_type;

    static void fields(auto& r, auto&& field) {
        field("max_item_buy_count", r.max_item_buy_count);
        field("max_item_sell_count", r.max_item_sell_count);
        field("amount_to_keep", r.amount_to_keep);
        field("item_bought_count", r.item_bought_count);
        field("item_sold_count", r.item_sold_count);
        field("last_offer_type", r.last_offer_type);
    }
};

struct TraderData {
    TraderStatus trader_status = TraderStatus::none;
    std::vector<Offer> buy_offers, sell_offers;
    std::map<std::string, TradeListEntry> trade_list;  // by item
    std::vector<Offer> custom_trades;

    const std::vector<Offer>& offers(OfferType type) const { return type == OfferType::buy ? buy_offers : sell_offers; }

    static void fields(auto& r, auto&& field) {
        field("trader_status", r.trader_status);
        field("buy_offers", r.buy_offers);
        field("sell_offers", r.sell_offers);
        field("trade_list", r.trade_list);
        field("custom_trades", r.custom_trades);
    }
};

// ---- What he has and where he is at home

// A node that he uses, and where he stands to use it.
struct Place {
    enum class Status { shared, owned };

    std::string type;
    Pos pos, access_node;
    Status status = Status::shared;

    static void fields(auto& r, auto&& field) {
        field("type", r.type);
        field("pos", r.pos);
        field("access_node", r.access_node);
        field("status", r.status);
    }
};
inline std::string_view enum_name(Place::Status status) { return pick_name(status, {"shared", "owned"}); }

// What he is doing with his body.
struct Movement {
    struct Walking {
        bool is_walking = false;
        std::optional<Vec> target_pos;  // where the present step ends

        static void fields(auto& r, auto&& field) {
            field("is_walking", r.is_walking);
            field("target_pos", r.target_pos);
        }
    };
    bool is_idle = false, is_sitting = false, is_laying = false;
    Walking walking;
    double yaw = 0;            // of who sits or lies: so he is found again
    std::optional<Pos> place;  // on what, or where he is on his way to sit or lie

    bool rests() const { return is_sitting || is_laying; }

    static void fields(auto& r, auto&& field) {
        field("is_idle", r.is_idle);
        field("is_sitting", r.is_sitting);
        field("is_laying", r.is_laying);
        field("walking", r.walking);
        field("yaw", r.yaw);
        field("place", r.place);
    }
};

struct NpcState {
    struct Punching {
        double last_punch_time = 0;  // in the game's seconds
        static void fields(auto& r, auto&& field) { field("last_punch_time", r.last_punch_time); }
    };
    bool is_in_dialogue = false;
    Movement movement;
    Punching punch;

    static void fields(auto& r, auto&& field) {
        field("is_in_dialogue", r.is_in_dialogue);
        field("movement", r.movement);
        field("punch", r.punch);
    }
};

// What makes a creature a villager. What each creature has, such as an owner, a size or whether it is a child, stays
// with the creature. All of it is stored; a field that is missing or damaged begins as it stands here.
struct Villager {
    static constexpr std::size_t SLOTS = 16;

    bool initialized = false;  // false: his first step draws who he is
    std::string npc_name;
    std::string npc_id;  // four digits, a colon and his name: no player is called so
    Gender gender = Gender::male;
    Age age = Age::adult;
    std::string selected_texture;
    std::string occupation_name;

    bool enable_rightclick_interaction = true;
    std::optional<double> yaw_before_interaction;  // where he looked, while he turns to who talks with him
    bool can_have_relationship = false;
    bool can_receive_gifts = false;
    GiftData gift_data;
    std::string is_married_to;
    ChosenDialogues dialogues;
    TraderData trader_data;

    std::array<ItemStack, SLOTS> inventory;
    std::map<std::string, Place> places_map;

    std::map<std::string, Value> flags;
    Variables data;
    NpcState npc_state;
    Execution execution;
    double timers_at = 0;  // the second of the game at which all his timers were true

    // ---- Only while he is here

    bool is_earlier = false;                 // his programs have neither timers nor callbacks beside them
    double wakes_at = 0;                     // nothing is due before that second
    std::map<std::string, double> partners;  // players for whom he waits, and until which second

    static void fields(auto& r, auto&& field) {
        field("initialized", r.initialized);
        field("npc_name", r.npc_name);
        field("npc_id", r.npc_id);
        field("gender", r.gender);
        field("age", r.age);
        field("selected_texture", r.selected_texture);
        field("occupation_name", r.occupation_name);
        field("enable_rightclick_interaction", r.enable_rightclick_interaction);
        field("yaw_before_interaction", r.yaw_before_interaction);
        field("can_have_relationship", r.can_have_relationship);
        field("can_receive_gifts", r.can_receive_gifts);
        field("gift_data", r.gift_data);
        field("is_married_to", r.is_married_to);
        field("dialogues", r.dialogues);
        field("trader_data", r.trader_data);
        field("inventory", r.inventory);
        field("places_map", r.places_map);
        field("flags", r.flags);
        field("data", r.data);
        field("npc_state", r.npc_state);
        field("execution", r.execution);
        field("timers_at", r.timers_at);
    }
};

// What he does by the hour. It stands apart, since it hardly ever changes and is the longest of what is stored of him.
struct Habits {
    Schedules schedules;

    static void fields(auto& r, auto&& field) { field("schedules", r.schedules); }
};

}  // namespace hearthvale
