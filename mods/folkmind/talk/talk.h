#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/play/forms.h"
#include "mods/folkmind/mind/npc.h"
#include "mods/folkmind/talk/dialogue.h"

namespace hearthvale {

class Mobs;

// The conversations of villagers with players: what a villager says, and what a player's answer does.
class Talk {
public:
    Talk(FolkMind& folkmind, Mobs& mobs);

    static constexpr const char* POSITIVE_GIFT_ANSWER_PREFIX = "Yes, give ";
    static constexpr const char* NEGATIVE_ANSWER_LABEL = "Nevermind";

    // Handles the click of a player on a villager. The villager turns to the player, and asks whether the item in the
    // player's hand is a gift, or starts a dialogue.
    void rightclick_interaction(Creature& self, Actor clicker);

    // Sends one player a line of a villager.
    void chat(const Villager& self, const std::string& player_name, const std::string& message) const;

    // Lets the villager say a line that fits him and the player, and that may ask for an answer.
    void start_dialogue(Npc& self, Player& player, bool show_married_dialogue = true);
    // Lets the villager say a dialogue, and shows the answers to it. Returns false when the flags of the villager don't
    // allow the dialogue.
    bool process_dialogue(Npc& self, Player& player, const Dialogue& dialogue);
    void show_yes_no_dialogue(Npc& self, Player& player, const std::string& prompt,
                              const std::string& positive_answer_label, Response::Function positive_callback,
                              const std::string& negative_answer_label, Response::Function negative_callback);
    // Returns a dialogue with one answer for each custom trade of a villager.
    Dialogue create_custom_trade_options(const Villager& self);

    // Shows a form to a player. The villager stands still as long as the player sees it. `on_fields` gets what the
    // player sends from the form, but only while the player is near the villager.
    using OnFields = std::function<void(Npc&, Player&, const Fields&)>;
    void show_form(Npc& self, const std::string& player_name, const std::string& form, const std::string& text,
                   OnFields on_fields);

private:
    struct OpenForm {
        ObjectId villager;
        std::string form;
        bool operator==(const OpenForm&) const = default;
    };

    // Returns the first dialogue that has all the tags, or nullptr when there is none.
    const Dialogue* tagged(const Info::Tags& tags) const;
    // Draws one of the villager's own lines. If he can say none of them, draws one that fits everybody of his gender.
    const Dialogue* pick_line(const Villager& self) const;
    std::optional<Dialogue> pick_dialogue(const Villager& self);
    void show_options_dialogue(Npc& self, Player& player, const Responses& responses);
    void closed(const std::string& player_name, const OpenForm& form);
    void close_left_forms();

    FolkMind& folkmind_;
    Mobs& mobs_;
    std::map<std::string, OpenForm> forms_;  // by player, who sees one form at a time
};

}  // namespace hearthvale
