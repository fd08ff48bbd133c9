// How rays and lines of sight find what lies on a straight line.
#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

// Widens the region searched for each piece, so that rounding in its end points doesn't leave out
// a box that the line just touches.
constexpr double EPSILON = 1e-6;

struct Entry {
    double way;  // 0 at the beginning of the line, 1 at its end
    Vec normal;
};

// Returns where a line enters a box, or nullopt when it misses the box.
std::optional<Entry> entry(const Vec& from, const Vec& line, const Cuboid& box) {
    // A line that begins inside the box keeps this entry: way 0 and a normal of zero, because it
    // crosses no face.
    Entry in{0, {}};
    double out = 1;
    for (const auto axis : {&Vec::x, &Vec::y, &Vec::z}) {
        if (box.max.*axis <= box.min.*axis) return {};
        // The line doesn't move along this axis, so dividing by its length isn't possible. It has
        // to lie between the two faces, which count as inside.
        if (line.*axis == 0) {
            if (from.*axis < box.min.*axis || from.*axis > box.max.*axis) return {};
            continue;
        }
        const bool forward = line.*axis > 0;
        // For a line from x 4 to x 0 and a box from 1 to 2, `near` is (2 - 4) / -4 = 0.5, `far` is
        // (1 - 4) / -4 = 0.75, and the normal points to +x.
        const double near = ((forward ? box.min : box.max).*axis - from.*axis) / (line.*axis);
        const double far = ((forward ? box.max : box.min).*axis - from.*axis) / (line.*axis);
        if (near > in.way) {
            in = {near, {}};
            in.normal.*axis = forward ? -1 : 1;
        }
        out = std::min(out, far);
    }
    // The line is inside from the last `near` to the first `far`. As `out` begins at 1, a box
    // beyond the line's end is missed.
    return in.way <= out ? std::optional(in) : std::nullopt;
}

}  // namespace

std::vector<RayHit> Objects::ray(Vec from, Vec to, bool objects, bool liquids) const {
    if (!in_world(node_at(from)) || !in_world(node_at(to))) return {};
    const Vec line = to - from;
    std::vector<std::pair<double, RayHit>> hits;
    const auto meet = [&](const Entry& at, Pointed what) {
        what.point = from + line * at.way;
        hits.push_back({at.way, {what, *what.point, at.normal}});
    };

    // The line is searched piece by piece, so that only nodes near it are looked at. Each node counts in the piece in
    // which the line enters it.
    const int pieces = std::max(1, static_cast<int>(std::ceil(line.length())));
    std::vector<Cuboid> boxes;
    for (int i = 0; i < pieces; ++i) {
        const double begin = static_cast<double>(i) / pieces, end = static_cast<double>(i + 1) / pieces;
        const Vec a = from + line * begin, b = from + line * end;
        const Cuboid region{std::min(a.x, b.x) - EPSILON, std::min(a.y, b.y) - EPSILON, std::min(a.z, b.z) - EPSILON,
                            std::max(a.x, b.x) + EPSILON, std::max(a.y, b.y) + EPSILON, std::max(a.z, b.z) + EPSILON};
        boxes_.for_each_near(region, [&](Pos pos, Node node) {
            if (node.id == AIR) return;
            const ItemDef& def = content.node(node.id);
            if (def.liquidtype == LiquidType::none ? !def.pointable : !liquids) return;
            boxes.clear();
            boxes_.add(pos, node, def.outline(), boxes);
            std::optional<Entry> first;
            for (const Cuboid& box : boxes)
                if (const auto in = entry(from, line, box); in && (!first || in->way < first->way)) first = in;
            // The way is measured along the whole line, so a node near two pieces has the same way
            // in both. The half-open range lets one of them report it: with three pieces, a way of
            // 0.5 belongs to the second. The last piece also takes a way of exactly 1.
            if (!first || first->way < begin || (first->way >= end && i + 1 < pieces)) return;
            // When the line begins inside the node, the normal is zero and both positions are the
            // node's own.
            meet(*first, Pointed::node(pos, pos + node_at(first->normal)));
        });
    }
    if (objects) {
        const Cuboid region{std::min(from.x, to.x), std::min(from.y, to.y), std::min(from.z, to.z),
                            std::max(from.x, to.x), std::max(from.y, to.y), std::max(from.z, to.z)};
        for_each_reaching(region, [&](const Object& object) {
            const ObjectProperties& p = object.properties();
            if (!p.pointable) return;
            if (const auto in = entry(from, line, p.selectionbox.value_or(p.collisionbox) + object.position()))
                meet(*in, Pointed::at_object(object.id()));
        });
    }
    // Equal ways are ordered by object and position, so that the result doesn't depend on the
    // order of the search.
    std::sort(hits.begin(), hits.end(), [](const auto& a, const auto& b) {
        const Pointed &p = a.second.what, &q = b.second.what;
        return std::tie(a.first, p.object, p.under) < std::tie(b.first, q.object, q.under);
    });
    std::vector<RayHit> met;
    met.reserve(hits.size());
    for (const auto& [_, hit] : hits) met.push_back(hit);
    return met;
}

// Steps from node to node across the borders, in the order in which the line reaches them. Every
// node but air blocks the view, whatever its shape, and the nodes at both ends count too.
bool Objects::line_of_sight(Vec from, Vec to, Pos* blocked) const {
    const Vec line = to - from;
    Pos at = node_at(from);
    const Pos last = node_at(to);
    struct Walk {
        int Pos::*axis;
        int left;  // the number of borders between nodes that are still to be crossed
        int step;
        double next;  // where the next border lies: 0 at the beginning of the line, 1 at its end
        double between;
    };
    const auto walk = [&](int Pos::*pos, double Vec::*vec) {
        // From x 0.2 to 2.9, the nodes run from 0 to 3, with 3 borders, the first at 0.5: `next`
        // is 0.3 / 2.7 = 0.11 and `between` is 0.37. Without borders on an axis, `left` is 0 and
        // the quotients, which may be infinite, aren't used.
        const int borders = last.*pos - at.*pos, step = borders < 0 ? -1 : 1;
        const double first = at.*pos + step * 0.5;
        return Walk{pos, std::abs(borders), step, (first - from.*vec) / (line.*vec), std::abs(1 / (line.*vec))};
    };
    std::array<Walk, 3> walks{walk(&Pos::x, &Vec::x), walk(&Pos::y, &Vec::y), walk(&Pos::z, &Vec::z)};
    while (true) {
        if (map.get(at).id != AIR) {
            if (blocked != nullptr) *blocked = at;
            return false;
        }
        Walk* nearest = nullptr;
        for (Walk& w : walks)
            if (w.left > 0 && (nearest == nullptr || w.next < nearest->next)) nearest = &w;
        // The counts of borders end the walk, not the ways, so rounding can't make it miss the
        // last node.
        if (nearest == nullptr) return true;
        at.*nearest->axis += nearest->step;
        nearest->next += nearest->between;
        --nearest->left;
    }
}

}  // namespace hearthvale
