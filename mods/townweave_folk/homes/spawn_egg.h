#pragma once

#include "mods/townweave_folk/homes/spawner.h"

namespace hearthvale {

// An item with which players bring villagers of a type to any house.
class SpawnEgg {
public:
    SpawnEgg(FolkMind& folkmind, Spawner& spawner, std::string type);

private:
    void show_form(Actor player, Pos pos);
    // False: the fields don't tell how far to look for a house.
    bool use(Pos pos, Fields fields);

    FolkMind& folkmind_;
    Spawner& spawner_;
    const std::string type_;
};

}  // namespace hearthvale
