/*
 * Decides which chunks have a lone house and where it stands. A candidate is drawn from the seed
 * of its own chunk, so the same house comes out whichever chunk asks for it. houses_in_mapchunk
 * collects the candidates of 25 chunks and keeps those that are stored already or that has_room
 * finds far enough from villages and other candidates. Nothing is stored here; VillageMapgen does
 * that with the returned villages.
 */
#include "mods/townweave/lone_houses.h"

#include <algorithm>
#include <cmath>

#include "engine/terrain/chunk.h"

namespace hearthvale {
namespace {

constexpr int RADIUS = 2;  // in chunks: houses and villages farther apart are never in each other's way

template <class F>
void for_each_chunk_around(Pos corner, F&& f) {
    for (int x = -RADIUS; x <= RADIUS; ++x)
        for (int z = -RADIUS; z <= RADIUS; ++z) f(corner + Pos{x, 0, z} * CHUNK_SIZE);
}

}  // namespace

LoneHouses::LoneHouses(const VillageConfig& config, const VillageTypes& types, const Buildings& buildings,
                       const VillagePlaces& places, const VillageLayout& layout, const VillageStore& villages,
                       const VillageLog& log)
    : config_(config),
      types_(types),
      buildings_(buildings),
      places_(places),
      layout_(layout),
      villages_(villages),
      log_(log) {}

std::vector<Village> LoneHouses::houses_in_mapchunk(Pos corner) const {
    std::vector<Village> houses;
    // A density of 0 or less switches lone houses off, and this check keeps such values away from
    // one_in.
    if (config_.INVERSE_HOUSE_DENSITY <= 0) return houses;
    for_each_chunk_around(corner, [&](Pos chunk) {
        auto house = house_in_one_mapchunk(chunk);
        // A house that is stored already stays, whatever is near it.
        if (!house || (villages_.find(house->id()) == nullptr && !has_room(*house, chunk))) return;
        log_.print(DEBUG_LEVEL_WARNING,
                   "adding SINGLE HOUSE of type " + house->village_type + " to map at " + house->id() + ".");
        houses.push_back(std::move(*house));
    });
    return houses;
}

LoneHouses::Ground LoneHouses::ground(const VillagePlot& plot) {
    if (plot.o % 2 == 0) return {plot.bsizex + plot.bsizex / 2, plot.bsizez};
    return {plot.bsizex, plot.bsizez + plot.bsizez / 2};
}

// The order of the draws is part of the result: a draw that is added or moved here changes the
// building and place of houses that aren't stored yet.
std::optional<Village> LoneHouses::house_in_one_mapchunk(Pos corner) const {
    Random random(places_.get_bseed(corner));
    if (!random.one_in(config_.INVERSE_HOUSE_DENSITY)) return {};
    const int o = random.between(0, 3);
    auto plot = layout_.choose_building_rotated({}, {}, random, o, "single");
    if (!plot) {
        log_.print(DEBUG_LEVEL_INFO, "FAILURE to generate a building.");
        plot = layout_.choose_building_rotated({}, {}, random, o, "orvel");
        if (!plot) return {};
    }
    const Weights& weights = buildings_.find(plot->btype)->entry.weight;
    const auto type = std::find_if(weights.begin(), weights.end(), [&](const auto& weight) {
        return weight.first != "single" && types_.find(weight.first) != nullptr;
    });

    Village house;
    house.is_single_house = true;
    house.village_type = type->first;
    // Only provisional: VillageMapgen::change_village_height later sets the height of the house
    // and its plot.
    house.vh = 10;
    house.vx = random.between(corner.x, corner.x + CHUNK_SIZE - 1);
    house.vz = random.between(corner.z, corner.z + CHUNK_SIZE - 1);
    const Ground area = ground(*plot);
    // A plot of 10 by 8 with o = 0 needs ground of 15 by 8, so vs becomes (15 + 16) / 2 + 2 = 17.
    house.vs = (std::max(area.xdim, area.zdim) + 16) / 2 + 2;
    plot->pos = {house.vx - (area.xdim + 1) / 2, house.vh, house.vz - (area.zdim + 1) / 2};
    // In that example pos.x starts at vx - 8. Moving it by 5 puts the house at vx - 3 and leaves
    // vx - 8 to vx - 4 free in front of it. With o = 1 or 2 the free space lies on the higher
    // side, so nothing moves.
    if (plot->o == 0) plot->pos.x += plot->bsizex / 2;
    if (plot->o == 3) plot->pos.z += plot->bsizez / 2;
    plot->road_nr = 0;
    house.to_add_data.bpos.push_back(std::move(*plot));
    return house;
}

// Looks at what lies around the house's own chunk, so that the answer is the same for all chunks that the house
// touches.
bool LoneHouses::has_room(const Village& house, Pos corner) const {
    std::vector<Village> others = places_.villages_in_mapchunk(corner);
    if (!config_.ENABLE_VILLAGES) others.clear();
    // The house itself turns up here too, and intersects skips it. Neighbours count even if they
    // would be dropped themselves, so when two houses that aren't stored are too close together,
    // neither stays, whichever chunk is made first.
    for_each_chunk_around(corner, [&](Pos chunk) {
        if (auto other = house_in_one_mapchunk(chunk)) others.push_back(std::move(*other));
    });
    return std::none_of(others.begin(), others.end(), [&](const Village& other) {
        const Village* stored = villages_.find(other.id());
        return intersects(house, stored != nullptr ? *stored : other);
    });
}

bool LoneHouses::intersects(const Village& house, const Village& other) const {
    if (other.vx == house.vx && other.vz == house.vz) return false;
    const std::string dropping = "DROPPING house at " + house.id();
    // Two sizes of 17 need at least 1.1 * 34 = 37.4 nodes between their centres. Between two lone
    // houses this is the only test.
    if (std::hypot(house.vx - other.vx, house.vz - other.vz) < 1.1 * (house.vs + other.vs)) {
        log_.print(DEBUG_LEVEL_WARNING, dropping + " because it is too close to " + other.id());
        return true;
    }
    if (other.is_single_house) return false;
    const VillagePlot& plot = house.to_add_data.bpos.front();
    const int x = plot.pos.x, z = plot.pos.z;
    for (const Pos p : {Pos{house.vx, 0, house.vz},
                        {x, 0, z},
                        {x + plot.bsizex, 0, z},
                        {x + plot.bsizex, 0, z + plot.bsizez},
                        {x, 0, z + plot.bsizez}})
        if (places_.inside_village_terrain_blend_area(p.x, p.z, other)) {
            log_.print(DEBUG_LEVEL_WARNING, dropping + " due to intersection with village at " + other.id());
            return true;
        }
    return false;
}

}  // namespace hearthvale
