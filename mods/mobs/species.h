#pragma once

#include "mods/mobs/mobs.h"

namespace hearthvale {

// A type of creatures with what comes with it, as a row of a package's table.
struct Species {
    std::string name;
    std::string description;  // of its egg
    std::string image;
    bool addegg = false;  // the image is painted on an egg
    MobDef def;
    std::optional<MobSpawn> spawn;  // of this species, so it needs no name; left out, it comes from eggs alone
    std::string former_name;        // creatures in older worlds have it
};
void register_species(Mobs& mobs, const Species& species);

// How players keep an animal: by what they hold, a right click feeds it, puts a rune on it or catches it.
struct MobCare {
    int feed_count = 8;
    bool breed = true;
    Mobs::Capture capture;
    std::function<void(Creature&)> fed;           // after each meal
    std::function<void(Creature&, Actor)> other;  // what any other click does
};
// For `on_rightclick`.
std::function<void(Creature&, Actor)> kept(MobCare care);

// For `MobCare::other`: its owner tells it to stay where it is, and the next time to go on, by such an order.
std::function<void(Creature&, Actor)> stays(std::string order, std::string animation);

}  // namespace hearthvale
