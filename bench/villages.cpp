/*
 * Measures what villages cost: making land with them and without, asking for protection, starting
 * a stored world, its memory, and the step that saves after a change. `Land` makes a fresh world
 * in its own temporary folder, while `Game` opens a folder that `world_with` has filled once for
 * that number of villages. The places for the land measurements are searched once and then shared.
 * Worlds and places are prepared before the measured part, so that the numbers show the work in
 * question and not its setup.
 */
#include <mimalloc.h>

#include <chrono>
#include <map>

#include "bench/ratio.h"
#include "engine/base/feed.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/play/rules.h"
#include "engine/terrain/terrain.h"
#include "mods/packages.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {
namespace {

// A game with or without villages. The same land without them is the baseline here.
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
            // The chunk is taken out of the map while the clock stands still, so that the next
            // round has to bring it in again instead of finding it in memory.
            state.PauseTiming();
            for_each_block(chunk, [&](BlockPos pos) { engine.map.remove_block(pos); });
            state.ResumeTiming();
        }
    }

    // The order of the members matters: the engine needs the path of the folder, and the packages
    // need the engine. They are destroyed in reverse, so the folder outlives the engine.
    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .seed = 1, .settings = {{"terrain_cores", "1"}}}};
    Packages packages{engine};
    TownWeave& townweave = packages.townweave();
};

constexpr int ROOM = 60;  // chunks along each side of the area that is searched

template <class F>
void for_each_chunk(F&& f) {
    // Walks along x first, then z, on a single layer of chunks. For example, i = 61 gives x = 1
    // and z = 1, so the corner is one chunk size minus 32 on both axes.
    for (int i = 0; i < ROOM * ROOM; ++i) f(Pos{i % ROOM, 0, i / ROOM} * CHUNK_SIZE + Pos{-32, -32, -32});
}

Pos middle_of_largest_village() {
    const Land land(true);
    Village largest;
    for_each_chunk([&](Pos corner) {
        // Only the corner points are asked, which is enough to meet large villages. Of several
        // with equal `vs`, the first one stays.
        const auto found = land.townweave.places.villages_at_point(corner);
        if (found && found->vs > largest.vs) largest = *found;
    });
    return {largest.vx, 0, largest.vz};
}

// Returns a chunk that no village reaches, although several villages and houses are near.
Pos wild_place() {
    const Land land(true);
    std::optional<Pos> place;
    for_each_chunk([&](Pos corner) {
        std::vector<Village> near = land.townweave.places.villages_in_mapchunk(corner);
        for (Village& house : land.townweave.lone_houses.houses_in_mapchunk(corner)) near.push_back(std::move(house));
        if (near.size() > 3 && std::all_of(near.begin(), near.end(), [&](const Village& other) {
                // The corner is the low end of the chunk, so a village on the high side has to be
                // a whole chunk further away than its own reach. Being far enough on one axis is
                // sufficient. A later match replaces an earlier one, and `value()` throws if there
                // was none.
                const int reach = VillageArea::reach(other) + CHUNK_SIZE;
                return std::abs(other.vx - corner.x) > reach || std::abs(other.vz - corner.z) > reach;
            }))
            place = corner;
    });
    return place.value();
}

Pos lone_house() {
    const Land land(true);
    std::optional<Pos> place;
    for_each_chunk([&](Pos corner) {
        // The first chunk with a fitting house wins, and chunks with villages are passed over so
        // that only the house adds to the work.
        if (place || !land.townweave.places.villages_in_mapchunk(corner).empty()) return;
        for (const Village& house : land.townweave.lone_houses.houses_in_mapchunk(corner))
            if (Box{corner, corner + Pos{1, 1, 1} * CHUNK_SIZE}.grown(-house.vs).contains({house.vx, 0, house.vz}))
                place = Pos{house.vx, 0, house.vz};
    });
    return place.value();
}

// The values are indices into `places` in `make`, so both have to keep the same order.
enum Place { WILD, HOUSE, VILLAGE };
void make(benchmark::State& state, bool with_villages, Place place) {
    // Being static, the three searches run once, at the first call and before its timed loop.
    static const Pos places[] = {wild_place(), lone_house(), middle_of_largest_village()};
    Land(with_villages).make_again_and_again(state, places[place]);
}

const Ratio middle(
    "a chunk in the middle of a large village", 3, [](benchmark::State& state) { make(state, false, VILLAGE); },
    [](benchmark::State& state) { make(state, true, VILLAGE); });
const Ratio house(
    "a chunk with a lone house", 1.5, [](benchmark::State& state) { make(state, false, HOUSE); },
    [](benchmark::State& state) { make(state, true, HOUSE); });
const Ratio wild(
    "a chunk that no village reaches", 1.1, [](benchmark::State& state) { make(state, false, WILD); },
    [](benchmark::State& state) { make(state, true, WILD); });

// Asks whether places in and beside a village are protected. There are `villages` villages in rows, 500 nodes apart.
void ask(benchmark::State& state, int villages) {
    Land land(false);
    land.engine.settings.set("enable_village_protection", "true");
    for (int i = 0; i < villages; ++i) {
        Village village;
        // Fills rows of 32: village 33 stands at x = 500, z = 500, and village 999 at x = 3500, z
        // = 15500.
        village.vx = 500 * (i % 32);
        village.vz = 500 * (i / 32);
        village.vs = 30;
        village.village_type = "medieval";
        land.townweave.layout.generate_village(village);
        land.townweave.villages.add(std::move(village));
    }
    int step = 0;
    // The questions go from x = 0 to 39 and start over, so they stay around the first village
    // however many others there are.
    for (auto _ : state) benchmark::DoNotOptimize(land.engine.rules.is_protected({step++ % 40, 3, 0}, "alice"));
}
const Ratio protection(
    "a question for protection with 1,000 villages, not 10", 2, [](benchmark::State& state) { ask(state, 10); },
    [](benchmark::State& state) { ask(state, 1000); });

