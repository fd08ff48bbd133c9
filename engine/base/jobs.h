#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <utility>

#include "engine/base/clock.h"

namespace hearthvale {

// Functions that run later, in the next step at the earliest. Those that still wait when the game stops are lost.
class Jobs {
public:
    explicit Jobs(const Clock& clock) : clock_(clock) {}

    void after(double seconds, std::function<void()> job);
    // Runs all jobs that are due, the earliest first.
    void run_due();

private:
    const Clock& clock_;
    std::uint64_t count_ = 0;
    std::map<std::pair<std::int64_t, std::uint64_t>, std::function<void()>> jobs_;
};

}  // namespace hearthvale
