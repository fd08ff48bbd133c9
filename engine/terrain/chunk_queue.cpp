#include "engine/terrain/chunk_queue.h"

namespace hearthvale {

ChunkQueue::ChunkQueue(const LandMaker& maker, int cores) : maker_(maker) {
    for (int i = 0; i < cores; ++i) cores_.emplace_back([this](const std::stop_token& stop) { work(stop); });
}

void ChunkQueue::ask(Pos corner) {
    corners_.insert(corner);
    {
        const std::lock_guard lock(mutex_);
        jobs_.push_back({corner, nullptr});
    }
    asked_.notify_one();
}

std::unique_ptr<NewLand> ChunkQueue::take(bool wait) {
    std::unique_lock lock(mutex_);
    if (jobs_.empty()) return nullptr;
    if (wait) finished_.wait(lock, [&] { return jobs_.front().land != nullptr; });
    if (!jobs_.front().land) return nullptr;
    auto land = std::move(jobs_.front().land);
    corners_.erase(jobs_.front().corner);
    jobs_.pop_front();
    --begun_;
    return land;
}

void ChunkQueue::work(const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    while (asked_.wait(lock, stop, [&] { return begun_ < jobs_.size(); })) {
        Job& job = jobs_[begun_++];
        lock.unlock();
        auto land = maker_.make(job.corner);
        lock.lock();
        job.land = std::move(land);
        finished_.notify_one();
    }
}

}  // namespace hearthvale
