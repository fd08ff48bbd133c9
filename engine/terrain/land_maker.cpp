#include "engine/terrain/land_maker.h"

#include <algorithm>

#include "engine/terrain/dungeons.h"
#include "engine/terrain/ground.h"
#include "engine/world/light.h"

namespace hearthvale {

namespace {

// Behind the last nodes of the world nothing is made, so that nobody gets there.
void end_world(NewLand& land) {
    if (in_world(land.box().min) && in_world(land.box().max)) return;
    land.box().for_each([&](Pos p) {
        if (!in_world(p)) land.at(p) = IGNORE;
    });
}

}  // namespace

LandMaker::LandMaker(std::uint64_t seed, const std::string& generator, const LandRecords& records, Registry& content,
                     Log& log)
    : seed_(seed),
      bare_(generator == "bare"),
      content_(content),
      relief_(seed, bare_ || generator == "flat"),
      biomes_(records.biomes, content, log),
      caves_(seed, content),
      ores_(records.ores, biomes_, seed, content, log),
      decorations_(records.decorations, biomes_, seed, content, log) {}

std::unique_ptr<NewLand> LandMaker::make(Pos corner) const {
    auto land = std::make_unique<NewLand>(corner);
    land->columns = relief_.map(corner.x, corner.z, CHUNK_SIZE);
    lay_ground(*land, biomes_);
    if (!bare_) {
        const std::uint32_t seed = chunk_seed(corner);
        caves_.cut(*land, biomes_, Random(seed));
        ores_.place(*land, seed);
        build_dungeon(*land, biomes_, Random(~seed));
        decorations_.place(*land, seed);
        lay_dust(*land, content_);
    }
    end_world(*land);
    for (const auto& block : land->blocks) block->count_all();
    light_blocks(land->blocks, content_,
                 [&](Pos p) { return p.y >= std::max(land->column(p.x, p.z).ground, Relief::SEA); });
    return land;
}

std::uint32_t LandMaker::chunk_seed(Pos corner) const {
    std::uint64_t seed = seed_;
    for (const int part : {corner.x, corner.y, corner.z})
        seed = Random(seed ^ static_cast<std::uint32_t>(part)).next() | seed << 32;
    return Random(seed).next();
}

}  // namespace hearthvale
