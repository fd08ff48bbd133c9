#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "mods/folkmind/people/info.h"
#include "mods/folkmind/talk/line_numbers.h"
#include "mods/folkmind/villager.h"

namespace hearthvale {

class Engine;
class Npc;
class Player;
class Random;
struct Dialogue;

// An answer that a player may give. It calls a function, or makes the villager say another dialogue.
struct Response {
    using Function = std::function<void(Npc& self, Player& player)>;

    Response(std::string text_, Function function) : text(std::move(text_)), action(std::move(function)) {}
    Response(std::string text_, Dialogue dialogue);

    std::string text;
    std::variant<Function, std::shared_ptr<const Dialogue>> action;

    static void fields(auto& r, auto&& field) {
        field("text", r.text);
        field("action", r.action);
    }
};
using Responses = std::vector<Response>;

// A line that villagers say. Its tags, such as "female", "phase1" or the name of an item, tell who says it and when.
//
//     folkmind.dialogue.register_dialogue(
//         {.text = "Hello! Have you been to the sea?",
//          .tags = Info::Tags{"female", "phase1"},
//          .responses = Responses{{"Yes, sure", Dialogue{.text = "It's so big!"}},
//                                 {"Never", [](Npc& self, Player& player) { ... }}}})
struct Dialogue {
    struct Flag {
        std::string name;
        Value value;
        static void fields(auto& r, auto&& field) {
            field("name", r.name);
            field("value", r.value);
        }
    };
    std::string text;
    // Only villagers whose flag has this value say the line. A flag that a villager doesn't have counts as false or 0.
    std::optional<Flag> flag;
    std::optional<Info::Tags> tags;      // if left out, they become "unisex" and "phase1" when it is registered
    std::optional<Responses> responses;  // the answers from which the player chooses
    int number = 0;                      // set when it is registered

    static void fields(auto& r, auto&& field) {
        field("text", r.text);
        field("flag", r.flag);
        field("tags", r.tags);
        field("responses", r.responses);
    }
};

// The tags of the dialogues about gifts.
namespace gift_tag {
inline constexpr const char *HINT = "gift_item_hint", *RESPONSE = "gift_item_response";
inline constexpr const char *LIKED = "gift_item_liked", *UNLIKED = "gift_item_unliked";
}  // namespace gift_tag

// All registered dialogues. Each villager knows a few of them.
class Dialogues {
public:
    explicit Dialogues(Engine& engine);

    // The most lines that a villager knows besides his hints, unless his occupation has a `max_count`.
    static constexpr int MAX_DIALOGUES = 4;

    // Registers a dialogue and returns its number, by which villagers remember it (see LineNumbers).
    int register_dialogue(Dialogue dialogue);
    // Returns the dialogues in the order in which they were registered.
    const std::vector<Dialogue>& registered_dialogues() const { return dialogues_; }
    const Dialogue* find(int number) const;  // null when there is none
    // Returns the numbers of all dialogues that have all the `tags`. Without `find_all`, also returns those that have
    // no other tags than these.
    std::vector<int> search_dialogue_by_tags(const Info::Tags& tags, bool find_all = false) const;
    // Returns the numbers of the dialogues about an item. `dialogue_type` and `item_type` are two of the tags above.
    // `phase` is "" for a disliked item.
    std::vector<int> get_dialogues_for_gift_item(const std::string& item_name, const char* dialogue_type,
                                                 const char* item_type, Gender gender, const std::string& phase) const;

    // Draws new lines for a villager in a phase of friendship, and chooses his hints about the items that he likes and
    // dislikes. He keeps his old lines when no registered line fits.
    void select_random_dialogues_for_npc(Villager& self, const std::string& phase) const;

private:
    Random& random_;
    LineNumbers numbers_;
    std::vector<Dialogue> dialogues_;
};

}  // namespace hearthvale
