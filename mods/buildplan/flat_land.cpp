/*
 * Finds level ground in a new chunk's heightmap and puts one building on it. A search collects the
 * far corners of rectangles that are big enough; one of them is drawn, and the plot, the
 * building's box and its rotation are derived from it. Ships and wrecks then get another height,
 * and the building goes through a buffer into the map. Heightmap indices, which run along x first
 * and then along z, link these steps. Ground stays open to later searches until it is marked in
 * the heightmap.
 */
#include "mods/buildplan/flat_land.h"

#include "engine/base/random.h"
#include "engine/world/map.h"
#include "mods/buildplan/placing.h"

namespace hearthvale {
namespace {

constexpr int WATER = 1;  // the height at which ships lie

}  // namespace

FlatLand::Candidates FlatLand::find_flat_land_get_candidates_fast(int length, int width, const Search& search) const {
    const Box& box = chunk_.box;
    Candidates found;
    if (length < 1 || width < 1 || length > box.size().x - 3 || width > box.size().z - 3) return found;
    const auto level = [&](int h, int before) {
        return h == before || (search.floating && h < 0 && h <= search.max_height && before <= search.max_height);
    };
    // One pass is enough: for each x, `run_z` keeps how many level columns end at the present row.
    // If `length` neighbours in a row are level and each has `width` level columns along z, the
    // whole rectangle is level, without a look back at its cells.
    std::vector<int> run_z(static_cast<std::size_t>(box.size().x));
    int i = 0;
    for (int z = box.min.z; z <= box.max.z; ++z) {
        // Numbers of successive columns along x up to the present one: `run_x` are level, `run_width` each end a level
        // row along z of at least `width` columns, and `run_length` one of at least `length`.
        int run_x = 0, run_width = 0, run_length = 0;
        for (int x = box.min.x; x <= box.max.x; ++x, ++i) {
            const int h = height(i);
            if (x > box.min.x && level(h, height(i - 1)))
                ++run_x;
            else
                run_x = 1, run_width = run_length = 0;
            int& behind = run_z[static_cast<std::size_t>(x - box.min.x)];
            behind = z > box.min.z && level(h, height(i - this->width())) ? behind + 1 : 1;
            // With `width` 3 and values of `behind` of 3, 4, 2 and 5 in a level row, `run_width`
            // goes 1, 2, 0, 1.
            run_width = behind >= width ? run_width + 1 : 0;
            run_length = behind >= length ? run_length + 1 : 0;
            // This comes after the counters, which have to take in columns of unsuitable height
            // too. Heights at or beyond the bottom and top of the chunk are refused, which also
            // drops ground that `mark_flat_land_as_used` has set to one above the top.
            if (h < search.min_height || h > search.max_height || h <= box.min.y || h >= box.max.y) continue;
            if (run_x >= length && run_width >= length) found.places_x.push_back(i);
            if (run_x >= width && run_length >= width) found.places_z.push_back(i);
        }
    }
    return found;
}

std::optional<FlatLand::Place> FlatLand::find_flat_land_for_building_with_border(const Search& search) const {
    int sizex = search.sizex, sizez = search.sizez;
    if (search.rotation % 2 != 0) std::swap(sizex, sizez);
    int along_x = sizex + search.front + search.back - 1, along_z = sizez + search.right + search.left - 1;
    const Candidates found = find_flat_land_get_candidates_fast(along_x, along_z, search);
    const int straight = static_cast<int>(found.places_x.size()), turned = static_cast<int>(found.places_z.size());
    if (straight + turned == 0) return {};

    Place place;
    // One number chooses from both lists, so the longer list is chosen more often. With 3 corners
    // in `places_x` and 2 in `places_z`, a choice of 4 is `places_z[0]`.
    const int choice = engine_.random.between(1, straight + turned);
    const bool other_way = engine_.random.between(1, 2) == 2;
    if (choice > straight) {
        place.i = found.places_z[static_cast<std::size_t>(choice - straight - 1)];
        std::swap(sizex, sizez);
        std::swap(along_x, along_z);
        place.plot_rotation = other_way ? 90 : 270;
    } else {
        place.i = found.places_x[static_cast<std::size_t>(choice - 1)];
        place.plot_rotation = other_way ? 180 : 0;
    }
    // Turns the index back into a position: in a chunk 80 columns wide, 165 is column 5 of row 2,
    // both counted from 0. `height_at` goes the other way.
    place.plot_end = {chunk_.box.min.x + place.i % width(), height(place.i), chunk_.box.min.z + place.i / width()};
    place.plot_start = place.plot_end - Pos{along_x, 0, along_z};
    // `build_start` is the corner with the smallest x and z, so the border to add is the one on
    // that side: along x it is `front` at 0 degrees, but `back` at 180.
    switch (place.plot_rotation) {
        case 0: place.build_start = place.plot_start + Pos{search.front, 0, search.right}; break;
        case 90: place.build_start = place.plot_start + Pos{search.right, 0, search.back}; break;
        case 180: place.build_start = place.plot_start + Pos{search.back, 0, search.left}; break;
        default: place.build_start = place.plot_start + Pos{search.right, 0, search.front}; break;
    }
    place.build_end = place.build_start + Pos{sizex - 1, 0, sizez - 1};
    place.build_rotation = (place.plot_rotation + 90 * search.rotation) % 360;
    return place;
}

void FlatLand::set_height_at_sea(Place& place, const BuildingRecord& building) const {
    int y = WATER;
    if (building.entry.is_submerged) {
        const Schematic& plan = building.plan;
        const Orientation orientation(place.build_rotation / 90, false, 0);
        // Only ground under filled cells of the plan's lowest layer counts, and the lowest such
        // height is taken. As `y` starts at the water's height, higher ground doesn't raise the
        // wreck. Heights at or below the chunk's bottom are left out.
        const auto empty = building.empty_cell();
        for (int z = 0; z < plan.size.z; ++z)
            for (int x = 0; x < plan.size.x; ++x) {
                if (plan.at({x, 0, z}).name == empty) continue;
                const Pos at = place.build_start + orientation.place_of({x, 0, z}, plan.size);
                if (const int ground = height_at(at.x, at.z); ground > chunk_.box.min.y) y = std::min(y, ground);
            }
        place.plot_start = place.build_start;
        place.plot_end = place.build_end;
    } else if (!building.entry.is_ship) {
        return;
    }
    place.plot_end.y = place.build_end.y = y;
    place.plot_start.y = place.build_start.y = y + building.yoff;
}

std::optional<FlatLand::Place> FlatLand::place_schematic_on_flat_land(const Search& search, BuildingRecord building,
                                                                      ReplacementList replaced) {
    auto place = find_flat_land_for_building_with_border(search);
    if (!place) return {};
    set_height_at_sea(*place, building);
    const int y = place->plot_end.y;
    const Box ground{{place->plot_start.x, y, place->plot_start.z}, {place->plot_end.x, y, place->plot_end.z}};
    // The area includes the layers that are buried.
    const Box area = Box{ground.min + Pos{-1, std::min(building.yoff, 0) - 1, -1},
                         {ground.max.x + 1, chunk_.box.max.y, ground.max.z + 1}};
    VoxelBuffer buffer(engine_.map, area);

    // If a tree grows at this place, the building is made of its wood.
    const Replacements& names = buildplan_.replacements;
    std::optional<std::string> wood;
    const Box trunks{ground.min.above(), ground.max.above()};
    if (const auto trees = engine_.map.find_in(trunks, {"group:tree"}); !trees.empty())
        for (const auto& [key, members] : names.wood.data)
            if (members[TRUNK] == engine_.map.name(trees.front())) wood = key;
    names.replace_randomized(replaced, wood);
    const ReplacementTable table = names.get_replacement_table(replaced);

    // The first layer above the ground isn't cleared, so that tree stumps stay.
    if (!building.entry.is_submerged)
        Box{ground.min.above(2), {ground.max.x, chunk_.box.max.y, ground.max.z}}.for_each(
            [&](Pos pos) { buffer.set(pos, AIR); });

    Plot plot;
    plot.pos = {place->build_start.x, y, place->build_start.z};
    plot.brotate = place->build_rotation / 90;
    if (building.entry.typ.empty()) building.entry.typ = "unkown";
    ExtraCalls calls;
    Placing(buildplan_, engine_.content, buffer, area, table, names.get_cid_table(table))
        .generate_building(plot, building, false, calls);
    // The collected calls concern nodes of the building, so these have to be in the map first.
    engine_.map.write(buffer);
    buildplan_.spare_used(calls);
    buildplan_.call_on_construct(calls);
    buildplan_.call_door_setup(calls);
    buildplan_.fill_chests(calls.chests);
    return place;
}

// Counts back from the far corner: in a chunk 80 columns wide, `i` 165 with sizes of 2 by 2 marks
// 165, 164, 85 and 84. Indices below 0 are skipped. `place_schematic_on_flat_land` doesn't mark
// its ground, so that is left to its caller.
void FlatLand::mark_flat_land_as_used(int i, int sizex, int sizez) {
    for (int row = 0; row < sizez; ++row)
        for (int x = 0; x < sizex; ++x)
            if (const int at = i - x - row * width(); at >= 0)
                chunk_.heightmap[static_cast<std::size_t>(at)] = chunk_.box.max.y + 1;
}

}  // namespace hearthvale
