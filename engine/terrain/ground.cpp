/*
 * Turns the heights and climates of columns into nodes in three steps that depend on each other.
 * choose_biomes() gives each column its climate and biome, lay_ground() uses them to lay water,
 * soil and stone, and lay_dust() later covers what lies on top. Heights passed to fill() aren't
 * clipped to the chunk here, as the ground of a column may lie above or below it.
 */
#include "engine/terrain/ground.h"

#include <algorithm>
#include <map>

#include "engine/base/random.h"

namespace hearthvale {
namespace {

constexpr int SEA = Relief::SEA;

void lay_column(NewLand& land, int x, int z, const Biomes& biomes) {
    const Column& column = land.column(x, z);
    const Biome& biome = *column.biome;
    int top = column.ground;  // y of the highest node of the ground that isn't laid yet
    // Lays `depth` nodes downwards from `top` and lowers it, so the next call continues below. A
    // biome without such a node leaves `top` as it is.
    const auto lay = [&](NodeId id, int depth) {
        if (id == IGNORE) return;
        land.fill(x, z, top - depth + 1, top, id);
        top -= depth;
    };
    if (column.ground < SEA) {
        land.fill(x, z, column.ground + 1, SEA, column.river ? biome.river_water : biome.water);
        // Replaces the upper part of the water just laid. The maximum keeps it off the ground:
        // with the ground at SEA - 1 and a depth of 3, only SEA itself is filled.
        if (!column.river && biome.water_top != IGNORE)
            land.fill(x, z, std::max(column.ground, SEA - biome.depth_water_top) + 1, SEA, biome.water_top);
    }
    if (column.river && column.ground < SEA && biome.riverbed != IGNORE) {
        lay(biome.riverbed, biome.depth_riverbed);
    } else {
        lay(biome.top, biome.depth_top);
        lay(biome.filler, biome.depth_filler);
    }
    // Stone fills up what is left below the soil, from the bottom of the chunk. With low = -10,
    // top = 5 and stones up to -4 and 100, the first fills -10 to -4 and the second -3 to 5.
    int low = land.box().min.y;
    for (const Biomes::Stone& stone : biomes.stones(column.climate)) {
        if (low > std::min(top, land.box().max.y)) break;
        if (stone.y_max < low) continue;
        land.fill(x, z, low, std::min(top, stone.y_max), stone.id);
        low = stone.y_max + 1;
    }
}

}  // namespace

void choose_biomes(std::vector<Column>& columns, int x, int z, const Biomes& biomes) {
    for (std::size_t i = 0; i < columns.size(); ++i) {
        Column& column = columns[i];
        // The cast to 32 bits keeps a negative coordinate from spilling its sign into the other
        // half of `place`.
        const auto at = [](int from, std::size_t offset) {
            return static_cast<std::uint64_t>(static_cast<std::uint32_t>(from + static_cast<int>(offset)));
        };
        const std::uint64_t place = at(x, i % CHUNK_SIZE) << 32 | at(z, i / CHUNK_SIZE);
        // The stones follow this climate without the blend, while the biome is chosen with it, so
        // the borders of the two can differ.
        column.climate = biomes.climate(column.heat, column.humidity);
        const int blended = biomes.climate(column.heat + column.heat_blend, column.humidity + column.humidity_blend);
        column.biome = &biomes.mixed(blended, column.altitude, Random(place).fraction());
    }
}

void lay_ground(NewLand& land, const Biomes& biomes) {
    const Box& box = land.box();
    for (int z = box.min.z; z <= box.max.z; ++z)
        for (int x = box.min.x; x <= box.max.x; ++x) lay_column(land, x, z, biomes);
}

void lay_dust(NewLand& land, const Registry& content) {
    const Box& box = land.box();
    const auto carries = [&](Node node) {
        const NodeTraits& t = content.traits(node.id);
        return t.walkable && t.full_body && t.liquid == LiquidType::none;
    };
    for (int z = box.min.z; z <= box.max.z; ++z)
        for (int x = box.min.x; x <= box.max.x; ++x) {
            const Column& column = land.column(x, z);
            // If the ground rises above the chunk, its surface belongs to a chunk further up.
            if (column.biome->dust == IGNORE || column.ground > box.max.y) continue;
            Pos top{x, box.max.y, z};
            while (top.y >= box.min.y && land.at(top).id == AIR) --top.y;
            // The first node that isn't air decides: if it can't carry dust, such as water, the
            // column gets none.
            if (top.y >= box.min.y && carries(land.at(top))) land.put(top.above(), column.biome->dust);
        }

    // Nodes that reach into neighbouring chunks get the dust of the nearest column of this chunk.
    std::map<std::pair<int, int>, Pos> tops;
    // Finds the highest carrying node of each column before any dust is put, so land.beyond isn't
    // changed while it is being walked through.
    for (const auto& [_, nodes] : land.beyond)
        for (const auto& [p, node] : nodes)
            if (carries(node)) {
                Pos& top = tops.try_emplace({p.x, p.z}, p).first->second;
                top.y = std::max(top.y, p.y);
            }
    for (const auto& [_, top] : tops) {
        const Column& from =
            land.column(std::clamp(top.x, box.min.x, box.max.x), std::clamp(top.z, box.min.z, box.max.z));
        if (from.biome->dust != IGNORE && !box.contains(top.above())) land.put(top.above(), from.biome->dust);
    }
}

}  // namespace hearthvale
