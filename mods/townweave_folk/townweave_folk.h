#pragma once

#include "mods/folkmind/settlement.h"

namespace hearthvale {

// The people of the villages: their type, what they say and like, what they are called, and what they do all day.
class TownWeaveFolk {
public:
    TownWeaveFolk(Engine& engine, Mobs& mobs, TownWeave& townweave, FolkMind& folkmind);

    static constexpr const char* NPC = "townweave_folk:npc";

private:
    void register_dialogues();
    void register_gifts();
    void register_names();
    // Those with occupations each stand in a file of their own.
    void register_basic();
    void register_farmer();
    void register_priest();
    void register_npc(Mobs& mobs);
    // Six pictures for each gender, which the file's name has in two places: "npc_{}{}.png".
    static std::vector<Occupation::Texture> textures(const std::string& file, const std::string& occupation);

    FolkMind& folkmind_;
    Settlement settlement_;
};

}  // namespace hearthvale
