/*
 * Makes finished chunks from the seed and the land records. make() gets the columns of a chunk,
 * lays the ground, and then lets caves, ores, dungeons and decorations change it in a fixed order
 * before it adds dust and light. Columns are shared between chunks that lie above each other, and
 * a mutex guards the list of them, so several threads can ask for the same ones. All random
 * choices in make() come from the seed of the world and the corner of the chunk.
 */
#include "engine/terrain/land_maker.h"

#include <algorithm>

#include "engine/terrain/dungeons.h"
#include "engine/terrain/ground.h"
#include "engine/world/light.h"

namespace hearthvale {

namespace {

// Turns all nodes beyond the limits of the world into IGNORE, so that nobody gets there.
void end_world(NewLand& land) {
    // The quick way out for chunks that lie wholly within the world, for which two opposite
    // corners are enough.
    if (in_world(land.box().min) && in_world(land.box().max)) return;
    land.box().for_each([&](Pos p) {
        if (!in_world(p)) land.set(p, IGNORE);
    });
}

}  // namespace

// "bare" also gets the flat relief, but leaves out everything that make() does between the ground
// and the limits of the world. ores_ and decorations_ are built with biomes_, so it has to be
// declared before them.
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

// The first thread to ask for a place enters a future under the lock and calculates without it, so
// other places aren't held up. Later threads find the entry and wait for its result.
LandMaker::Columns LandMaker::columns(Pos corner) const {
    std::promise<Columns> known;
    {
        std::unique_lock lock(mutex_);
        const auto it = std::find_if(surveyed_.begin(), surveyed_.end(),
                                     [&](const Surveyed& s) { return s.x == corner.x && s.z == corner.z; });
        if (it != surveyed_.end()) {
            // The future is copied before unlocking, because another thread may drop the entry
            // from the list meanwhile.
            const auto columns = it->columns;
            lock.unlock();
            return columns.get();  // waits until another thread has calculated them
        }
        surveyed_.push_back({corner.x, corner.z, known.get_future().share()});
        // Drops the oldest entry, even if its columns are still being calculated; whoever waits
        // for them has a copy of the future.
        if (surveyed_.size() > KEPT) surveyed_.pop_front();
    }
    std::vector<Column> columns = relief_.map(corner.x, corner.z, CHUNK_SIZE);
    choose_biomes(columns, corner.x, corner.z, biomes_);
    auto shared = std::make_shared<const std::vector<Column>>(std::move(columns));
    known.set_value(shared);
    return shared;
}

std::unique_ptr<NewLand> LandMaker::make(Pos corner) const {
    auto land = std::make_unique<NewLand>(corner, columns(corner));
    lay_ground(*land, biomes_);
    // Chunks that lie in the sky stay empty.
    if (!bare_ && !land->untouched()) {
        // Caves and the dungeon get different seeds, so that their random numbers don't run in
        // step. Dust comes last, since it covers what the steps before it have placed.
        const std::uint32_t seed = chunk_seed(corner);
        caves_.cut(*land, biomes_, Random(seed));
        ores_.place(*land, seed);
        build_dungeon(*land, biomes_, Random(~seed));
        decorations_.place(*land, seed);
        lay_dust(*land, content_);
    }
    // Comes after everything that places nodes, so nothing is left beyond the limits, and before
    // the light is calculated.
    end_world(*land);
    for (const auto& block : land->blocks) block->count_all();
    // Tells which positions count as open to the sky: those at or above both the ground and the
    // sea. Caves below the ground don't count, even if they are open at the top.
    light_blocks(land->blocks, content_,
                 [&](Pos p) { return p.y >= std::max(land->column(p.x, p.z).ground, Relief::SEA); });
    for (const auto& block : land->blocks) block->nodes.pack();
    return land;
}

// Mixes in x, y and z one after the other, so the same numbers in another order lead to another
// chain. The lower half of the seed so far moves up and is combined with the new random number.
std::uint32_t LandMaker::chunk_seed(Pos corner) const {
    std::uint64_t seed = seed_;
    for (const int part : {corner.x, corner.y, corner.z})
        seed = Random(seed ^ static_cast<std::uint32_t>(part)).next() | seed << 32;
    return Random(seed).next();
}

}  // namespace hearthvale
