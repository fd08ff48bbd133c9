#include "bench/ratio.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/play/rules.h"
#include "engine/terrain/terrain.h"
#include "mods/packages.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {
namespace {

// Here the floor is the same land without villages.
struct Land {
    explicit Land(bool villages) {
        townweave.config.ENABLE_VILLAGES = villages;
        townweave.config.INVERSE_HOUSE_DENSITY = villages ? 4 : 0;
        engine.start();
    }

    void make_again_and_again(benchmark::State& state, Pos place) {
        const Box chunk{chunk_corner(place), chunk_corner(place) + Pos{CHUNK_SIZE - 1, CHUNK_SIZE - 1, CHUNK_SIZE - 1}};
        for (auto _ : state) {
            engine.terrain.emerge({place, place});
            engine.map.settle_light();
            state.PauseTiming();
            for_each_block(chunk, [&](BlockPos pos) { engine.map.remove_block(pos); });
            state.ResumeTiming();
        }
    }

    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .seed = 1}, [] {
                      Settings settings;
                      settings.set("terrain_cores", "1");
                      return settings;
                  }()};
    Packages packages{engine};
    TownWeave& townweave = packages.townweave();
};

constexpr int ROOM = 60;  // chunks on a side, in which places are looked for

template <class F>
void for_each_chunk(F&& f) {
    for (int i = 0; i < ROOM * ROOM; ++i) f(Pos{i % ROOM, 0, i / ROOM} * CHUNK_SIZE + Pos{-32, -32, -32});
}

Pos middle_of_largest_village() {
    const Land land(true);
    Village largest;
    for_each_chunk([&](Pos corner) {
        const auto found = land.townweave.places.villages_at_point(corner);
        if (found && found->vs > largest.vs) largest = *found;
    });
    return {largest.vx, 0, largest.vz};
}

// With villages and houses not far away, but none that reaches it.
Pos wild_place() {
    const Land land(true);
    std::optional<Pos> place;
    for_each_chunk([&](Pos corner) {
        std::vector<Village> near = land.townweave.places.villages_in_mapchunk(corner);
        for (Village& house : land.townweave.lone_houses.houses_in_mapchunk(corner)) near.push_back(std::move(house));
        if (near.size() > 3 && std::all_of(near.begin(), near.end(), [&](const Village& other) {
                const int reach = VillageArea::reach(other) + CHUNK_SIZE;
                return std::abs(other.vx - corner.x) > reach || std::abs(other.vz - corner.z) > reach;
            }))
            place = corner;
    });
    return place.value();
}

void make(benchmark::State& state, bool with_villages, bool in_village) {
    static const Pos places[] = {wild_place(), middle_of_largest_village()};
    Land(with_villages).make_again_and_again(state, places[in_village]);
}

const Ratio middle(
    "a chunk in the middle of a large village", 3, [](benchmark::State& state) { make(state, false, true); },
    [](benchmark::State& state) { make(state, true, true); });
const Ratio wild(
    "a chunk that no village reaches", 1.1, [](benchmark::State& state) { make(state, false, false); },
    [](benchmark::State& state) { make(state, true, false); });

// So many villages in rows, 500 nodes apart, and questions for protection in one of them.
void ask(benchmark::State& state, int villages) {
    Land land(false);
    land.engine.settings.set("enable_village_protection", "true");
    for (int i = 0; i < villages; ++i) {
        Village village;
        village.vx = 500 * (i % 32);
        village.vz = 500 * (i / 32);
        village.vs = 30;
        village.village_type = "medieval";
        land.townweave.layout.generate_village(village);
        land.townweave.villages.add(std::move(village));
    }
    int step = 0;
    for (auto _ : state) benchmark::DoNotOptimize(land.engine.rules.is_protected({step++ % 40, 3, 0}, "alice"));
}
const Ratio protection(
    "a question for protection with 1,000 villages, not 10", 2, [](benchmark::State& state) { ask(state, 10); },
    [](benchmark::State& state) { ask(state, 1000); });

}  // namespace
}  // namespace hearthvale
