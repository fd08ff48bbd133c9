/*
 * Turns each decoration record into node tables and ready-turned stamps once, then uses them for
 * every new chunk. `place` skips decorations whose biomes or altitudes don't occur in the chunk,
 * chooses columns and leaves the final decision to `try_at`, which checks the ground and writes
 * either a stalk of nodes or a stamp. Later decorations see what earlier ones have written, so
 * their order matters. All random draws start from the chunk's seed, so that the same seed and
 * land give the same result.
 */
#include "engine/terrain/decorations.h"

#include <algorithm>

#include "engine/base/errors.h"
#include "engine/terrain/node_names.h"

namespace hearthvale {
namespace {

// Returns the numbers of quarter turns that a record's `rotation` allows.
std::vector<int> turns(const std::string& rotation) {
    if (rotation == "random") return {0, 1, 2, 3};
    if (rotation == "90") return {1};
    if (rotation == "180") return {2};
    if (rotation == "270") return {3};
    return {0};
}

std::string title_of(const DecorationDef& def) {
    if (!def.name.empty()) return "decoration " + def.name;
    return "decoration " + (def.decoration.empty() ? def.schematic : def.decoration.front());
}

// Returns nullptr and logs an error when the plan's file can't be read.
std::shared_ptr<const Schematic> plan_of(const DecorationDef& def, Log& log) {
    if (def.plan) return def.plan;
    try {
        return std::make_shared<const Schematic>(Schematic::read(def.schematic));
    } catch (const WorldError& error) {
        log.error("The " + title_of(def) + " is left out: " + error.what());
        return nullptr;
    }
}

}  // namespace

Decorations::Decorations(const std::vector<DecorationDef>& defs, const Biomes& biomes, std::uint64_t world_seed,
                         Registry& content, Log& log) {
    for (const DecorationDef& def : defs) {
        NodeNames names(content);
        Decoration made;
        made.def = def;
        made.nodes = names.ids(def.decoration);
        made.place_on = names.table(def.place_on);
        made.spawn_by = names.table(def.spawn_by);
        made.biomes = biomes.table(def.biomes);
        if (def.noise_params) made.density.emplace(*def.noise_params, world_seed);
        // This is a plain search in the text, so order and separators don't matter:
        // "place_center_x, place_center_z" sets both centre flags.
        const auto flag = [&](const char* name) { return def.flags.find(name) != std::string::npos; };
        made.force = flag("force_placement");
        made.centre_x = flag("place_center_x");
        made.centre_z = flag("place_center_z");

        std::shared_ptr<const Schematic> plan;
        if (def.deco_type == DecorationType::schematic) {
            plan = plan_of(def, log);
            if (!plan) continue;
            // The returned numbers aren't needed. The call lets `known` below cover the plan's
            // names too, before stamps are built from them.
            names.ids(plan->names);
        }
        if (!names.known(title_of(def), log)) continue;
        if (plan)
            for (const int quarters : turns(def.rotation)) made.stamps.emplace_back(*plan, content, quarters);
        // Leaving out a decoration with neither stamps nor nodes also ensures that `try_at` has
        // something to pick from.
        if (!made.stamps.empty() || !made.nodes.empty()) decorations_.push_back(std::move(made));
    }
    for (std::size_t id = 0; id < content.node_count(); ++id) {
        air_.push_back(id == AIR);
        const NodeTraits& traits = content.traits(static_cast<NodeId>(id));
        air_or_liquid_.push_back(id == AIR || traits.liquid != LiquidType::none);
        clear_.push_back(traits.light_passes);
    }
}

void Decorations::place(NewLand& land, std::uint32_t chunk_seed) const {
    const Box& box = land.box();
    std::vector<std::size_t> present;                  // numbers of the biomes at the surface
    int lowest = WORLD_LIMIT, highest = -WORLD_LIMIT;  // of the altitudes at the surface
    for (const Column& column : land.columns()) {
        // A column whose ground is above or below this chunk can't carry decorations here. If that
        // goes for all columns, `present` stays empty and every decoration is skipped below.
        if (column.ground < box.min.y || column.ground > box.max.y) continue;
        lowest = std::min(lowest, column.altitude);
        highest = std::max(highest, column.altitude);
        if (std::find(present.begin(), present.end(), column.biome->number) == present.end())
            present.push_back(column.biome->number);
    }

    std::uint64_t seed = ~std::uint64_t{chunk_seed};
    for (const Decoration& decoration : decorations_) {
        // The upper half of the seed counts down by one for each decoration, while the lower half
        // keeps the inverted chunk seed: for chunk seed 5, the first gets 0xFFFFFFFEFFFFFFFA and
        // the second 0xFFFFFFFDFFFFFFFA. This comes before the checks, so that a skipped
        // decoration doesn't alter the random numbers of the next.
        Random random(seed -= 1ull << 32);
        const DecorationDef& def = decoration.def;
        if (def.y_min > highest || def.y_max < lowest) continue;
        if (std::none_of(present.begin(), present.end(),
                         [&](std::size_t biome) { return decoration.biomes[biome] != 0; }))
            continue;
        // In each square, as many columns are tried as its density says: random ones, or all if it is 1 or more.
        const int side = std::clamp(def.sidelen, 1, CHUNK_SIZE);
        for (int z = box.min.z; z <= box.max.z; z += side)
            for (int x = box.min.x; x <= box.max.x; x += side) {
                const int end_x = std::min(x + side - 1, box.max.x), end_z = std::min(z + side - 1, box.max.z);
                const double density = decoration.density ? decoration.density->at(x + side / 2, z + side / 2)
                                                          : def.fill_ratio.value_or(0);
                if (density >= 1) {
                    for (int at_z = z; at_z <= end_z; ++at_z)
                        for (int at_x = x; at_x <= end_x; ++at_x) try_at(decoration, land, at_x, at_z, random);
                } else if (density > 0) {
                    const double count = density * (end_x - x + 1) * (end_z - z + 1);
                    // The random fraction rounds up or down so that the average is right: a
                    // density of 0.01 in a square of 16 by 16 gives 2.56, so 2 tries or, slightly
                    // more often, 3. The same column may be drawn twice.
                    for (int left = static_cast<int>(count + random.fraction()); left > 0; --left) {
                        const int at_x = random.between(x, end_x), at_z = random.between(z, end_z);
                        try_at(decoration, land, at_x, at_z, random);
                    }
                }
            }
    }
}

void Decorations::try_at(const Decoration& decoration, NewLand& land, int x, int z, Random& random) const {
    const DecorationDef& def = decoration.def;
    const Column& column = land.column(x, z);
    const Pos ground{x, column.ground, z};
    if (!land.box().contains(ground) || column.altitude < def.y_min || column.altitude > def.y_max ||
        !decoration.biomes[column.biome->number] || !decoration.place_on[land.at(ground).id] ||
        !has_company(decoration, land, ground))
        return;

    const auto write = [&](Pos p, Node node, const std::vector<char>& free) {
        // Nodes outside the chunk go to `put` without a look at what is there, as do all nodes of
        // a forced decoration.
        if (land.box().contains(p) && !decoration.force && !free[land.at(p).id]) return false;
        land.put(p, node);
        return true;
    };
    if (decoration.stamps.empty()) {
        const NodeId kind = random.pick(decoration.nodes);
        const Node node(kind, random.between(def.param2, def.param2_max));
        const int height = random.between(def.height, def.height_max);
        for (int y = 0; y < height; ++y)
            if (!write(ground.above(1 + def.place_offset_y + y), node, air_)) break;
    } else {
        const Stamp& stamp = random.pick(decoration.stamps);
        // A stalk starts one node above the ground, but a plan with offset 0 starts at the height
        // of the ground itself. Centring a plan of size 5 moves its corner by 5 / 2 = 2, so at x =
        // 10 it covers 8 to 12.
        Pos corner = ground.above(def.place_offset_y);
        if (decoration.centre_x) corner.x -= stamp.size().x / 2;
        if (decoration.centre_z) corner.z -= stamp.size().z / 2;
        // Nodes that block light, such as trunks, replace all that let it through, such as the leaves of other trees.
        // Leaves replace only air and liquids.
        stamp.place(random,
                    [&](Pos p, Node node) { write(corner + p, node, clear_[node.id] ? air_or_liquid_ : clear_); });
    }
}

// Whether enough of the nodes around the ground, at its height and one node higher, belong to `spawn_by`.
bool Decorations::has_company(const Decoration& decoration, NewLand& land, Pos ground) const {
    if (decoration.def.spawn_by.empty()) return true;
    int count = 0;
    Box{ground - Pos{1, 0, 1}, ground + Pos{1, 1, 1}}.for_each([&](Pos p) {
        // The ground and the node above it don't count, which leaves 16 of the 18 nodes. At the
        // chunk's edge there are fewer, since nodes outside aren't looked at.
        if ((p.x != ground.x || p.z != ground.z) && land.box().contains(p) && decoration.spawn_by[land.at(p).id])
            ++count;
    });
    return count >= decoration.def.num_spawn_by;
}

}  // namespace hearthvale
