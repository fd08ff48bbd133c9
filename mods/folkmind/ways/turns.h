#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>

#include "engine/base/clock.h"

namespace hearthvale {

// Spreads what takes long and may be wanted by many at once over the steps of the game.
class Turns {
public:
    Turns(const Clock& clock, int in_step) : clock_(clock), in_step_(in_step) {}

    // 0: it may be done now; else its turn is in so many seconds.
    double wait() {
        if (std::exchange(step_, clock_.now()) != clock_.now()) taken_ = 0;
        if (++taken_ <= in_step_) return 0;
        next_ = std::max(next_, clock_.seconds()) + STEP / in_step_;
        return next_ - clock_.seconds();
    }

private:
    static constexpr double STEP = 0.1;  // seconds that it usually takes

    const Clock& clock_;
    const int in_step_;
    std::int64_t step_ = 0;
    int taken_ = 0;
    double next_ = 0;  // the second in which the last of those who wait has his turn
};

}  // namespace hearthvale
