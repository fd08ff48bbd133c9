#include "engine/base/jobs.h"

#include <algorithm>

namespace hearthvale {

void Jobs::after(double seconds, std::function<void()> job) {
    const auto wait = static_cast<std::int64_t>(std::max(0.0, seconds) * Clock::SECOND + 0.5);
    jobs_.emplace(std::pair{clock_.now() + wait, ++count_}, std::move(job));
}

void Jobs::run_due() {
    const std::uint64_t last = count_;
    for (auto it = jobs_.begin(); it != jobs_.end() && it->first.first <= clock_.now();) {
        if (it->first.second > last) {  // made by a job of this very step
            ++it;
            continue;
        }
        auto job = std::move(it->second);
        const auto key = it->first;
        jobs_.erase(it);
        job();
        it = jobs_.upper_bound(key);
    }
}

}  // namespace hearthvale
