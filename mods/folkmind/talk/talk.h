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

// Villagers in talk with players: what they say to them, and what follows from an answer.
class Talk {
public:
    Talk(FolkMind& folkmind, Mobs& mobs);

    static constexpr const char* POSITIVE_GIFT_ANSWER_PREFIX = "Yes, give ";
    static constexpr const char* NEGATIVE_ANSWER_LABEL = "Nevermind";

    // A player clicks a villager, who turns to him, and asks whether the item in his hand is a gift, or talks with him.
    void rightclick_interaction(Creature& self, Actor clicker);

    // Sends one player a line of a villager.
    void chat(const Villager& self, const std::string& player_name, const std::string& message) const;

    // The villager says something that fits him and the player, and may wait for an answer.
    void start_dialogue(Npc& self, Player& player, bool show_married_dialogue = true);
    // False: the dialogue isn't for this villager to say.
    bool process_dialogue(Npc& self, Player& player, const Dialogue& dialogue);
    void show_yes_no_dialogue(Npc& self, Player& player, const std::string& prompt,
                              const std::string& positive_answer_label, Response::Function positive_callback,
                              const std::string& negative_answer_label, Response::Function negative_callback);
    // An answer for each custom trade of a villager.
    Dialogue create_custom_trade_options(const Villager& self);

    // The villager stands still and waits for as long as the player sees the form. What is sent from it reaches
    // `on_fields` only while the villager is still near the player.
    using OnFields = std::function<void(Npc&, Player&, const Fields&)>;
    void show_form(Npc& self, const std::string& player_name, const std::string& form, const std::string& text,
                   OnFields on_fields);

private:
    struct OpenForm {
        ObjectId villager;
        std::string form;
        bool operator==(const OpenForm&) const = default;
    };

    // The first line with all the tags; null when there is none.
    const Dialogue* tagged(const Info::Tags& tags) const;
    // One of the villager's lines that he may say, or else of those that fit everybody of his gender.
    const Dialogue* pick_line(const Villager& self) const;
    std::optional<Dialogue> pick_dialogue(const Villager& self);
    void show_options_dialogue(Npc& self, Player& player, const Responses& responses);
    void closed(const std::string& player_name, const OpenForm& form);
    void close_left_forms();

    FolkMind& folkmind_;
    Mobs& mobs_;
    std::map<std::string, OpenForm> forms_;  // by player, who sees one at a time
};

}  // namespace hearthvale
