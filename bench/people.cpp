#include <optional>

#include "bench/ratio.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/buildplan.h"
#include "mods/folkmind/folkmind.h"
#include "mods/packages.h"

namespace hearthvale {
namespace {

// An inn on level ground, with open land all around.
struct Inn {
    Inn() {
        engine.start();
        engine.terrain.emerge({{-160, 0, -160}, {160, 40, 160}});
        packages.buildplan().place_building_from_file_or_cache({0, 8, 0}, {}, "townweave/schems/inn_1_0", {}, {});
    }

    void search(benchmark::State& state, Pos from, Pos to) const {
        for (auto _ : state) benchmark::DoNotOptimize(packages.folkmind().pathfinder.find_path(from, to, {}));
    }

    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}, {}};
    const Packages packages{engine};
};
const Inn& inn() {
    static const Inn inn;
    return inn;
}

// Both look at 225 places.
const Ratio house(
    "a way through a house, beside one through the open land", 2,
    [](benchmark::State& state) {
        inn().search(state, {-100, 9, -100}, {-100, 9, 123});
    },
    [](benchmark::State& state) {
        inn().search(state, {4, 9, 8}, {9, 13, 14});
    });

}  // namespace
}  // namespace hearthvale
