#pragma once

namespace hearthvale {

class Default;
class Engine;
class Mobs;

// Farm and forest animals, and the items that they yield. Each kind has a setting that can leave it out: when
// "mobs_animal.cow" is false, there are no cows, no milk and no cheese.
class MobsAnimal {
public:
    MobsAnimal(Engine& engine, Mobs& mobs, Default& default_);
};

}  // namespace hearthvale
