#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>

#include "engine/base/clock.h"

namespace hearthvale {

// Spreads slow work that many villagers may want to do at once, such as path searches, over several steps of the game.
// In each step, `in_step` of them may do it, or fewer if it is more work for some.
class WorkLimiter {
public:
    WorkLimiter(const Clock& clock, int in_step) : clock_(clock), in_step_(in_step) {}

    // Returns 0 when the work may be done now, or else the seconds after which the caller should ask again. `amount`
    // is 2 for work that takes twice as long as usual.
    double wait(int amount = 1) {
        if (std::exchange(step_, clock_.now()) != clock_.now()) taken_ = 0;
        taken_ += amount;
        if (taken_ <= in_step_) return 0;
        next_ = std::max(next_, clock_.seconds()) + STEP * amount / in_step_;
        return next_ - clock_.seconds();
    }

private:
    static constexpr double STEP = 0.1;  // the usual length of a step of the game, in seconds

    const Clock& clock_;
    const int in_step_;
    std::int64_t step_ = 0;
    int taken_ = 0;
    double next_ = 0;  // when the last of those who wait has his turn, in seconds of the game clock
};

}  // namespace hearthvale
