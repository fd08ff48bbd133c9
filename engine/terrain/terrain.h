#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/terrain/chunk.h"
#include "engine/terrain/records.h"
#include "engine/terrain/relief.h"
#include "engine/world/map.h"

namespace hearthvale {

class ChunkQueue;
class LandMaker;
class NewLand;

// A chunk that has just been made, as packages see it.
struct NewChunk {
    Box box;
    std::uint32_t seed = 0;  // from the world's seed and the place alone
    // The height of the ground in each column, x fastest, then z. It may lie below the chunk or above.
    std::vector<int> heightmap;
    // Places outside the box into which its trees hang, and places inside it into which those of neighbours hung
    // before it was made.
    std::vector<Pos> beyond, hanging;

    // The map at this moment, with 16 nodes around the chunk. What changes in it is written with
    // `map.write`.
    VoxelBuffer buffer(const Map& map) const { return {map, box.grown(16)}; }
};

// Makes new land: chunks of nodes on any core, from the seed and the place alone; then the callbacks
// of packages, on the game's own thread, in order.
class Terrain {
public:
    // Two cores stay free for the game and for what writes the world, unless the setting "terrain_cores" says
    // otherwise.
    Terrain(Map& map, Registry& content, Settings& settings, Log& log, std::uint64_t seed, std::string generator);
    ~Terrain();

    std::uint64_t seed() const { return seed_; }
    const std::string& generator() const { return generator_; }  // "hills", "flat", "v6", "bare"
    static constexpr int WATER_LEVEL = Relief::SEA;              // the height of the sea's top nodes

    void add(BiomeDef biome) { records_.biomes.push_back(std::move(biome)); }
    void add(OreDef ore) { records_.ores.push_back(std::move(ore)); }
    void add(DecorationDef decoration) { records_.decorations.push_back(std::move(decoration)); }
    void clear_biomes() { records_.biomes.clear(); }
    void clear_ores() { records_.ores.clear(); }
    void clear_decorations() { records_.decorations.clear(); }
    const std::vector<BiomeDef>& biomes() const { return records_.biomes; }
    const std::vector<OreDef>& ores() const { return records_.ores; }
    const std::vector<DecorationDef>& decorations() const { return records_.decorations; }

    Noise noise(const NoiseParams& params) const { return {params, seed_}; }

    Callbacks<void(std::uint64_t seed)> on_start;  // before the first chunk
    Callbacks<void(const NewChunk&)> on_generated;

    // Makes or loads all blocks of a box, before it returns.
    void emerge(Box box);
    // Where somebody stands on the dry ground nearest to x 0, z 0.
    Vec start_place();
    // The height of the ground in a square of columns, made or not, as the seed gives it; x fastest, then z.
    std::vector<int> heightmap(Pos corner, int size) const;
    // Whether a place lies above the ground and the water that the seed gives.
    bool open_sky(Pos pos) const;

    // ---- For the engine.

    void start();  // registries are closed: names are looked up
    // Makes or loads all of them, before it returns.
    void emerge_blocks(const std::vector<BlockPos>& blocks);
    // Loads a block, or has its chunk made by other cores. False when those have enough to do: it has to be asked for
    // again.
    bool request(BlockPos pos);
    // Lets a finished chunk enter the map, in the order in which they were asked for. False when the next one isn't
    // finished.
    bool enter_next();

private:
    // Neither here nor stored nor on its way.
    bool missing(BlockPos pos);
    void enter(NewLand& land);
    std::optional<Pos> open_ground(Pos near);
    // Adds the places where something was written.
    void write_free(BlockPos pos, const std::vector<std::pair<Pos, Node>>& nodes, std::vector<Pos>& written);

    Map& map_;
    Registry& content_;
    Log& log_;
    std::uint64_t seed_;
    std::string generator_;
    int cores_;
    LandRecords records_;
    std::unique_ptr<LandMaker> maker_;
    std::unique_ptr<ChunkQueue> queue_;
    mutable std::vector<int> heights_;  // in one block, where the sky was asked for last
    mutable Pos heights_corner_;
};

}  // namespace hearthvale
