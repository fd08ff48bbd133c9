#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <unordered_set>
#include <vector>

#include "engine/terrain/land_maker.h"

namespace hearthvale {

// Chunks on their way into the map. Other cores make them; they come out in the order in which they
// were asked for. Cores that are far ahead wait: finished chunks need much memory.
class ChunkQueue {
public:
    ChunkQueue(const LandMaker& maker, int cores);

    // Whether so many were asked for that another one would only wait here.
    bool full() const { return corners_.size() >= AHEAD; }
    bool holds(Pos corner) const { return corners_.contains(corner); }
    // The other cores hear of it at the next `take`.
    void ask(Pos corner);
    // The next chunk; nothing while it isn't finished, unless `wait`.
    std::unique_ptr<NewLand> take(bool wait);

private:
    static constexpr std::size_t AHEAD = 32;  // as many as the map takes in between two steps
    struct Job {
        Pos corner;
        std::unique_ptr<NewLand> land;
    };

    void work(const std::stop_token& stop);

    const LandMaker& maker_;
    std::unordered_set<Pos> corners_;  // of all jobs
    std::vector<Pos> new_;             // those that the other cores don't know yet
    // Only the owner adds and removes jobs, and a deque leaves the others where they are meanwhile.
    std::deque<Job> jobs_;
    std::size_t begun_ = 0;  // how many of them, from the front
    std::mutex mutex_;
    std::condition_variable_any asked_, finished_;
    std::vector<std::jthread> cores_;
};

}  // namespace hearthvale
