/*
 * Fills a village with plots by taking planned roads from a queue until it is empty. Along each
 * road, buildings are set first on one side and then on the other, and both push on the farthest
 * place that the road has to reach. Only then is the road's own plot made and are its branches
 * queued. Buildings keep clear of all plots so far, whereas a road stops only at buildings and may
 * cross other roads. The plots, the road number and the farthest place are shared by these steps,
 * so roads must be laid one after the other.
 */
#include "mods/townweave/roads.h"

#include <algorithm>
#include <cstdlib>

namespace hearthvale {

Roads::Roads(const VillageLayout& layout, const Village& village, const VillageType& type, Random& random)
    : layout_(layout), village_(village), type_(type), random_(random), widths_(type.roadsize_list) {
    // Without widths of its own, a type gets 1 up to twice FIRST_ROADSIZE. The list must not stay
    // empty, as `width` reads from it.
    if (widths_.empty())
        for (int width = 1; width <= 2 * layout.config_.FIRST_ROADSIZE; ++width) widths_.push_back(width);
}

std::vector<VillagePlot> Roads::lay() {
    Pos start{village_.vx - village_.vs, village_.vh, village_.vz};
    while (inside(start)) --start.x;
    // The loop stops at the first place outside the village. From x -21, say, the road begins at
    // -16.
    start.x += 5;
    pending_.push({.start = start, .dir = {1, 0, 0}, .depth = static_cast<int>(widths_.size())});
    for (; !pending_.empty(); pending_.pop()) lay(pending_.front());
    // Moves the plots out, so an object can lay only one village.
    return std::move(plots_);
}

int Roads::width(int depth) const {
    // A depth beyond the list takes its last width. Depths start at 1, which holds because only
    // roads deeper than 1 get branches.
    return widths_[static_cast<std::size_t>(std::min(depth, static_cast<int>(widths_.size()))) - 1];
}

void Roads::lay(Road road) {
    // The odd node goes to the first half: a width of 5 gives 3 and 2.
    road.width2 = width(road.depth) / 2;
    if (road.width2 == 0) road.width2 = layout_.config_.FIRST_ROADSIZE;
    road.width1 = road.width2 + width(road.depth) % 2;
    // A house may have been built where this road was to begin.
    if (free_way(road, road.start - road.dir, road.start) != road.start) return;
    // Counted only now, so a road that is given up leaves no gap in the numbers.
    ++road_nr_;
    farthest_ = road.start;

    const bool along_z = road.dir.x == 0;
    std::vector<Road> branches;
    build(road, {1, along_z ? 0 : 3, road.width1}, branches);
    build(road, {2, along_z ? 2 : 1, road.width2}, branches);

    VillagePlot plot;
    // The road ends at the farthest place needed, or earlier where a building stands across it.
    static_cast<GroundArea&>(plot) = stretch(road, road.start, free_way(road, road.start, farthest_));
    if (road_nr_ == 1) prolong(plot);
    plot.road_nr = road_nr_;
    const auto depth = static_cast<std::size_t>(road.depth);
    if (depth <= type_.road_materials.size() && layout_.content_.is_node(type_.road_materials[depth - 1]))
        plot.road_material = layout_.content_.known_id(type_.road_materials[depth - 1]);
    plots_.push_back(std::move(plot));

    // Branches of a road of depth 4 get 3 until a draw succeeds, then 4 from that branch on.
    int branch_depth = road.depth - 1;
    for (Road& branch : branches) {
        // A wider branch also widens the branches after it.
        if (random_.between(1, 100) <= layout_.config_.BIG_ROAD_CHANCE) ++branch_depth;
        branch.depth = branch_depth;
        pending_.push(branch);
    }
}

void Roads::build(const Road& road, const Side& side, std::vector<Road>& branches) {
    const Pos across{std::abs(road.dir.z), 0, std::abs(road.dir.x)};
    bool has_building = false;
    // Starts one step behind, because `free_way` tests only the places after its first. So the
    // start itself is tested too, and later calls go on from where the last one stopped.
    Pos cursor = road.start, seen = cursor - road.dir;
    const auto free = [&] {
        seen = free_way(road, seen, cursor);
        return seen == cursor && inside(cursor);
    };
    while (free()) {
        const bool may_branch = road.depth > 1 && (side.number == 1 || side.width > 1);
        const Pos crossing = cursor + road.dir * side.width;
        // The draw comes before the test for a building. Swapping them would change how many
        // random numbers are used, and with that all that is laid afterwards.
        if (may_branch && random_.one_in(4) && has_building && free_way(road, cursor, crossing) == crossing) {
            branches.push_back({.start = crossing, .dir = side.number == 1 ? across : -across});
            reach(road, crossing);
            cursor += road.dir * (2 * side.width);
        }
        // At each place several buildings are tried.
        constexpr int AT_EACH_PLACE = 7;
        // After seven failed tries the cursor moves on by one, so the loop ends at the latest
        // where the village does.
        for (int tries = 1;; ++tries) {
            if (!free()) return;
            if (try_building(road, side, cursor)) break;
            if (tries % AT_EACH_PLACE == 0) cursor += road.dir;
        }
        has_building = true;
        const VillagePlot& built = plots_.back();
        // For a building of length 8 with a space of 1, the cursor moves by 9, and the road has to
        // reach 7 from the old cursor, the building's last node.
        cursor += road.dir * ((road.dir.x == 0 ? built.bsizez : built.bsizex) + type_.space_between_buildings);
        reach(road, cursor - road.dir * 2);
    }
}

bool Roads::try_building(const Road& road, const Side& side, Pos cursor) {
    std::string type = type_.name;
    if (layout_.config_.medieval_subtype && type == "medieval") {
        const double near = side.number == 1 ? 20 : village_.vs / 3.0;
        // Both distances must exceed the limit, so places near either axis through the centre keep
        // the medieval type.
        if (std::abs(cursor.x - village_.vx) > near && std::abs(cursor.z - village_.vz) > near) type = "fields";
    }
    auto plot = layout_.choose_building_rotated(plots_, cursor, random_, side.o, type);
    if (!plot) return false;
    plot->road_nr = road_nr_;
    plot->side = side.number;
    if (road.dir.x == 0) {
        // On the lower side, a plot of size 8 beside a half of width 2 covers -10 to -3 from the
        // road's line.
        plot->pos.x += side.number == 1 ? side.width + 1 : -plot->bsizex - side.width;
        // A road towards lower z needs the plot ahead of the cursor: with size 8 it moves back by
        // 7 and ends at the cursor.
        if (road.dir.z < 0) plot->pos.z -= plot->bsizez - 1;
    } else {
        plot->pos.z += side.number == 1 ? side.width + 1 : -plot->bsizez - side.width;
        if (road.dir.x < 0) plot->pos.x -= plot->bsizex - 1;
    }
    if (!placeable(*plot)) return false;
    plots_.push_back(std::move(*plot));
    return true;
}

// The two places may come in either order. A road along z at x 0 with halves of 3 and 2 covers x
// from -1 to 2.
GroundArea Roads::stretch(const Road& road, Pos from, Pos to) const {
    Pos low{std::min(from.x, to.x) + 1, village_.vh, std::min(from.z, to.z)};
    Pos high{std::max(from.x, to.x) + 1, village_.vh, std::max(from.z, to.z)};
    (road.dir.x == 0 ? low.x : low.z) -= road.width1 - 1;
    (road.dir.x == 0 ? high.x : high.z) += road.width2 - 1;
    GroundArea area;
    area.pos = low;
    area.bsizex = high.x - low.x + 1;
    area.bsizez = high.z - low.z + 1;
    return area;
}

// Extends the main road at both ends, to the edge of the village's level land.
void Roads::prolong(GroundArea& main_road) const {
    const auto in_area = [&](int x, int z) { return layout_.places_.inside_village_area(x, z, village_); };
    const int high_z = main_road.pos.z + main_road.bsizez - 1;
    // Each end moves outwards until the tested place has left the area. The low end is tested at
    // the road's lowest z, the high end at its highest.
    int low = main_road.pos.x - 1, high = low + main_road.bsizex - 1;
    do --low;
    while (in_area(low + 1, main_road.pos.z));
    do ++high;
    while (in_area(high - 1, high_z));
    main_road.pos.x = low + 1;
    main_road.bsizex = high - low + 1;
}

// ---- Places

bool Roads::inside(Pos p) const { return layout_.places_.inside_village(p.x, p.z, village_); }

Pos Roads::free_way(const Road& road, Pos from, Pos to) const {
    // `to` has to lie a whole number of steps ahead of `from`, or the loop passes it by.
    for (; from != to; from += road.dir) {
        const GroundArea next = stretch(road, from + road.dir, from + road.dir);
        if (std::any_of(plots_.begin(), plots_.end(),
                        [&](const VillagePlot& plot) { return !plot.is_road() && collide(next, plot); }))
            break;
    }
    return from;
}

bool Roads::placeable(const VillagePlot& plot) const {
    if (std::any_of(plots_.begin(), plots_.end(), [&](const VillagePlot& other) { return collide(plot, other); }))
        return false;
    // This corner lies one past the plot's last nodes, so the plot also keeps that distance from
    // the border.
    const Pos far = plot.pos + Pos{plot.bsizex, 0, plot.bsizez};
    return inside(plot.pos) && inside({far.x, 0, plot.pos.z}) && inside({plot.pos.x, 0, far.z}) && inside(far);
}

void Roads::reach(const Road& road, Pos place) {
    const Pos more = place - farthest_;
    // The product is positive only for places further on in the road's direction, so the end never
    // moves back, also on roads towards lower z.
    if (more.x * road.dir.x + more.z * road.dir.z > 0) farthest_ = place;
}

}  // namespace hearthvale
