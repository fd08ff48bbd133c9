#pragma once

namespace hearthvale {

class Default;
class Engine;
class Mobs;

// Animals of farm, forest and ice, and all that people get from them. The setting "mobs_animal.cow" leaves out cows
// with milk and cheese, and likewise each other kind.
class MobsAnimal {
public:
    MobsAnimal(Engine& engine, Mobs& mobs, Default& default_);
};

}  // namespace hearthvale
