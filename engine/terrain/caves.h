#pragma once

#include "engine/base/random.h"
#include "engine/terrain/new_land.h"

namespace hearthvale {

// Cuts caves into new land: tunnels that wind through the whole world, and halls, some of them with a lake. Only nodes
// with `is_ground_content` are removed and, above tunnels, nodes that would fall, such as sand.
class Caves {
public:
    Caves(std::uint64_t seed, const Registry& content);

    void cut(NewLand& land, const Biomes& biomes, Random random) const;

private:
    void cut_tunnels(NewLand& land) const;
    void cut_hall(NewLand& land, const Biomes& biomes, Random& random) const;

    Noise one_, other_;
    std::vector<char> can_cut_, falls_;  // tables by node number
};

}  // namespace hearthvale
