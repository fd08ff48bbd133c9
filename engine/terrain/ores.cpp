#include "engine/terrain/ores.h"

#include <algorithm>
#include <cmath>

#include "engine/terrain/node_names.h"

namespace hearthvale {

Ores::Ores(const std::vector<OreDef>& defs, const Biomes& biomes, std::uint64_t world_seed, Registry& content,
           Log& log) {
    for (const OreDef& def : defs) {
        NodeNames names(content);
        const NodeId node = names.id(def.ore);
        std::vector<char> wherein = names.table(def.wherein);
        if (!names.known("ore " + def.ore, log)) continue;
        ores_.push_back({def, node, std::move(wherein), biomes.table(def.biomes),
                         Noise(def.noise_params.value_or(NoiseParams()), world_seed), world_seed + ores_.size(),
                         content.traits(node).falling});
    }
}

void Ores::place(NewLand& land, std::uint32_t chunk_seed) const {
    const auto lower = [](const Column& a, const Column& b) { return a.ground < b.ground; };
    const int highest = std::max_element(land.columns().begin(), land.columns().end(), lower)->ground;
    std::uint64_t seed = chunk_seed;
    for (const Ore& ore : ores_) {
        Random random(seed += 1ull << 32);
        const OreDef& def = ore.def;
        Box part = land.box();
        part.min.y = std::max(part.min.y, def.y_min);
        part.max.y = std::min(part.max.y, def.y_max);
        if (part.min.y > std::min(part.max.y, highest)) continue;
        if (def.ore_type == OreType::stratum) {
            ore.place_stratum(land, part);
        } else if (def.ore_type == OreType::sheet) {
            ore.place_sheet(land, part, random);
        } else {
            // Clusters are placed only up to the highest ground, since there is nothing to replace in the air above.
            part.max.y = std::min(part.max.y, highest);
            const Pos size{def.clust_size - 1, def.clust_size - 1, def.clust_size - 1};
            const double clusters = static_cast<double>(part.volume()) / def.clust_scarcity;
            for (int left = static_cast<int>(clusters + random.fraction()); left > 0; --left) {
                const Pos corner{random.between(part.min.x, part.max.x - size.x),
                                 random.between(part.min.y, part.max.y - size.y),
                                 random.between(part.min.z, part.max.z - size.z)};
                const Box cluster = Box{corner, corner + size}.intersection(part);
                if (def.ore_type == OreType::scatter)
                    ore.place_scatter(land, cluster, random);
                else
                    ore.place_blob(land, cluster);
            }
        }
    }
}

void Ores::Ore::replace(NewLand& land, Pos p) const {
    // Ores that fall, such as gravel, aren't placed above air, as in the roof of a cave. What lies below the chunk
    // isn't known here.
    if (falls && (p.y == land.box().min.y || land.at(p.below()).id == AIR)) return;
    if (wherein[land.at(p).id] && (def.biomes.empty() || biomes[land.column(p.x, p.z).biome->number]))
        land.set(p, node);
}

// Draws `clust_num_ores` nodes of the cluster, each as likely as any other, and replaces them where that is allowed.
void Ores::Ore::place_scatter(NewLand& land, Box cluster, Random& random) const {
    auto nodes = static_cast<int>(cluster.volume());
    int wanted = def.clust_num_ores;
    cluster.for_each([&](Pos p) {
        if (random.between(1, nodes--) > wanted) return;
        --wanted;
        replace(land, p);
    });
}

// Replaces the nodes where the noise exceeds the threshold by more than the distance from the middle, measured in units
// of `clust_size`.
void Ores::Ore::place_blob(NewLand& land, Box cluster) const {
    std::vector<float> values;
    noise.map(cluster, values);
    const Vec middle = (Vec(cluster.min) + Vec(cluster.max)) / 2;
    const float* value = values.data();
    for (Pos p = cluster.min; p.z <= cluster.max.z; ++p.z)
        for (p.y = cluster.min.y; p.y <= cluster.max.y; ++p.y)
            for (p.x = cluster.min.x; p.x <= cluster.max.x; ++p.x)
                if (*value++ - distance(p, middle) / def.clust_size > def.noise_threshold) replace(land, p);
}

// Replaces a layer of nodes. The noise gives the height of its middle in each column.
void Ores::Ore::place_stratum(NewLand& land, Box part) const {
    if (std::none_of(land.columns().begin(), land.columns().end(),
                     [&](const Column& c) { return biomes[c.biome->number] != 0; }))
        return;
    std::vector<float> heights;
    noise.map(part.min, CHUNK_SIZE, CHUNK_SIZE, heights);
    const float* height = heights.data();
    for (int z = part.min.z; z <= part.max.z; ++z)
        for (int x = part.min.x; x <= part.max.x; ++x) {
            const int low =
                static_cast<int>(std::floor(*height++ - static_cast<float>(def.stratum_thickness) / 2 + 0.5f));
            for (int y = std::max(low, part.min.y); y <= std::min(low + def.stratum_thickness - 1, part.max.y); ++y)
                replace(land, {x, y, z});
        }
}

// Replaces a column of nodes wherever the noise exceeds the threshold. The columns have their middle at the same height
// in all chunks of one level, so that they form a sheet.
void Ores::Ore::place_sheet(NewLand& land, Box part, Random& random) const {
    // The middle keeps away from the ends of the allowed heights: near the upper end, the sheet would lie above all
    // ground in some worlds.
    const int margin = std::min(def.column_height_max, (part.max.y - part.min.y) / 2);
    const int middle = Random(level_seed * 0x9e3779b97f4a7c15ull + static_cast<std::uint64_t>(land.box().min.y))
                           .between(part.min.y + margin, part.max.y - margin);
    std::vector<float> values;
    noise.map(part.min, CHUNK_SIZE, CHUNK_SIZE, values);
    const float* value = values.data();
    for (int z = part.min.z; z <= part.max.z; ++z)
        for (int x = part.min.x; x <= part.max.x; ++x) {
            if (*value++ <= def.noise_threshold) continue;
            const int height = random.between(def.column_height_min, def.column_height_max);
            const int low = middle - height / 2;
            for (int y = std::max(low, part.min.y); y <= std::min(low + height - 1, part.max.y); ++y)
                replace(land, {x, y, z});
        }
}

}  // namespace hearthvale