constexpr int FEW = 100, MANY = 10'000;

struct Game {
    // The engine starts in the body, after all members exist, so the packages are already in
    // place. The folder belongs to the caller and has to outlive the game.
    explicit Game(const TemporaryFolder& world) : engine({.world = world.path, .seed = 1}) { engine.start(); }

    Engine engine;
    Packages packages{engine};
    TownWeave& townweave = packages.townweave();
    VillageStore& villages = townweave.villages;
};

// Returns a stored world in which at least `villages` villages and lone houses were found, in neighbouring chunks.
const TemporaryFolder& world_with(int villages) {
    // References to elements of a map stay valid when others are added, so callers may keep the
    // returned folder.
    static std::map<int, TemporaryFolder> worlds;
    const auto [world, is_new] = worlds.try_emplace(villages);
    if (!is_new) return world->second;
    Game game(world->second);
    constexpr int ROW = 150;  // chunks
    // The number is checked between chunks, so the last chunk may bring in a few more than were
    // asked for.
    for (int i = 0; game.villages.anz_villages() < villages; ++i) {
        const Pos corner = Pos{i % ROW, 0, i / ROW} * CHUNK_SIZE + Pos{-32, -32, -32};
        std::vector<Village> found = game.townweave.places.villages_in_mapchunk(corner);
        for (Village& house : game.townweave.lone_houses.houses_in_mapchunk(corner)) found.push_back(std::move(house));
        for (Village& village : found) {
            // Neighbouring chunks can report the same village, which must be stored only once.
            if (game.villages.find(village.id()) != nullptr) continue;
            game.townweave.layout.generate_village(village);
            // The layout is made before the village is moved away. Afterwards the id has to come
            // from the stored village that `add` returns.
            game.townweave.inhabitants.assign_mobs(game.villages.add(std::move(village)).id());
        }
    }
    game.engine.save();
    return world->second;
}

void start(benchmark::State& state, int villages) {
    const TemporaryFolder& world = world_with(villages);
    std::optional<Game> game;
    for (auto _ : state) {
        game.emplace(world);
        state.PauseTiming();
        // Ends the game while the clock stands still. Otherwise, the next `emplace` would do so
        // within the measured time.
        game.reset();
        state.ResumeTiming();
    }
}
const Ratio starting(
    "the start with 10,000 villages, not 100", 2, [](benchmark::State& state) { start(state, FEW); },
    [](benchmark::State& state) { start(state, MANY); });

// Returns the bytes that are allocated by this thread and by those that have ended.
double memory_in_use() {
    mi_collect(true);  // takes over the memory of ended threads
    double bytes = 0;
    // Called once for each area, since the visit is told to leave out single blocks. An area with
    // 10 used blocks of 64 bytes adds 640.
    const auto add = [](const mi_heap_t*, const mi_heap_area_t* area, void*, std::size_t, void* sum) {
        *static_cast<double*>(sum) += static_cast<double>(area->used * area->block_size);
        return true;
    };
    mi_heap_visit_blocks(mi_heap_get_default(), false, add, &bytes);
    return bytes;
}

double memory_of_start(int villages) {
    const TemporaryFolder& world = world_with(villages);
    // The world has to exist by now, or making it would be counted too. The game lives until the
    // result has been computed, so its memory is included.
    const double before = memory_in_use();
    const Game game(world);
    game.villages.by_number();  // waits until the villages have been read
    return memory_in_use() - before;
}
const Limit memory("the memory that the start takes with 10,000 villages, beside 100", 2, [] {
    memory_of_start(FEW);  // allocates what all games share, so that it isn't counted below
    const double few = memory_of_start(FEW);
    return memory_of_start(MANY) / few;
});

// A player stands in one village, while another village changes before each save. The two worlds are played in turn, so
// that whatever else the machine does slows them alike.
const Limit saving("the step that saves after one village changed, of 10,000, beside 100", 2, [] {
    struct World {
        explicit World(int villages) : game(world_with(villages)) {
            const std::vector<const VillageSummary*> found = game.villages.by_number();
            changing = found.back()->id();
            Pos feet{found.front()->vx, found.front()->vh, found.front()->vz};
            game.engine.terrain.emerge(Box::around(feet, 96));
            while (!game.engine.terrain.open_sky(feet)) ++feet.y;
            game.engine.players.join("alice")->set_position(Vec(feet.above()));
            // The handler keeps a pointer to this `World`, which therefore must stay where it was
            // constructed.
            game.engine.on_save.add([this] { saved = true; });
        }

        void play_until_saved() {
            ++game.villages.change(changing)->population;
            // Overwritten by each step, so that after the loop it holds the time of the step that
            // saved.
            std::chrono::duration<double> last_step{};
            for (saved = false; !saved;) {
                const auto begin = std::chrono::steady_clock::now();
                game.engine.step(0.1);
                last_step = std::chrono::steady_clock::now() - begin;
                game.engine.feed.take();
            }
            times.push_back(last_step);
        }
        std::chrono::duration<double> median() {
            std::sort(times.begin(), times.end());
            // With 20 times, this is the one at index 10, the upper of the two in the middle. A
            // few slow steps hardly move it.
            return times[times.size() / 2];
        }

        bool saved = false;
        Game game;
        std::string changing;
        std::vector<std::chrono::duration<double>> times;
    };
    World few(FEW), many(MANY);
    for (int i = 0; i < 20; ++i) few.play_until_saved(), many.play_until_saved();
    return many.median() / few.median();
});

}  // namespace
}  // namespace hearthvale
