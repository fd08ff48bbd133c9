#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/engine.h"
#include "mods/folkmind/dialogue.h"
#include "mods/folkmind/info.h"
#include "mods/folkmind/locations.h"
#include "mods/folkmind/npc.h"
#include "mods/folkmind/occupations.h"
#include "mods/folkmind/pathfinder.h"
#include "mods/folkmind/relationships.h"
#include "mods/folkmind/spawner.h"
#include "mods/folkmind/trade.h"
#include "mods/folkmind/turns.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {

class Doors;
class EarlierVillagers;
class PlayerApi;

// What is settled of a villager before he is drawn.
struct NpcInfo {
    std::string occupation_name;
    Value occupation_workplace_pos;  // as in a VillagerEntry
    std::optional<Gender> gender;
    std::optional<Age> age;
    std::string name;
    Info::Tags name_tags;  // in place of a name
    // Of whom the village has written down:
    std::optional<int> bed_nr;
    std::optional<Pos> bed;  // where his head lies
};

// What the bodies of villagers are like, of whatever type they are.
MobTraits villager_traits();

// Villagers: creatures with a name, a mind and a life of their own. A package registers their type, with the hooks that
// are named here:
//
//     .do_custom = [&](Creature& self, double, const Moved&) { return folkmind.step(self); },
//     .after_activate = [&](Creature& self, const std::string&, double away) { folkmind.after_activate(self, away); },
//     .on_rightclick = [&](Creature& self, Actor clicker) { folkmind.rightclick_interaction(self, clicker); }
class FolkMind {
public:
    FolkMind(Engine& engine, Mobs& mobs, Doors& doors, PlayerApi& player_api);
    ~FolkMind();

    Engine& engine;
    Info info;
    Skills skills;
    const WalkRules walk_rules;
    Locations locations;
    const Pathfinder pathfinder;
    Dialogues dialogue;
    Relationships relationships;
    Trading trade;
    Occupations occupations;
    Spawner spawner;
    std::unique_ptr<EarlierVillagers> earlier;  // with the setting "enable_earlier_villagers"

    // Null when a creature is none, or has not been drawn yet.
    static const Villager* villager(const Creature& creature) { return creature.data<Villager>(); }
    // To change one, or to make him act.
    Npc npc(Creature& creature) { return {*this, creature}; }

    // Draws who a creature is, by those who live in his house already, if there are any.
    void initialize(Creature& self, const NpcStats* npc_stats = nullptr, const NpcInfo& npc_info = {});
    std::pair<Gender, Age> draw_gender_and_age(const NpcStats* npc_stats) const;

    // ---- The hooks of villagers

    bool step(Creature& self);  // always false: nothing else makes him act
    void after_activate(Creature& self, double seconds_away);
    // He turns to the player, and asks whether what he holds is a gift, or talks with him.
    void rightclick_interaction(Creature& self, Actor clicker);

    // ---- Talk

    // A line that one player reads.
    void chat(const Villager& self, const std::string& player_name, const std::string& message) const;
    // He stands still and waits for as long as the player sees the form. What is sent from it reaches `on_fields` only
    // while he is still near the player.
    using OnFields = std::function<void(Npc&, Player&, const Fields&)>;
    void show_form(Npc& self, const std::string& player_name, const std::string& form, const std::string& text,
                   OnFields on_fields);

    // ---- Beds and seats, by the names of their nodes. Other packages may add theirs.

    struct Bed {
        double height = 1;  // above the node's middle, where he lies
    };
    std::map<std::string, Bed> beds;
    struct Seat {
        double forward = 0;  // from the node's middle, where he sits
    };
    std::map<std::string, Seat> sittable;

    // He sits or lies there, where nobody else can then. False: somebody else does.
    bool take_place(Mind& self, Pos place, bool mark);
    // He is on his way there, so that others look for another one.
    void reserve_place(Mind& self, Pos place);
    void leave_place(Creature& creature);

    // ---- What instructions ask

    Turns searches{engine.clock, 10};  // for ways

    // Whether a door or a gate lets somebody through who goes in that direction.
    bool is_open(Pos openable, std::optional<int> direction = {});
    void set_trading_status(Mind& self, TraderStatus status);

private:
    struct Talk {
        ObjectId villager;
        std::string form;
        bool operator==(const Talk&) const = default;
    };
    void end_talk(const std::string& player_name, Talk talk);
    std::vector<Pos> nodes_of(Pos place) const;
    void feel_place(Npc& self);
    void keep_place(Mind& self, Pos place, bool mark);
    std::string get_random_texture(const Villager& villager) const;
    std::string get_random_name(Gender gender, const Info::Tags& tags) const;

    Mobs& mobs_;
    Doors& doors_;
    PlayerApi& player_api_;
    std::map<std::string, Talk> talks_;  // by player, who has one at a time
};

}  // namespace hearthvale
