#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/engine.h"
#include "mods/folkmind/mind/npc.h"
#include "mods/folkmind/people/newcomers.h"
#include "mods/folkmind/people/occupations.h"
#include "mods/folkmind/places/locations.h"
#include "mods/folkmind/places/resting.h"
#include "mods/folkmind/talk/relationships.h"
#include "mods/folkmind/talk/talk.h"
#include "mods/folkmind/trade/trading.h"
#include "mods/folkmind/ways/openables.h"
#include "mods/folkmind/ways/pathfinder.h"
#include "mods/folkmind/ways/turns.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {

class Doors;
class PlayerApi;

// Villagers: creatures with a name, a mind and a life of their own. A package registers their type:
//
//     mobs.register_mob("my_package:npc", folkmind.villager_type({{"npc_male1.png"}}));
class FolkMind {
public:
    FolkMind(Engine& engine, Mobs& mobs, Doors& doors, PlayerApi& player_api);

    Engine& engine;

    // Null when a creature is no villager, or has not been drawn yet.
    static const Villager* villager(const Creature& creature) { return creature.data<Villager>(); }
    // To change a villager, or to make him act.
    Npc npc(Creature& creature) { return {*this, creature}; }

    // ---- Who he is
    Info info;
    Occupations occupations;
    Newcomers newcomers;

    // ---- What he can do, how he gets there, and what he uses
    Skills skills;
    const WalkRules walk_rules;
    const Pathfinder pathfinder;
    Turns searches;  // for ways
    Openables openables;
    Locations locations;
    Resting resting;

    // ---- How he gets on with players
    Dialogues dialogue;
    Relationships relationships;
    Talk talk;
    Trading trade;

    // ---- Types of villagers

    // The body of villagers and the hooks that make them act. A package that wants more of a hook calls the function of
    // this name from its own.
    MobDef villager_type(std::vector<TextureSet> textures);
    bool step(Creature& self);  // always false: villagers don't move as other creatures do
    void after_activate(Creature& self, double seconds_away);

    // Villagers of a type may have skills of their own. They stay with the caller.
    void use_skills(const std::string& type, const Skills& own) { skills_of_types_[type] = &own; }
    const Skills& skills_of(const Creature& creature) const;

private:
    // Whether something has pushed a villager, and whether what he sits or lies in has changed. These are asked in each
    // step.
    static bool is_pushed(const Creature& self, const Villager& known);
    static bool is_moved_in_rest(const Creature& self, const Villager& known);
    void recover(Npc& self, bool pushed);

    std::map<std::string, const Skills*> skills_of_types_;
};

}  // namespace hearthvale
