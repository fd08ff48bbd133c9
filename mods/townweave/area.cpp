/*
 * Divides a square of land among the villages near it, column by column. The constructor works in
 * passes that share `columns_`: first the plots and roads of all near villages, then their free
 * land and slopes, then the lone houses. Each later pass checks the `use` already stored and
 * leaves stronger marks alone, so both the order of the passes and the order of the `Use` values
 * decide who gets a column. A last pass collects the box of used columns.
 */
#include "mods/townweave/area.h"

#include <algorithm>
#include <cmath>

#include "mods/townweave/lone_houses.h"

namespace hearthvale {

// A lone house reaches exactly `vs`. For a village the noise term is (-2 - 2) * 20 = -80, so the
// factor on `vs` is sqrt((BLEND + 80) / 40), cut down to a whole number. The constructor and
// mark_inside_village_area both rely on it, and land beyond it is never tested for a village's
// area.
int VillageArea::reach(const VillageSummary& village) {
    if (village.is_single_house) return village.vs;
    constexpr double LEAST_NOISE = -2;
    return static_cast<int>(village.vs * std::sqrt((VillagePlaces::BLEND - (LEAST_NOISE - 2) * 20) / 40));
}

VillageArea::VillageArea(Box square, const std::vector<const Village*>& villages, const VillagePlaces& places,
                         const Noise& roughness, bool blend)
    : square_(square), columns_(static_cast<std::size_t>(square.size().x) * static_cast<std::size_t>(square.size().z)) {
    const auto near = [&](const Village& village) {
        const int far = reach(village) + 2;
        return village.vx + far >= square.min.x && village.vx - far <= square.max.x &&
               village.vz + far >= square.min.z && village.vz - far <= square.max.z;
    };
    // Fills the noise values on first use, with an empty vector meaning "not yet". Squares without
    // a near village or house thus compute no noise at all.
    const auto map = [&](const Noise& noise, std::vector<float>& values) -> const std::vector<float>& {
        if (values.empty()) noise.map(square.min, square.size().x, square.size().z, values);
        return values;
    };
    std::vector<float> outline, rough;
    // The index is stored in eight bits, so the list may hold at most 256 villages.
    const auto for_each_near = [&](bool lone, auto&& f) {
        for (std::size_t i = 0; i < villages.size(); ++i)
            if (villages[i]->is_single_house == lone && near(*villages[i]))
                f(*villages[i], static_cast<std::uint8_t>(i));
    };
    for_each_near(false, [&](const Village& village, std::uint8_t i) { mark_plots(village, i); });
    for_each_near(false, [&](const Village& village, std::uint8_t i) {
        mark_inside_village_area(village, i, map(places.outline, outline), blend);
    });
    for_each_near(
        true, [&](const Village& house, std::uint8_t i) { mark_single_house_area(house, i, map(roughness, rough)); });
    for_each_column(square, [&](int x, int z, const Column& column) {
        if (column.use == Use::none) return;
        used_land_.min = {std::min(used_land_.min.x, x), used_land_.min.y, std::min(used_land_.min.z, z)};
        used_land_.max = {std::max(used_land_.max.x, x), used_land_.max.y, std::max(used_land_.max.z, z)};
    });
}

template <class F>
void VillageArea::for_each_column(Box part, F&& f) {
    // Clipping comes first because index() doesn't check its range; parts may reach far outside
    // the square.
    part = part.intersection(square_);
    for (int z = part.min.z; z <= part.max.z; ++z)
        for (int x = part.min.x; x <= part.max.x; ++x) f(x, z, columns_[index(x, z)]);
}

namespace {

// The box includes its upper corner, hence the -1: `pos.x` 10 with `bsizex` 5 covers 10 to 14.
Box ground_of(const GroundArea& area) {
    return {{area.pos.x, -WORLD_LIMIT, area.pos.z},
            {area.pos.x + area.bsizex - 1, WORLD_LIMIT, area.pos.z + area.bsizez - 1}};
}

}  // namespace

void VillageArea::mark_plots(const Village& village, std::uint8_t number) {
    const auto mark = [&](Box part, Use use) {
        for_each_column(part, [&](int, int, Column& column) { column = {use, number, 0}; });
    };
    for (const VillagePlot& plot : village.to_add_data.bpos) {
        const Box ground = ground_of(plot);
        // The grown box is marked first and the ground over it, which leaves a border one column
        // wide.
        mark(ground.grown(1), plot.is_road() ? Use::road_border : Use::plot_border);
        mark(ground, plot.is_road() ? Use::road : Use::plot);
    }
    for (const DirtRoad& road : village.to_add_data.dirt_roads) mark(ground_of(road), Use::dirt_road);
}

void VillageArea::mark_inside_village_area(const Village& village, std::uint8_t number,
                                           const std::vector<float>& outline, bool blend) {
    constexpr float CLIFF = -0.5f;  // the land may keep its cliffs where the outline's noise is at most this
    const int far = reach(village);
    const Box around{{village.vx - far, -WORLD_LIMIT, village.vz - far},
                     {village.vx + far, WORLD_LIMIT, village.vz + far}};
    for_each_column(around, [&](int x, int z, Column& column) {
        // Plots, roads, their borders and dirt roads all come after `core` in the enum and stay as
        // they are.
        if (column.use > Use::core) return;
        const float noise = outline[index(x, z)];
        const double value = VillagePlaces::get_vn(x, z, noise, village);
        if (value <= VillagePlaces::CORE) {
            column = {Use::core, number, 0};
        } else if (value <= VillagePlaces::AREA) {
            column = {Use::area, number, 0};
        } else if (value <= VillagePlaces::BLEND && blend) {
            const auto out =
                static_cast<float>((value - VillagePlaces::AREA) / (VillagePlaces::BLEND - VillagePlaces::AREA));
            // Squaring keeps the slope flat near the village: halfway between AREA and BLEND the
            // result is 0.25, not 0.5.
            column = {Use::blend, number, out * out, noise <= CLIFF};
        }
    });
}

void VillageArea::mark_single_house_area(const Village& house, std::uint8_t number,
                                         const std::vector<float>& roughness) {
    if (house.to_add_data.bpos.empty()) return;
    const VillagePlot& plot = house.to_add_data.bpos.front();
    const Box reserved{plot.pos - Pos{1, WORLD_LIMIT, 1},
                       plot.pos + Pos{plot.bsizex + 1, WORLD_LIMIT, plot.bsizez + 1}};
    const LoneHouses::Ground ground = LoneHouses::ground(plot);
    const Box around{{house.vx - house.vs, -WORLD_LIMIT, house.vz - house.vs},
                     {house.vx + house.vs, WORLD_LIMIT, house.vz + house.vs}};
    for_each_column(around, [&](int x, int z, Column& column) {
        if (column.use != Use::none) return;
        const int dx = std::abs(x - house.vx), dz = std::abs(z - house.vz);
        const double r = std::hypot(dx, dz);
        // The land is level as far as the house and the space in front of it reach in this direction, and a little
        // farther by an amount that varies.
        const double to_edge =
            std::min(dx == 0 ? house.vs : ground.xdim / 2.0 * r / dx, dz == 0 ? house.vs : ground.zdim / 2.0 * r / dz);
        const double rough = 2 * std::abs(roughness[index(x, z)]);
        const double level = to_edge + rough, end = house.vs - rough;
        if (reserved.contains({x, plot.pos.y, z}))
            column = {Use::plot, number, 0};
        else if (r <= level || r == 0)
            column = {Use::area, number, 0};
        else if (r <= end)
            column = {Use::blend, number, static_cast<float>((r - level) / (end - level))};
    });
}

}  // namespace hearthvale
