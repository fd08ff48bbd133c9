#include "bench/ratio.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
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

// The middle of a large village, or a place that no village reaches.
Pos find_place(bool village) {
    Land land(true);
    for (int x = 0;; ++x) {
        const Pos corner{-32 + CHUNK_SIZE * x, -32, -32};
        if (village) {
            if (const auto found = land.townweave.places.villages_at_point(corner); found && found->vs >= 45)
                return {found->vx, 0, found->vz};
            continue;
        }
        const auto far = [&](const Village& other) {
            const int reach = VillageArea::reach(other) + CHUNK_SIZE;
            return std::abs(other.vx - corner.x) > reach || std::abs(other.vz - corner.z) > reach;
        };
        const std::vector<Village> villages = land.townweave.places.villages_in_mapchunk(corner);
        const std::vector<Village> houses = land.townweave.lone_houses.houses_in_mapchunk(corner);
        if (!houses.empty() && std::all_of(villages.begin(), villages.end(), far) &&
            std::all_of(houses.begin(), houses.end(), far))
            return corner;
    }
}

void make(benchmark::State& state, bool with_villages, bool in_village) {
    static const Pos places[] = {find_place(false), find_place(true)};
    Land(with_villages).make_again_and_again(state, places[in_village]);
}

const Ratio middle("a chunk in the middle of a large village", 3,
                   [](benchmark::State& state) { make(state, false, true); },
                   [](benchmark::State& state) { make(state, true, true); });
const Ratio wild("a chunk that no village reaches", 1.1,
                 [](benchmark::State& state) { make(state, false, false); },
                 [](benchmark::State& state) { make(state, true, false); });

}  // namespace
}  // namespace hearthvale
