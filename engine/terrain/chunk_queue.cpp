/*
 * Makes chunks on worker threads and hands them out in the order of asking. `ask` touches only
 * lists that the workers never use; the next `take` that gets the lock moves the new corners into
 * `jobs_` and wakes the workers. A worker claims a job by raising `begun_`, then makes the land
 * without the lock.
 */
#include "engine/terrain/chunk_queue.h"

#include <algorithm>

namespace hearthvale {

ChunkQueue::ChunkQueue(const LandMaker& maker, int cores) : maker_(maker) {
    for (int i = 0; i < cores; ++i) threads_.emplace_back([this](const std::stop_token& stop) { work(stop); });
}

void ChunkQueue::ask(Pos corner) {
    corners_.insert(corner);
    new_corners_.push_back(corner);
}

std::unique_ptr<NewLand> ChunkQueue::take(bool wait) {
    if (corners_.empty()) return nullptr;
    // Another thread may hold the lock while it waits for a core. A caller that doesn't wait for land doesn't wait for
    // the lock either.
    std::unique_lock lock(mutex_, std::defer_lock);
    if (wait)
        lock.lock();
    else if (!lock.try_lock())
        return nullptr;
    if (!new_corners_.empty()) {
        for (const Pos corner : std::exchange(new_corners_, {})) jobs_.push_back({corner, nullptr});
        asked_.notify_all();
    }
    if (wait) finished_.wait(lock, [&] { return jobs_.front().land != nullptr; });
    if (!jobs_.front().land) return nullptr;
    auto land = std::move(jobs_.front().land);
    corners_.erase(jobs_.front().corner);
    jobs_.pop_front();
    // The removed job had been begun, so `begun_` has to drop with it to keep pointing at the
    // first job not begun.
    --begun_;
    asked_.notify_one();
    return land;
}

void ChunkQueue::work(const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    while (asked_.wait(lock, stop, [&] { return begun_ < std::min(jobs_.size(), AHEAD); })) {
        Job& job = jobs_[begun_++];
        lock.unlock();
        auto land = maker_.make(job.corner);
        lock.lock();
        job.land = std::move(land);
        finished_.notify_one();
    }
}

}  // namespace hearthvale
