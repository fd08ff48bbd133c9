/*
 * Turns a player by angles or towards a point, and works out which node and which spot he would
 * hit on a given side. look and look_at set the rotation and pitch in radians, and point_at reads
 * the resulting line of sight. A player is therefore turned first if the spot is to follow his
 * gaze.
 */
#include "engine/play/pointing.h"

#include <algorithm>
#include <numbers>

#include "engine/objects/node_boxes.h"

namespace hearthvale {
namespace {

// Returns the node that a player hits when he points at `pos`. A node that can't be pointed at may lie in the selection
// box of another one, as the upper half of a door does.
Pos pointable_at(const Objects& objects, Pos pos) {
    const Node there = objects.map.get(pos);
    const ItemDef& def = objects.content.node(there.id);
    if (there.id == AIR || def.pointable || def.liquidtype != LiquidType::none) return pos;
    const Vec here = pos;
    const NodeBoxes boxes(objects.map, objects.content);
    Pos covering = pos;
    boxes.for_each_near(FULL_NODE + here, [&](Pos other, Node node) {
        const ItemDef& outlined = objects.content.node(node.id);
        if (node.id == AIR || !outlined.pointable) return;
        std::vector<Cuboid> outline;
        boxes.add(other, node, outlined.outline(), outline);
        // The comparisons are strict, so a box that merely touches a face of this node doesn't
        // cover it.
        const auto reaches = [&](const Cuboid& box) {
            const auto overlap = [&](double Vec::*axis) {
                return box.min.*axis < here.*axis + 0.5 && box.max.*axis > here.*axis - 0.5;
            };
            return overlap(&Vec::x) && overlap(&Vec::y) && overlap(&Vec::z);
        };
        if (std::any_of(outline.begin(), outline.end(), reaches)) covering = other;
    });
    return covering;
}

}  // namespace

void look(Player& player, double yaw, double pitch) {
    constexpr double DEGREE = std::numbers::pi / 180;
    // Brings the yaw into one turn from 0 up to 360 before converting it: -90 becomes -90 + 360 =
    // 270.
    player.rotation.y = (yaw - std::floor(yaw / 360) * 360) * DEGREE;
    player.pitch = pitch * DEGREE;
}

void look_at(Player& player, Vec point) {
    const Vec there = (point - player.eyes()).normalized();
    const double yaw = dir_to_yaw(there);
    player.rotation.y = yaw < 0 ? yaw + 2 * std::numbers::pi : yaw;
    // Rounding can push the y of a unit vector slightly past 1, for which asin would return NaN.
    player.pitch = std::asin(std::clamp(there.y, -1.0, 1.0));
}

Pointed point_at(const Objects& objects, const Player& player, Pos under, Pos above) {
    const Vec out = above - under;
    const Vec middle = Vec(under) + out * 0.5;
    // Both positions shift together, so the side stays the same when another node is hit.
    const Pos met = pointable_at(objects, under), before = met + (above - under);
    const double towards = player.look().dot(out);
    // A negative value means that he looks against the side's outward direction. From 3 nodes in
    // front of it, looking straight at it, `way` is -3 / -1 = 3. A point more than half a node
    // from the middle misses the side.
    if (towards < 0) {
        const double way = (middle - player.eyes()).dot(out) / towards;
        const Vec point = player.eyes() + player.look() * way;
        const Vec aside = point - middle;
        if (way >= 0 && std::max({std::abs(aside.x), std::abs(aside.y), std::abs(aside.z)}) <= 0.5)
            return Pointed::node(met, before, point);
    }
    return Pointed::node(met, before, middle);
}

}  // namespace hearthvale
