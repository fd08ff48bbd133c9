#include "mods/townweave/roads.h"

#include <algorithm>
#include <cstdlib>

namespace hearthvale {

Roads::Roads(const VillageLayout& layout, const Village& village, const VillageType& type, Random& random)
    : layout_(layout), village_(village), type_(type), random_(random), widths_(type.roadsize_list) {
    if (widths_.empty())
        for (int width = 1; width <= 2 * layout.config_.FIRST_ROADSIZE; ++width) widths_.push_back(width);
}

std::vector<VillagePlot> Roads::lay() {
    Pos start{village_.vx - village_.vs, village_.vh, village_.vz};
    while (inside(start)) --start.x;
    start.x += 5;
    pending_.push({start, {1, 0, 0}, static_cast<int>(widths_.size())});
    for (; !pending_.empty(); pending_.pop()) lay(Road(pending_.front()));
    return std::move(plots_);
}

int Roads::width(int depth) const {
    return widths_[static_cast<std::size_t>(std::min(depth, static_cast<int>(widths_.size()))) - 1];
}

void Roads::lay(const Road& road) {
    const bool along_z = road.dir.x == 0;
    int half = width(road.depth) / 2;
    if (half == 0) half = layout_.config_.FIRST_ROADSIZE;
    const Side one{1, along_z ? 0 : 3, half + width(road.depth) % 2};
    const Side other{2, along_z ? 2 : 1, half};
    ++road_nr_;
    end_ = road.start;

    std::vector<Road> branches;
    build(road, one, branches);
    const Pos stop = build(road, other, branches);
    plots_.push_back(road_plot(road, blocked(road, stop, other.width) ? stop - road.dir * 2 : end_, one.width, other.width));

    int depth = road.depth;
    for (Road& branch : branches) {
        if (random_.between(1, 100) <= layout_.config_.BIG_ROAD_CHANCE) ++depth;
        branch.depth = depth - 1;
        pending_.push(branch);
    }
}

Pos Roads::build(const Road& road, const Side& side, std::vector<Road>& branches) {
    const Pos across{std::abs(road.dir.z), 0, std::abs(road.dir.x)};
    const auto free = [&](Pos cursor) { return inside(cursor) && !blocked(road, cursor, side.width); };
    bool has_building = false;
    Pos cursor = road.start;
    while (free(cursor)) {
        const bool may_branch = road.depth > 1 && (side.number == 1 || side.width > 1);
        if (may_branch && random_.between(1, 4) == 1 && has_building) {
            const Pos crossing = cursor + road.dir * side.width;
            branches.push_back({crossing, side.number == 1 ? across : -across, 0});
            reach(road, crossing);
            cursor += road.dir * (2 * side.width);
        }
        // At each place several buildings are tried.
        constexpr int AT_EACH_PLACE = 7;
        for (int tries = 1;; ++tries) {
            if (!free(cursor)) return cursor;
            if (try_building(road, side, cursor)) break;
            if (tries % AT_EACH_PLACE == 0) cursor += road.dir;
        }
        has_building = true;
        const VillagePlot& built = plots_.back();
        cursor += road.dir * ((road.dir.x == 0 ? built.bsizez : built.bsizex) + type_.space_between_buildings);
        reach(road, cursor - road.dir * 2);
    }
    return cursor;
}

bool Roads::try_building(const Road& road, const Side& side, Pos cursor) {
    std::string type = type_.name;
    if (layout_.config_.medieval_subtype && type == "medieval") {
        const double near = side.number == 1 ? 20 : village_.vs / 3.0;
        if (std::abs(cursor.x - village_.vx) > near && std::abs(cursor.z - village_.vz) > near) type = "fields";
    }
    auto plot = layout_.choose_building_rotated(plots_, cursor, random_, side.o, type);
    if (!plot) return false;
    plot->road_nr = road_nr_;
    plot->side = side.number;
    if (road.dir.x == 0) {
        plot->pos.x += side.number == 1 ? side.width + 1 : -plot->bsizex - side.width;
        if (road.dir.z < 0) plot->pos.z -= plot->bsizez - 1;
    } else {
        plot->pos.z += side.number == 1 ? side.width + 1 : -plot->bsizez - side.width;
        if (road.dir.x < 0) plot->pos.x -= plot->bsizex - 1;
    }
    if (!placeable(*plot)) return false;
    plots_.push_back(std::move(*plot));
    return true;
}

VillagePlot Roads::road_plot(const Road& road, Pos end, int width1, int width2) const {
    Pos low{std::min(road.start.x, end.x), village_.vh, std::min(road.start.z, end.z)};
    Pos high{std::max(road.start.x, end.x), village_.vh, std::max(road.start.z, end.z)};
    int& low_side = road.dir.x == 0 ? low.x : low.z;
    int& high_side = road.dir.x == 0 ? high.x : high.z;
    low_side -= width1 - 1;
    high_side += width2 - 1;
    if (road_nr_ == 1) {  // the main road leads out into the land
        const auto in_area = [&](Pos p) { return layout_.places_.inside_village_area(p.x, p.z, village_); };
        do --low.x, ++high.x;
        while (in_area({low.x + 1, 0, low.z}));
        do ++high.x;
        while (in_area({high.x - 1, 0, high.z}));
    }
    VillagePlot plot;
    plot.pos = low + Pos{1, 0, 0};
    plot.bsizex = high.x - low.x + 1;
    plot.bsizez = high.z - low.z + 1;
    plot.road_nr = road_nr_;
    const auto depth = static_cast<std::size_t>(road.depth);
    if (depth <= type_.road_materials.size() && layout_.content_.is_node(type_.road_materials[depth - 1]))
        plot.road_material = layout_.content_.known_id(type_.road_materials[depth - 1]);
    return plot;
}

// ---- Places

bool Roads::inside(Pos p) const { return layout_.places_.inside_village(p.x, p.z, village_); }

bool Roads::blocked(const Road& road, Pos cursor, int width) const {
    GroundArea line;
    line.pos = cursor;
    if (road.dir.x == 0) {
        line.pos.x -= width - 1;
        line.bsizex = 2 * width - 2;
    } else {
        line.pos.z -= width - 1;
        line.bsizez = 2 * width - 2;
    }
    return std::any_of(plots_.begin(), plots_.end(),
                       [&](const VillagePlot& plot) { return !plot.is_road() && collide(line, plot); });
}

bool Roads::placeable(const VillagePlot& plot) const {
    if (std::any_of(plots_.begin(), plots_.end(), [&](const VillagePlot& other) { return collide(plot, other); }))
        return false;
    const Pos far = plot.pos + Pos{plot.bsizex, 0, plot.bsizez};
    return inside(plot.pos) && inside({far.x, 0, plot.pos.z}) && inside({plot.pos.x, 0, far.z}) && inside(far);
}

void Roads::reach(const Road& road, Pos place) {
    const Pos more = place - end_;
    if (more.x * road.dir.x + more.z * road.dir.z > 0) end_ = place;
}

}  // namespace hearthvale
