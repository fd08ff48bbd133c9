#pragma once

#include "mods/mobs/mobs.h"

namespace hearthvale {

// A type of creatures with its egg and its spawn rule. Packages list their types in arrays of these.
struct Species {
    std::string name;
    std::string description;  // of its egg
    std::string image;        // of its egg, too
    bool addegg = false;      // paints the image on an egg
    MobDef def;
    std::optional<MobSpawn> spawn;  // needs no name; without a rule, the creatures don't appear by themselves
    std::string former_name;        // the type's name in older worlds
};
void register_species(Mobs& mobs, const Species& species);

// How players look after a creature. Depending on what the player holds, a right click feeds it, protects it with a
// rune or catches it.
struct MobCare {
    int feed_count = 8;
    bool breed = true;
    Mobs::Capture capture;
    std::function<void(Creature&)> fed;           // called after each meal
    std::function<void(Creature&, Actor)> other;  // called when the click did none of this, or missed the catch
};
// Returns a function for `MobDef::on_rightclick`.
std::function<void(Creature&, Actor)> care_on_click(MobCare care);

// Returns a function for `MobCare::other`: with each click, the owner switches the creature between the orders "stand"
// and `order`.
std::function<void(Creature&, Actor)> toggle_order(std::string order, std::string animation);

}  // namespace hearthvale
