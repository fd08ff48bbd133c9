#pragma once

#include "mods/folkmind/folkmind.h"

namespace hearthvale {

// The people of the villages: their type, what they say, what they like, and what they are called.
class TownWeaveFolk {
public:
    TownWeaveFolk(Engine& engine, Mobs& mobs, FolkMind& folkmind);

    static constexpr const char* NPC = "townweave_folk:npc";

private:
    void register_dialogues();
    void register_gifts();
    void register_names();
    void register_npc(Mobs& mobs);

    FolkMind& folkmind_;
};

}  // namespace hearthvale
