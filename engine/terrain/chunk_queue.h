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

// The chunks that are being made for the map. Threads of the queue make them, and `take` returns them in the order in
// which they were asked for. At most `AHEAD` chunks are made in advance, since finished chunks need much memory.
class ChunkQueue {
public:
    ChunkQueue(const LandMaker& maker, int cores);

    // Whether the queue holds so many chunks that the threads wouldn't begin with another one yet.
    bool full() const { return corners_.size() >= AHEAD; }
    bool holds(Pos corner) const { return corners_.contains(corner); }
    // Adds the chunk with this lower corner. The threads learn of it only through `take`.
    void ask(Pos corner);
    // Returns the next chunk, or nullptr when the queue is empty. With `wait`, waits until that chunk is finished.
    // Without it, also returns nullptr when the chunk isn't finished yet or another thread holds the lock.
    std::unique_ptr<NewLand> take(bool wait);

private:
    static constexpr std::size_t AHEAD = 32;  // about as many as can be added to the map between two steps
    struct Job {
        Pos corner;
        std::unique_ptr<NewLand> land;
    };

    void work(const std::stop_token& stop);

    const LandMaker& maker_;
    std::unordered_set<Pos> corners_;  // of all chunks in the queue
    std::vector<Pos> new_corners_;     // of chunks that the threads don't know yet
    // A thread keeps a reference to its job while it works without the lock. That is safe: only the queue's owner adds
    // and removes jobs, at the ends, which leaves the other elements of a deque where they are.
    std::deque<Job> jobs_;
    std::size_t begun_ = 0;  // the number of jobs, from the front, that threads have begun
    std::mutex mutex_;
    std::condition_variable_any asked_, finished_;
    std::vector<std::jthread> threads_;
};

}  // namespace hearthvale
