#pragma once

#include <deque>
#include <future>
#include <memory>
#include <mutex>
#include <string>

#include "engine/terrain/caves.h"
#include "engine/terrain/decorations.h"
#include "engine/terrain/new_land.h"
#include "engine/terrain/ores.h"

namespace hearthvale {

// Makes chunks of new land. A chunk follows from the world's seed and its position alone, and any number of threads may
// make chunks at the same time.
class LandMaker {
public:
    LandMaker(std::uint64_t seed, const std::string& generator, const LandRecords& records, Registry& content,
              Log& log);

    std::unique_ptr<NewLand> make(Pos corner) const;
    std::uint32_t chunk_seed(Pos corner) const;
    const Relief& relief() const { return relief_; }

private:
    using Columns = std::shared_ptr<const std::vector<Column>>;
    // Returns the columns of a chunk. The `KEPT` latest ones are remembered, since chunks above each other share their
    // columns and are mostly made soon after each other.
    Columns columns(Pos corner) const;
    struct Surveyed {
        int x, z;
        std::shared_future<Columns> columns;
    };
    static constexpr std::size_t KEPT = 32;

    std::uint64_t seed_;
    bool bare_;  // the world consists of level stone only
    const Registry& content_;
    Relief relief_;
    Biomes biomes_;
    Caves caves_;
    Ores ores_;
    Decorations decorations_;
    mutable std::mutex mutex_;  // guards `surveyed_`
    mutable std::deque<Surveyed> surveyed_;
};

}  // namespace hearthvale
