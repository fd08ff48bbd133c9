/*
 * Turns direction numbers into steps and back, and looks for a direction in which a body can walk.
 * A direction's number is its index in `STEPS`, so the order there has to match `Direction`. Both
 * searches ask `can_stand` only about the place where a step ends, not about the way there.
 */
#include "mods/folkmind/ways/directions.h"

#include <array>

namespace hearthvale {
namespace {

constexpr std::array<Pos, 8> STEPS{
    {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}, {1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1}}};

}  // namespace

Vec direction_step(int direction) { return STEPS.at(static_cast<std::size_t>(direction)); }

std::optional<int> read_direction(const Value& value) {
    const auto number = value.number();
    // The comparison with `floor` rejects 2.5, and also NaN, which gets past both range checks.
    if (!number || *number < 0 || *number > int{south_west} || *number != std::floor(*number)) return {};
    return static_cast<int>(*number);
}

std::optional<int> get_direction(const Vec& from, const Vec& to) {
    const Vec way = (to - from).normalized();
    // An axis counts from half of the unit vector on: (1, 0, 2) becomes 0.45 and 0.89, so north,
    // but (2, 0, 3) becomes 0.55 and 0.83, so north_east.
    const auto found = std::find(STEPS.begin(), STEPS.end(),
                                 Pos{static_cast<int>(std::round(way.x)), 0, static_cast<int>(std::round(way.z))});
    if (found == STEPS.end()) return {};
    return static_cast<int>(found - STEPS.begin());
}

std::optional<int> random_dir(Random& random, const Body& body, const Vec& from, double way, int last) {
    std::array<bool, STEPS.size()> blocked{};
    for (std::size_t tries = 0; tries < STEPS.size(); ++tries) {
        int direction = random.between(0, last);
        while (direction <= last && blocked[static_cast<std::size_t>(direction)]) ++direction;
        // The scan doesn't wrap around: with `last` 3, drawing a blocked 3 ends here even if 0 is
        // free.
        if (direction > last) return {};
        if (body.can_stand(from + direction_step(direction) * way)) return direction;
        blocked[static_cast<std::size_t>(direction)] = true;
    }
    return {};
}

std::optional<double> free_yaw(const Body& body, double ahead) {
    constexpr double TURNS[] = {0, 0.25, -0.25, 0.5, -0.5};  // in half turns
    for (const double turn : TURNS) {
        const double yaw = ahead + turn * std::numbers::pi;
        const Vec next = body.position() + yaw_to_dir(yaw);
        // The second test lets him step up by one node.
        if (body.can_stand(next) || body.can_stand(next + Vec(0, 1, 0))) return yaw;
    }
    return {};
}

}  // namespace hearthvale
