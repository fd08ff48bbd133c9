#pragma once

#include "engine/base/random.h"
#include "engine/terrain/new_land.h"

namespace hearthvale {

// Tunnels that wind through the whole world, and halls, some with a lake. They cut only ground content.
class Caves {
public:
    Caves(std::uint64_t seed, const Registry& content);

    void cut(NewLand& land, const Biomes& biomes, Random random) const;

private:
    void cut_tunnels(NewLand& land) const;
    void cut_hall(NewLand& land, const Biomes& biomes, Random& random) const;

    Noise one_, other_;
    std::vector<char> can_cut_, falls_;  // by node number
};

}  // namespace hearthvale
