#pragma once

#include "mods/townweave_folk/homes/settlement.h"
#include "mods/townweave_folk/homes/spawn_egg.h"
#include "mods/townweave_folk/homes/workplace_marker.h"

namespace hearthvale {

class Farming;

// The people of the villages: their type, their homes, what they say and like, their names, and their occupations.
class TownWeaveFolk {
public:
    TownWeaveFolk(Engine& engine, Mobs& mobs, TownWeave& townweave, FolkMind& folkmind, const Farming& farming);

    static constexpr const char* NPC = "townweave_folk:npc";

private:
    void register_dialogues();
    void register_gifts();
    void register_names();
    // Occupations, each in a file of its own.
    void register_basic();
    void register_farmer();
    void register_priest();
    // Returns six textures for each gender. `file` has places for the gender and the number, as in "npc_{}{}.png".
    static std::vector<Occupation::Texture> textures(const std::string& file, const std::string& occupation);

    FolkMind& folkmind_;
    const TownWeave& townweave_;
    const Farming& farming_;
    Spawner spawner_;
    WorkplaceMarker workplace_marker_;
    SpawnEgg spawn_egg_;
    Settlement settlement_;
};

}  // namespace hearthvale
