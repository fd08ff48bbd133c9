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

// Makes chunks from the seed and the place alone, on any number of cores at the same time.
class LandMaker {
public:
    LandMaker(std::uint64_t seed, const std::string& generator, const LandRecords& records, Registry& content,
              Log& log);

    std::unique_ptr<NewLand> make(Pos corner) const;
    std::uint32_t chunk_seed(Pos corner) const;
    const Relief& relief() const { return relief_; }

private:
    using Columns = std::shared_ptr<const std::vector<Column>>;
    // Chunks above each other share them, and are mostly made one soon after the other.
    Columns columns(Pos corner) const;
    struct Surveyed {
        int x, z;
        std::shared_future<Columns> columns;
    };
    static constexpr std::size_t KEPT = 32;

    std::uint64_t seed_;
    bool bare_;  // nothing but stone
    const Registry& content_;
    Relief relief_;
    Biomes biomes_;
    Caves caves_;
    Ores ores_;
    Decorations decorations_;
    mutable std::mutex mutex_;  // for what follows
    mutable std::deque<Surveyed> surveyed_;
};

}  // namespace hearthvale
