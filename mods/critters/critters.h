#pragma once

namespace hearthvale {

class Mobs;

// Wild animals of air, water and wood.
class Critters {
public:
    explicit Critters(Mobs& mobs);
};

}  // namespace hearthvale
