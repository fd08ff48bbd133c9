#pragma once

namespace hearthvale {

class Engine;
class Mobs;

// Wild animals of air, water and wood.
class Critters {
public:
    Critters(Engine& engine, Mobs& mobs);
};

}  // namespace hearthvale
