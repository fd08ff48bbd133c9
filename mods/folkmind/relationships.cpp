/*
 * Lets a relationship cool: the seconds that pass fill its timers one after the other, and each
 * full decrease interval costs points.
 */
#include "mods/folkmind/villager.h"

namespace hearthvale {
namespace {

constexpr double MARRIED = 100;  // time alone never ends a marriage

}  // namespace

void Relationship::pass_time(double seconds) {
    // At least a second, since an interval of 0 would use up no time and the loop would never end.
    const double decrease_interval = std::max(1.0, relationship_decrease_interval);
    while (seconds > 0) {
        const auto fill = [&](double& timer, double interval) {
            const double part = std::clamp(interval - timer, 0.0, seconds);
            timer += part;
            seconds -= part;
        };
        fill(gift_timer_value, gift_interval);
        fill(talk_timer_value, gift_interval);
        fill(relationship_decrease_timer_value, decrease_interval);
        if (relationship_decrease_timer_value < decrease_interval) return;
        relationship_decrease_timer_value = 0;
        if (phase != "phase6")
            points -= 1;
        else if (points - 0.5 >= MARRIED)
            points -= 0.5;
    }
}

}  // namespace hearthvale
