#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "mods/folkmind/info.h"
#include "mods/folkmind/villager.h"

namespace hearthvale {

class FolkMind;
class Npc;
class Player;
struct Dialogue;

// What a player may answer. Then something happens, or the villager says another thing.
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

// What villagers say. Tags, such as "female", "phase1" or the name of an item, tell who says it and when.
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
    std::optional<Flag> flag;            // only who has this flag says it; one that was never set counts as false and 0
    std::optional<Info::Tags> tags;      // of a registered one: "unisex" and "phase1" when there are none
    std::optional<Responses> responses;  // he waits for one of them

    static void fields(auto& r, auto&& field) {
        field("text", r.text);
        field("flag", r.flag);
        field("tags", r.tags);
        field("responses", r.responses);
    }
};

// All that villagers can say, and how they talk with players.
class Dialogues {
public:
    explicit Dialogues(FolkMind& folkmind) : folkmind_(folkmind) {}

    // ---- Dialogues are numbered from 1 on as they are registered. Stored villagers know theirs by these numbers.

    static constexpr int MAX_DIALOGUES = 4;  // that one villager knows

    int register_dialogue(Dialogue dialogue);
    const std::vector<Dialogue>& registered_dialogues() const { return dialogues_; }
    const Dialogue* find(int number) const;  // null when there is none
    // Those that have all the tags. Unless `find_all`, also those that have none but these.
    std::vector<int> search_dialogue_by_tags(const Info::Tags& tags, bool find_all = false) const;

    // His lines for a phase of friendship, and hints at what he likes now. Where nobody has written any lines for the
    // phase, he keeps those that he has.
    void select_random_dialogues_for_npc(Villager& self, const std::string& phase) const;

    // ---- Talk

    // He says something that fits him and the player, and may wait for an answer.
    void start_dialogue(Npc& self, Player& player, bool show_married_dialogue = true) const;
    // False: it isn't for him to say.
    bool process_dialogue(Npc& self, Player& player, const Dialogue& dialogue) const;
    void show_yes_no_dialogue(Npc& self, Player& player, const std::string& prompt,
                              const std::string& positive_answer_label, Response::Function positive_callback,
                              const std::string& negative_answer_label, Response::Function negative_callback) const;
    // An answer for each of his custom trades.
    Dialogue create_custom_trade_options(const Villager& self) const;

    static constexpr const char* POSITIVE_GIFT_ANSWER_PREFIX = "Yes, give ";
    static constexpr const char* NEGATIVE_ANSWER_LABEL = "Nevermind";

private:
    std::optional<Dialogue> pick_dialogue(const Villager& self) const;
    void show_options_dialogue(Npc& self, Player& player, const Responses& responses) const;

    FolkMind& folkmind_;
    std::vector<Dialogue> dialogues_;
};

}  // namespace hearthvale
