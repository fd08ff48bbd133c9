#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <utility>

#include "engine/base/clock.h"

namespace hearthvale {

// Work for later. It is lost when the game stops, and runs in the next step at the earliest.
class Jobs {
public:
    explicit Jobs(const Clock& clock) : clock_(clock) {}

    void after(double seconds, std::function<void()> job);
    // Earliest first.
    void run_due();

private:
    const Clock& clock_;
    std::uint64_t count_ = 0;
    std::map<std::pair<std::int64_t, std::uint64_t>, std::function<void()>> jobs_;
};

}  // namespace hearthvale
