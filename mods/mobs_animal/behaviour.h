#pragma once

#include <string_view>
#include <vector>

#include "mods/mobs/species.h"

// What the animals of this package do besides the usual behaviour. The list in init.cpp uses these functions.
namespace hearthvale {

class Default;

// Registers the items that a kind of animal yields, and their recipes.
void register_products(Engine& engine, std::string_view kind);

// Every ten seconds, an adult animal leaves an item behind with a chance of one in `one_in`. `timer` counts the seconds
// since the last try.
void leave_behind(Creature& mob, double& timer, double dtime, int one_in, const char* item, const char* sound);
// A right click may catch the animal, whoever owns it. The player gets the egg of a new animal of its type.
void pick_up(Creature& mob, Actor clicker);

// Hens lay eggs. Players can throw them, and some of the thrown eggs hatch.
bool lay_eggs(Creature& hen, double dtime, const Contacts&);
void register_eggs(Mobs& mobs, Default&);

// `MobState::food` counts the meals of an animal. After it has given milk or wool, it gives more once it has had the
// eighth meal from the ground, or the seventh from a hand.
bool graze(Creature& mob, Pos, const std::string& old, const std::string& with);
void fed(Creature& mob);
void milk(Creature& cow, Actor clicker);
void register_cheese(Mobs& mobs, Default&);

// Makes a species for each colour of wool.
std::vector<Species> sheep_of_all_colours(const Species& sheep);
void shear_or_dye(Creature& sheep, Actor clicker);
void bring_herd(Creature& first, const Vec& at);

void register_beehives(Mobs& mobs, Default& default_);

bool cough_up_hairball(Creature& kitten, double dtime, const Contacts&);
void register_hairball(Mobs& mobs, Default&);

bool dress_like_the_ground(Creature& bunny);
// Turns the bunny into a monster when the player holds a lava orb.
void enrage(Creature& bunny, Actor clicker);

}  // namespace hearthvale
