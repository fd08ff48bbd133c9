/*
 * Decides which columns of chunks hold a village, and draws its middle, type, size and height.
 * villages_in_mapchunk asks villages_at_point about each column around a chunk; that draws a
 * middle, gives it up if certain neighbours have one too, and draws the rest from the same Random.
 * The seed of a draw leaves out the height, so chunks above each other agree. Only the type can
 * also come from the stored villages or the config.
 */
#include "mods/townweave/places.h"

#include "engine/terrain/chunk.h"

namespace hearthvale {
namespace {

// Rounds down below zero too, where plain division rounds towards zero, so that steps are equally
// wide on both sides of the origin. For -5 and 47 the quotient is 0 and the remainder -5, which
// gives -1. This needs a positive b.
constexpr std::int64_t floor_div(std::int64_t a, std::int64_t b) { return a / b - (a % b < 0); }

}  // namespace

VillagePlaces::VillagePlaces(std::uint64_t world_seed, const VillageConfig& config, const VillageTypes& types,
                             const Buildings& buildings, const VillageStore& villages)
    : wseed(static_cast<int>(world_seed / 10'000'000'000)),
      outline({.spread = {16, 16, 16}, .seed = 7635, .octaves = 3, .persist = 0.5}, world_seed),
      config_(config),
      types_(types),
      buildings_(buildings),
      villages_(villages),
      wild_({.spread = {256, 256, 256}, .seed = 12345, .octaves = 6, .persist = 0.5}, world_seed) {}

std::uint64_t VillagePlaces::get_bseed(Pos pos) const {
    return static_cast<std::uint64_t>(wseed + floor_div(5 * pos.x, 47) + floor_div(873 * pos.z, 91));
}

std::uint64_t VillagePlaces::get_bseed2(Pos pos) const {
    return static_cast<std::uint64_t>(wseed + floor_div(87 * pos.x, 47) + floor_div(73 * pos.z, 91) +
                                      floor_div(31 * pos.y, 12));
}

double VillagePlaces::get_vn(int x, int z, double noise, const Village& village) {
    // With noise 0 and vs 20, a column 20 nodes out gets -40 + 40 = 0, and CORE is reached about
    // 28 nodes out, where the squared distance is 800. vs must not be 0.
    const double dx = x - village.vx, dz = z - village.vz;
    return (noise - 2) * 20 + 40.0 / (village.vs * village.vs) * (dx * dx + dz * dz);
}

bool VillagePlaces::is_village_block(Pos corner) const {
    return floor_div(corner.x, CHUNK_SIZE) % config_.VILLAGE_CHECK_COUNT == 0 &&
           floor_div(corner.z, CHUNK_SIZE) % config_.VILLAGE_CHECK_COUNT == 0;
}

std::optional<VillagePlaces::Draw> VillagePlaces::draw(Pos corner) const {
    constexpr int OUT_OF = 400;
    constexpr double DEEP_WATER = -0.3;
    Random random(get_bseed(corner));
    if (random.between(1, OUT_OF) > config_.VILLAGE_CHANCE) return {};
    const int x = random.between(corner.x, corner.x + CHUNK_SIZE - 1);
    const int z = random.between(corner.z, corner.z + CHUNK_SIZE - 1);
    if (wild_.at(x, z) < DEEP_WATER) return {};
    return Draw{x, z, random};
}

const VillageType* VillagePlaces::draw_type(Random& random, const std::string& id) const {
    const std::vector<std::string>& names = buildings_.village_types();
    if (names.empty()) return nullptr;
    const auto is_type = [&](const std::string& name) {
        return std::find(names.begin(), names.end(), name) != names.end();
    };
    // Picked even when the name is replaced below, so that random has moved on equally far for the
    // draws that follow.
    std::string name = random.pick(names);
    // A damaged village is planned anew as what it was, since its houses may still stand.
    if (const VillageSummary* known = villages_.summary(id); known != nullptr && is_type(known->village_type))
        name = known->village_type;
    else if (const std::string& first = config_.FIRST_VILLAGE_TYPE; !villages_.any_besides_houses() && is_type(first))
        name = first;
    return types_.find(name);
}

std::optional<Village> VillagePlaces::villages_at_point(Pos corner) const {
    if (!is_village_block(corner)) return {};
    auto drawn = draw(corner);
    if (!drawn) return {};
    // A village gives way to those nearby that lie at lower z. Of two in the same row of chunks, neither is kept.
    const int radius = config_.VILLAGE_CHECK_RADIUS, step = config_.VILLAGE_CHECK_COUNT;
    // Asking draw instead of villages_at_point keeps this from recursing, and means that a
    // neighbour counts even if it gives way itself. With radius 6 and step 3, i runs from -6 to 6
    // and j from -6 to 0, which makes 14 neighbours.
    for (int i = -radius; i <= radius; i += step)
        for (int j = -radius; j <= 0; j += step)
            if ((i != 0 || j != 0) && draw(corner + Pos{i, 0, j} * CHUNK_SIZE)) return {};

    Village village;
    village.vx = drawn->vx;
    village.vz = drawn->vz;
    const VillageType* type = draw_type(drawn->random, village.id());
    if (type == nullptr) return {};
    village.village_type = type->name;
    village.vs = drawn->random.between(type->min, type->max);
    village.vh = drawn->random.between(1, 5);
    // From size 25 on, the size sets the height instead of the draw: 27 gives 8, 33 gives 7, and
    // 40 or more gives 1.
    if (village.vs >= 40)
        village.vh = 1;
    else if (village.vs >= 30)
        village.vh = 40 - village.vs;
    else if (village.vs >= 25)
        village.vh = 35 - village.vs;
    return village;
}

std::vector<Village> VillagePlaces::villages_in_mapchunk(Pos corner) const {
    std::vector<Village> villages;
    const int radius = config_.VILLAGE_CHECK_RADIUS;
    // Goes by single chunks, not by VILLAGE_CHECK_COUNT, since the given chunk needn't be one that
    // is_village_block accepts.
    for (int x = -radius; x <= radius; ++x)
        for (int z = -radius; z <= radius; ++z)
            if (auto village = villages_at_point(corner + Pos{x, 0, z} * CHUNK_SIZE))
                villages.push_back(std::move(*village));
    return villages;
}

}  // namespace hearthvale
