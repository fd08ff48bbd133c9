#include "engine/play/pointing.h"

#include <numbers>

namespace hearthvale {

void look(Player& player, double yaw, double pitch) {
    constexpr double DEGREE = std::numbers::pi / 180;
    player.rotation.y = (yaw - std::floor(yaw / 360) * 360) * DEGREE;
    player.pitch = pitch * DEGREE;
}

void look_at(Player& player, Vec point) {
    const Vec there = (point - player.eyes()).normalized();
    const double yaw = dir_to_yaw(there);
    player.rotation.y = yaw < 0 ? yaw + 2 * std::numbers::pi : yaw;
    player.pitch = std::asin(std::clamp(there.y, -1.0, 1.0));
}

Pointed point_at(const Player& player, Pos under, Pos above) {
    const Vec out = above - under;
    const Vec middle = Vec(under) + out * 0.5;
    const double towards = player.look().dot(out);
    if (towards < 0) {
        const double way = (middle - player.eyes()).dot(out) / towards;
        const Vec point = player.eyes() + player.look() * way;
        const Vec aside = point - middle;
        if (way >= 0 && std::max({std::abs(aside.x), std::abs(aside.y), std::abs(aside.z)}) <= 0.5)
            return Pointed::node(under, above, point);
    }
    return Pointed::node(under, above, middle);
}

}  // namespace hearthvale
