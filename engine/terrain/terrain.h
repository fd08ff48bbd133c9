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
#include "engine/terrain/land_records.h"
#include "engine/terrain/relief.h"
#include "engine/world/map.h"

namespace hearthvale {

class ChunkQueue;
class LandMaker;
class NewLand;

// A chunk that has just been made, as the callbacks of packages get it.
struct NewChunk {
    Box box;
    std::uint32_t seed = 0;  // follows from the world's seed and the chunk's position alone
    // The height of the ground in each column, x fastest, then z. It may lie below or above the chunk.
    std::vector<int> heightmap;
    // `beyond` has the positions outside the box that this chunk's trees reach into. `hanging` has the positions inside
    // the box with nodes that were written before this chunk was made, such as those of trees in neighbouring chunks.
    std::vector<Pos> beyond, hanging;

    // Returns a copy of the chunk and of 16 nodes around it as the map has them at this moment. `map.write` writes
    // changes to the copy back into the map.
    VoxelBuffer buffer(const Map& map) const { return {map, box.grown(16)}; }
};

// Makes new land. Other threads make the nodes of each chunk from the world's seed and its position alone. The
// callbacks of packages then get the finished chunks one after the other, on the game's own thread.
class Terrain {
public:
    // Land is made on all cores but two, which stay free for the game and for writing the world to the disk, unless the
    // setting "terrain_cores" says otherwise.
    Terrain(Map& map, Registry& content, Settings& settings, Log& log, std::uint64_t seed, std::string generator);
    ~Terrain();

    std::uint64_t seed() const { return seed_; }
    // "hills", "flat", "bare", or "v6": the same hills, for which packages have other trees and ores.
    const std::string& generator() const { return generator_; }
    static constexpr int WATER_LEVEL = Relief::SEA;  // y of the sea's top nodes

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

    Callbacks<void(std::uint64_t seed)> on_start;   // called before the first chunk is made
    Callbacks<void(const NewChunk&)> on_generated;  // not called in worlds of the generator "bare"

    // Loads all blocks that a box touches, or makes them, before it returns.
    void emerge(Box box);
    // Returns the position of somebody who stands on the free, dry ground nearest to x 0, z 0. If there is none within
    // about 1000 nodes, returns x 0, z 0 at the height of the sea.
    Vec start_place();
    // Returns the height of the ground in each column of a square, x fastest, then z. It follows from the seed, whether
    // the land there has been made or not.
    std::vector<int> heightmap(Pos corner, int size) const;
    // Whether neither the ground nor the sea, as the seed gives them, lies above a position.
    bool open_sky(Pos pos) const;

    // ---- For the engine.

    void start();  // called once all registries are closed, since it looks up node names
    // Loads all these blocks, or makes them, before it returns.
    void emerge_blocks(const std::vector<BlockPos>& blocks);
    // Loads a block, or has its chunk made by other threads. Returns false when those have enough to do already: the
    // caller then has to ask again later.
    bool request(BlockPos pos);
    // Adds the next chunk to the map, in the order in which the chunks were asked for. Returns false when there is
    // none that can be added without waiting.
    bool enter_next();

private:
    // Whether the land of a block still has to be asked for: it has neither been made nor is it being made. A stored
    // block is loaded.
    bool missing(BlockPos pos);
    void enter(NewLand& land);
    std::optional<Pos> open_ground(Pos near);
    // Adds the positions of the nodes that it wrote to `written`.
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
    mutable std::vector<int> heights_;  // the heights of the block for which `open_sky` was called last
    mutable Pos heights_corner_;
};

}  // namespace hearthvale
