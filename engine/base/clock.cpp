/*
 * Moves the world's time on and keeps the time of day from 0 to below 1.
 */
#include "engine/base/clock.h"

#include <cmath>

namespace hearthvale {

void Clock::set_time_of_day(double t) { time_of_day_ = t - std::floor(t); }

void Clock::advance(std::int64_t microseconds) {
    now_ += microseconds;
    time_of_day_ += static_cast<double>(microseconds) / (SECOND * DAY_SECONDS);
    // One step may pass several midnights: 0.9 plus 1.2 days gives 2.1, so two days are counted
    // and 0.1 remains.
    const double days = std::floor(time_of_day_);
    day_count_ += static_cast<int>(days);
    time_of_day_ -= days;
}

void Clock::restore(std::int64_t now, double time_of_day, int day_count, std::int64_t wall) {
    now_ = start_ = now;
    set_time_of_day(time_of_day);
    day_count_ = day_count;
    wall_start_ = wall;
}

}  // namespace hearthvale
