#pragma once

#include <string_view>
#include <vector>

#include "mods/mobs/species.h"

// What animals of this package do in their own way, for the table of them in init.cpp.
namespace hearthvale {

class Default;

// Food and other things to carry that come from a kind of animal, and the recipes for them.
void register_products(Engine& engine, std::string_view kind);

// Each ten seconds of `timer`, one grown animal in so many leaves an item behind.
void leave_behind(Creature& mob, double& timer, double dtime, int one_in, const char* item, const char* sound);
// A right click picks up anybody's animal, as its egg.
void pick_up(Creature& mob, Actor clicker);

// Hens lay eggs. People throw them, and some hatch.
bool lay_eggs(Creature& hen, double dtime, const Moved&);
void register_eggs(Mobs& mobs, Default&);

// Who has given milk or wool eats eight times from the ground, or seven times from a hand, until there is more.
bool graze(Creature& mob, Pos, const std::string& old, const std::string& with);
void fed(Creature& mob);
void milk(Creature& cow, Actor clicker);
void register_cheese(Mobs& mobs, Default&);

// One species for each colour of wool.
std::vector<Species> sheep_of_all_colours(const Species& sheep);
void shear_or_dye(Creature& sheep, Actor clicker);
void bring_herd(Creature& first, const Vec& at);

void register_beehives(Mobs& mobs, Default& default_);

bool cough_up_hairball(Creature& kitten, double dtime, const Moved&);
void register_hairball(Mobs& mobs, Default&);

bool dress_like_the_ground(Creature& bunny);
void enrage(Creature& bunny, Actor clicker);

}  // namespace hearthvale
