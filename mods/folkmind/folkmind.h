#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/engine.h"
#include "mods/folkmind/mind/npc.h"
#include "mods/folkmind/people/newcomers.h"
#include "mods/folkmind/people/occupations.h"
#include "mods/folkmind/places/destination.h"
#include "mods/folkmind/places/locations.h"
#include "mods/folkmind/places/resting.h"
#include "mods/folkmind/talk/relationships.h"
#include "mods/folkmind/talk/talk.h"
#include "mods/folkmind/trade/trading.h"
#include "mods/folkmind/ways/ways.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {

class Doors;
class PlayerApi;

// The package of the villagers: creatures that have a name, a mind and a daily life. Other packages register their own
// types of villagers with it:
//
//     mobs.register_mob("my_package:npc", folkmind.villager_type({{"npc_male1.png"}}));
class FolkMind {
public:
    FolkMind(Engine& engine, Mobs& mobs, Doors& doors, PlayerApi& player_api);

    Engine& engine;

    // Returns the record of a villager, or nullptr when the creature is no villager or has no record yet.
    static const Villager* villager(const Creature& creature) { return creature.data<Villager>(); }
    static const Villager* villager(Object* object) {
        const Creature* const creature = Mobs::creature(object);
        return creature != nullptr ? villager(*creature) : nullptr;
    }
    // Returns the handle through which a villager is changed and made to act. It is valid for the current call only.
    Npc npc(Creature& creature) { return {*this, creature}; }

    // ---- Who villagers are
    Info info;
    Occupations occupations;
    Newcomers newcomers;

    // ---- What villagers can do, and the places and things that they use
    Skills skills;
    Ways ways;
    Locations locations;
    Resting resting;
    const Destinations destinations;

    // ---- How villagers get on with players
    Dialogues dialogue;
    Relationships relationships;
    Talk talk;
    Trading trade;

    // ---- Types of villagers

    // Returns the definition of a type of villagers: their body and the hooks that make them act. A package that
    // replaces the hook `do_custom` has to call `step` from its own function, and one that replaces the hook
    // `after_activate` has to call the function of that name below.
    MobDef villager_type(std::vector<TextureSet> textures);
    bool step(Creature& self);  // always returns false, so that the usual behaviour of creatures doesn't run
    void after_activate(Creature& self, double seconds_away);

    // Gives the villagers of a type their own skills in place of `skills`. The caller keeps ownership of `own`, which
    // has to live as long as this object.
    void use_skills(const std::string& type, const Skills& own) { skills_of_types_[type] = &own; }
    const Skills& skills_of(const Creature& creature) const;

private:
    // These two functions are called in nearly every step of every villager, and therefore have to be fast.

    // Whether something has pushed a villager, so that he moves otherwise than his mind made him move.
    static bool is_pushed(const Creature& self, const Villager& known);
    // Whether the node around or below a sitting or lying villager has changed.
    static bool has_resting_place_changed(const Creature& self, const Villager& known);
    void recover(Npc& self, bool pushed);

    std::map<std::string, const Skills*> skills_of_types_;
};

}  // namespace hearthvale
