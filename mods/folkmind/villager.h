#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/item_stack.h"
#include "engine/base/node.h"
#include "mods/folkmind/mind/hours.h"
#include "mods/folkmind/mind/process.h"
#include "mods/folkmind/places/place.h"
#include "mods/folkmind/talk/friends.h"
#include "mods/folkmind/trade/offer.h"
#include "mods/folkmind/ways/movement.h"

namespace hearthvale {

enum class Gender { male, female };
inline std::string_view enum_name(Gender gender) { return pick_name(gender, {"male", "female"}); }
enum class Age { adult, child };
inline std::string_view enum_name(Age age) { return pick_name(age, {"adult", "child"}); }

// The lines that a villager says, as numbers of registered dialogues.
struct ChosenDialogues {
    std::vector<int> normal;
    std::map<int, int> hints;  // lines about items: keys 1 and 2 for those that he likes, 3 and 4 for the disliked ones

    static void fields(auto& r, auto&& field) {
        field("normal", r.normal);
        field("hints", r.hints);
    }
};

struct NpcState {
    struct Punching {
        double last_punch_time = 0;  // in seconds of the game clock
        static void fields(auto& r, auto&& field) { field("last_punch_time", r.last_punch_time); }
    };
    bool is_in_dialogue = false;  // whether he talks; `Villager::talks_until`, which isn't stored, says with whom
    Movement movement;
    Punching punch;

    static void fields(auto& r, auto&& field) {
        field("is_in_dialogue", r.is_in_dialogue);
        field("movement", r.movement);
        field("punch", r.punch);
    }
};

// The record that makes a creature a villager. What every creature has, such as an owner or a size, is stored with the
// creature itself. A field that is missing or damaged in a stored record gets its default value from here.
struct Villager {
    static constexpr std::size_t SLOTS = 16;

    bool initialized = false;  // false until `Newcomers::initialize` has drawn his name, looks and so on
    std::string npc_name;
    std::string npc_id;  // four digits, a colon and his name, such as "1234:Ada"; no player has such a name
    Gender gender = Gender::male;
    Age age = Age::adult;
    std::string selected_texture;
    std::string occupation_name;

    bool enable_rightclick_interaction = true;
    std::optional<double> yaw_before_interaction;  // where he looked before he turned to the player who talks with him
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
    double timers_at = 0;  // when the timers of `execution` were last brought up to date, in seconds of the game clock

    // ---- Not stored

    double wakes_at = 0;        // nothing but his schedule is due before this time, in seconds of the game clock
    Vec pace;                   // the velocity that his mind gave his body
    NodeId stands_in = IGNORE;  // the node around his feet, by which he notices changes while he sits or lies
    NodeId stands_on = IGNORE;  // the node below his feet, for the same purpose
    // When the talk with each player ends at the latest, by the player's name, in seconds of the game clock.
    std::map<std::string, double> talks_until;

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

// The daily schedule of a villager. It is a record of its own because it is long and changes less often than the rest
// of him. Otherwise it would be stored again with each of those changes.
struct Habits {
    Schedules schedules;

    static void fields(auto& r, auto&& field) { field("schedules", r.schedules); }
};

}  // namespace hearthvale
