#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/hook.h"
#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/terrain/records.h"
#include "engine/world/map.h"

namespace hearthvale {

inline constexpr int CHUNK_SIZE = 80;  // with lower corners at -32 + 80k

// A chunk that has just been made, as packages see it.
struct NewChunk {
    Box box;
    std::uint32_t seed = 0;  // from the world's seed and the place alone
    // The height of the ground in each column, x fastest, then z: below the chunk's lower end where
    // it has none.
    std::vector<int> heightmap;

    // The map at this moment, with 16 nodes around the chunk. What changes in it is written with
    // `map.write`.
    VoxelBuffer buffer(const Map& map) const { return {map, box.grown(16)}; }
};

// Makes new land: chunks of nodes on any core, from the seed and the place alone; then the callbacks
// of packages, on the game's own thread, in order.
class Terrain {
public:
    Terrain(Map& map, Registry& content, const Settings& settings, Log& log, std::uint64_t seed, std::string generator);
    ~Terrain();

    std::uint64_t seed() const { return seed_; }
    const std::string& generator() const { return generator_; }  // "hills", "flat", "v6", "bare"
    static constexpr int WATER_LEVEL = 1;  // the height of the sea's top nodes
    static constexpr int CHUNK_BLOCKS = 5;  // map blocks a side

    void add(BiomeDef biome) { biomes_.push_back(std::move(biome)); }
    void add(OreDef ore) { ores_.push_back(std::move(ore)); }
    void add(DecorationDef decoration) { decorations_.push_back(std::move(decoration)); }
    void clear_biomes() { biomes_.clear(); }
    void clear_ores() { ores_.clear(); }
    void clear_decorations() { decorations_.clear(); }
    const std::vector<BiomeDef>& biomes() const { return biomes_; }
    const std::vector<OreDef>& ores() const { return ores_; }
    const std::vector<DecorationDef>& decorations() const { return decorations_; }

    Noise noise(const NoiseParams& params) const { return {params, seed_}; }

    Callbacks<void(std::uint64_t seed)> on_start;  // before the first chunk
    Callbacks<void(const NewChunk&)> on_generated;

    // Makes or loads all blocks of a box, before it returns.
    void emerge(Box box);
    // The height of dry ground to stand on, near x and z.
    Vec start_place();

    // ---- For the engine.

    void start();  // registries are closed: names are looked up
    // Asks for the blocks around players. Finished chunks enter the map in the order in which they
    // were asked for. `wait`: all of them before it returns.
    void request(const std::vector<BlockPos>& blocks, bool wait);

private:
    struct Maker;

    Map& map_;
    Registry& content_;
    Log& log_;
    std::uint64_t seed_;
    std::string generator_;
    std::vector<BiomeDef> biomes_;
    std::vector<OreDef> ores_;
    std::vector<DecorationDef> decorations_;
    std::unique_ptr<Maker> maker_;
};

}  // namespace hearthvale
