#pragma once

#include <cmath>
#include <string>

#include "engine/base/vec.h"

// How a villager stands still for the players who talk with him. He walks on when the last talk is over.
namespace hearthvale {

class Mind;
struct Villager;

bool talks(const Villager& villager);

// Begins or prolongs the talk with a player. It lasts until `end_talk`, but no longer than `seconds`.
void begin_talk(Mind& self, const std::string& player, double seconds = INFINITY);
void end_talk(Mind& self, const std::string& player);
void end_expired_talks(Mind& self);
// Turns the villager to a position until all talks are over, unless he sits or lies.
void turn_to_partner(Mind& self, const Vec& pos);
// Makes the villager look where he looked before the talks, and walk on. Also has to be called when his land becomes
// active again, because talks end when it becomes inactive.
void go_on_after_talks(Mind& self);

}  // namespace hearthvale
