#pragma once

#include "mods/townweave_folk/homes/spawner.h"

namespace hearthvale {

// An item with which players create villagers for any house.
class SpawnEgg {
public:
    SpawnEgg(FolkMind& folkmind, Spawner& spawner, std::string type);

private:
    void show_form(Actor player, Pos pos);
    // Creates a villager as the form says. Returns false when the radius or the height of the search isn't a number.
    bool use(Pos pos, Fields fields);

    FolkMind& folkmind_;
    Spawner& spawner_;
    const std::string type_;
};

}  // namespace hearthvale
