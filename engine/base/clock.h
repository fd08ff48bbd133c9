#pragma once

#include <algorithm>
#include <cstdint>

namespace hearthvale {

// The time of the world, by which all of the game's rules go. It advances only when the game steps, so a test or a
// script sets the pace.
class Clock {
public:
    static constexpr std::int64_t SECOND = 1'000'000;
    static constexpr double DAY_SECONDS = 20 * 60;
    // No moment is later than this one, which is thousands of years after the world's beginning. The sum of two moments
    // still fits into 64 bits.
    static constexpr std::int64_t LATEST = std::int64_t{1} << 60;

    // Returns for how many microseconds the world has run, over all starts of the game.
    std::int64_t now() const { return now_; }
    // Returns the moment that lies `seconds` after `now()`. It is always later than the present step.
    std::int64_t later(double seconds) const {
        return now_ +
               static_cast<std::int64_t>(std::clamp(seconds * SECOND + 0.5, 1.0, static_cast<double>(LATEST - now_)));
    }
    double seconds() const { return static_cast<double>(now_) / SECOND; }
    // Returns a date and time in seconds since 1970: `wall` as it was given to `restore` at the start of the game, plus
    // the time that the world has run since.
    std::int64_t wall() const { return wall_start_ + (now_ - start_) / SECOND; }

    double time_of_day() const { return time_of_day_; }  // 0 is midnight, 0.5 is noon; always below 1
    void set_time_of_day(double t);                      // doesn't change `day_count`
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
