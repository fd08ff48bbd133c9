#pragma once

#include <algorithm>
#include <cstdint>

namespace hearthvale {

// The one source of time. It moves only when the game steps, so a test or a script sets the pace.
class Clock {
public:
    static constexpr std::int64_t SECOND = 1'000'000;
    static constexpr double DAY_SECONDS = 20 * 60;
    // No moment lies later, thousands of years from the world's beginning. Sums and differences of two are whole
    // numbers still.
    static constexpr std::int64_t LATEST = std::int64_t{1} << 60;

    // Microseconds that the world has run, over all its starts.
    std::int64_t now() const { return now_; }
    // The moment when so many seconds have passed. It always lies after the present step.
    std::int64_t later(double seconds) const {
        return now_ +
               static_cast<std::int64_t>(std::clamp(seconds * SECOND + 0.5, 1.0, static_cast<double>(LATEST - now_)));
    }
    double seconds() const { return static_cast<double>(now_) / SECOND; }
    // Seconds since 1970.
    std::int64_t wall() const { return wall_start_ + (now_ - start_) / SECOND; }

    double time_of_day() const { return time_of_day_; }  // 0 midnight, 0.5 noon, below 1
    void set_time_of_day(double t);                      // going back in the day begins no new one
    int day_count() const { return day_count_; }

    void advance(std::int64_t microseconds);
    void restore(std::int64_t now, double time_of_day, int day_count, std::int64_t wall);

private:
    std::int64_t now_ = 0;
    std::int64_t start_ = 0;
    std::int64_t wall_start_ = 0;
    double time_of_day_ = 0.25;
    int day_count_ = 0;
};

}  // namespace hearthvale
