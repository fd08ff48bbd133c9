#include "engine/terrain/caves.h"

#include <algorithm>
#include <cmath>

namespace hearthvale {

Caves::Caves(std::uint64_t seed, const Registry& content)
    : one_({.spread = {56, 34, 56}, .seed = 201, .octaves = 1}, seed),
      other_({.spread = {56, 34, 56}, .seed = 202, .octaves = 1}, seed) {
    for (std::size_t id = 0; id < content.node_count(); ++id) {
        const NodeTraits& traits = content.traits(static_cast<NodeId>(id));
        can_cut_.push_back(content.node(static_cast<NodeId>(id)).is_ground_content &&
                           traits.liquid == LiquidType::none);
        falls_.push_back(traits.falling);
    }
}

void Caves::cut(NewLand& land, const Biomes& biomes, Random random) const {
    cut_tunnels(land);
    for (int halls = random.between(0, 2); halls > 0; --halls) cut_hall(land, biomes, random);
}

// Tunnels run where both noise fields are near 0.
void Caves::cut_tunnels(NewLand& land) const {
    constexpr float WIDTH = 0.085f;
    constexpr int MOUTH = 8;  // tunnels are narrow within this many nodes of the surface
    constexpr int SLICE = 4;  // layers along z that are worked on at once, so that the fields fit into the core's cache
    const auto roof = [](const Column& a, const Column& b) { return a.roof < b.roof; };
    const int highest = std::max_element(land.columns().begin(), land.columns().end(), roof)->roof;
    const int top = land.box().max.y;
    Box slice = land.box();
    slice.max.y = std::min(top, highest);
    if (slice.empty()) return;

    const auto cut_node = [&](Pos p, float off) {
        const Column& column = land.column(p.x, p.z);
        if (p.y > column.roof || !can_cut_[land.at(p).id]) return;
        if (p.y > column.ground - MOUTH && off > WIDTH / 2) return;
        // Sand and other falling nodes on top of the node are removed with it. Where they may reach into the chunk
        // above, the node stays.
        Pos above = p.above();
        while (above.y <= top && falls_[land.at(above).id]) ++above.y;
        const int soil = std::max(MOUTH, column.biome->depth_top + column.biome->depth_filler);
        if (above.y > top && top > column.ground - soil) return;
        for (; p != above; ++p.y) land.set(p, AIR);
    };
    std::vector<float> one, other;
    for (int z = land.box().min.z; z <= land.box().max.z; z += SLICE) {
        slice.min.z = z;
        slice.max.z = z + SLICE - 1;
        one_.map(slice, one);
        other_.map(slice, other);
        const float *a = one.data(), *b = other.data();
        for (Pos p{0, 0, z}; p.z <= slice.max.z; ++p.z)
            for (p.y = slice.min.y; p.y <= slice.max.y; ++p.y)
                for (p.x = slice.min.x; p.x <= slice.max.x; ++p.x, ++a, ++b)
                    if (const float off = std::max(std::abs(*a), std::abs(*b)); off < WIDTH) cut_node(p, off);
    }
}

void Caves::cut_hall(NewLand& land, const Biomes& biomes, Random& random) const {
    const Pos size{random.between(8, 17), random.between(5, 10), random.between(8, 17)};
    // The hall and its walls have to lie within this chunk, since the neighbouring chunks know nothing of them.
    const Box centres{land.box().min + size + Pos{2, 2, 2}, land.box().max - size - Pos{2, 2, 2}};
    const Pos centre{random.between(centres.min.x, centres.max.x), random.between(centres.min.y, centres.max.y),
                     random.between(centres.min.z, centres.max.z)};
    const Box box{centre - size - Pos{1, 1, 1}, centre + size + Pos{1, 1, 1}};
    if (!land.buried(box, 10)) return;

    const Biome& biome = biomes.at(land.column(centre.x, centre.z).climate, centre.y);
    const std::vector<NodeId>& liquids = biome.cave_liquids;
    const NodeId liquid = liquids.empty() ? AIR : random.pick(liquids);
    const int level = centre.y - random.between(0, size.y - 2);
    std::vector<float> rough;
    one_.map(box, rough);
    const float* wall = rough.data();
    for (Pos p = box.min; p.z <= box.max.z; ++p.z)
        for (p.y = box.min.y; p.y <= box.max.y; ++p.y)
            for (p.x = box.min.x; p.x <= box.max.x; ++p.x, ++wall) {
                const auto part = [](int offset, int radius) {
                    return static_cast<float>(offset * offset) / static_cast<float>(radius * radius);
                };
                const float far = part(p.x - centre.x, size.x) + part(p.y - centre.y, size.y) +
                                  part(p.z - centre.z, size.z) + std::abs(*wall);
                const NodeId id = land.at(p).id;
                if (far < 1 && can_cut_[id])
                    land.set(p, p.y <= level ? liquid : AIR);
                else if (far < 1.6f && p.y <= level && liquid != AIR && id == AIR)
                    land.set(p, biome.stone);  // so that the lake doesn't run out through a tunnel
            }
}

}  // namespace hearthvale
