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

class FolkMind;
class Npc;
class Player;
struct Dialogue;

// An answer that a player may give. It makes something happen, or the villager say another thing.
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
    std::optional<Flag> flag;            // only a villager with this flag says it; an unset one counts as false and 0
    std::optional<Info::Tags> tags;      // of a registered one: "unisex" and "phase1" when there are none
    std::optional<Responses> responses;  // the villager waits for one of them
    int number = 0;                      // of a registered one

    static void fields(auto& r, auto&& field) {
        field("text", r.text);
        field("flag", r.flag);
        field("tags", r.tags);
        field("responses", r.responses);
    }
};

// All lines of villagers, and which of them each villager knows.
class Dialogues {
public:
    explicit Dialogues(FolkMind& folkmind);

    static constexpr int MAX_DIALOGUES = 4;  // that one villager knows

    // Answers the line's number, by which villagers know it. A new world numbers its lines as they are registered.
    int register_dialogue(Dialogue dialogue);
    // In the order in which they were registered.
    const std::vector<Dialogue>& registered_dialogues() const { return dialogues_; }
    const Dialogue* find(int number) const;  // null when there is none
    // The numbers of all lines that have all the tags. Unless `find_all`, also of those that have none but these.
    std::vector<int> search_dialogue_by_tags(const Info::Tags& tags, bool find_all = false) const;

    // Draws a villager's lines for a phase of friendship, and hints at what he likes now. Where nobody has written any
    // lines for the phase, he keeps those that he has.
    void select_random_dialogues_for_npc(Villager& self, const std::string& phase) const;

private:
    FolkMind& folkmind_;
    LineNumbers numbers_;
    std::vector<Dialogue> dialogues_;
};

}  // namespace hearthvale
