// Many players in one world, each in land of his own: what one of them costs, and whether he notices the others.
#include <mimalloc.h>
#include <unistd.h>

#include <chrono>
#include <deque>
#include <fstream>
#include <limits>
#include <optional>
#include <thread>

#include "bench/ratio.h"
#include "engine/base/clock.h"
#include "engine/base/feed.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/terrain/terrain.h"
#include "mods/packages.h"

namespace hearthvale {
namespace {

constexpr int MANY = 100;
constexpr int PLACES = 10;  // places of the MANY players where one player alone is measured too
constexpr int APART = 400;  // nodes between two players
constexpr int FAR = 1000;   // nodes between two players who each need new land of their own for a while
constexpr double STEP = 0.1;
constexpr int MINUTE = 600;  // steps

class Crowd {
public:
    // Lets `players` players join, beginning with the player number `first`, each in his own place. With `scripted`,
    // each step waits for the land that it needs.
    Crowd(int first, int players, bool scripted, int apart = APART)
        : engine{{.world = folder.path,
                  .seed = 1,
                  .generator = "hills",
                  .scripted = scripted,
                  .settings = {{"enable_damage", "false"}}}},  // nobody dies during the measurement
          packages(engine) {
        engine.start();
        for (int i = first; i < first + players; ++i) {
            const Pos feet = ground(i % 10 * apart, i / 10 * apart);
            engine.terrain.emerge(Box::around(feet, 96));
            engine.players.join("player" + std::to_string(i))->set_position(Vec(feet));
            step();
        }
    }
    ~Crowd() { engine.stop(); }

    void step() {
        engine.step(STEP);
        engine.feed.take();
    }
    // Returns the lowest place above the ground and the sea, whether the land is generated yet or not.
    Pos ground(int x, int z) const {
        return {x, std::max(engine.terrain.heightmap({x, 0, z}, 1)[0], Terrain::WATER_LEVEL) + 1, z};
    }

    const TemporaryFolder folder;
    Engine engine;
    Packages packages;
};

// Returns the time of a clock that stands still while this thread is ready to run but has to wait for a core.
std::chrono::nanoseconds now() {
    std::ifstream in("/proc/thread-self/schedstat");
    std::int64_t ran = 0, waited = 0;
    in >> ran >> waited;
    return std::chrono::steady_clock::now().time_since_epoch() - std::chrono::nanoseconds(waited);
}

std::chrono::nanoseconds time_step(Crowd& crowd) {
    const auto begin = now();
    crowd.step();
    return now() - begin;
}

// Returns the megabytes that this process uses, without those that the allocator would give back a little later.
double resident_memory() {
    const long delay = mi_option_get(mi_option_decommit_delay);
    mi_option_set(mi_option_decommit_delay, 0);
    mi_collect(true);
    mi_option_set(mi_option_decommit_delay, delay);
    std::size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

// Players who stand still, each in his own land, and the memory that they take. In the first minute, creatures come to
// the land around them.
struct Standing {
    Standing(int first, int players) {
        const double before = resident_memory();
        crowd.emplace(first, players, true);
        for (int i = 0; i < MINUTE; ++i) crowd->step();
        megabytes = resident_memory() - before;
    }
    double megabytes;
    std::optional<Crowd> crowd;
};
// Returns worlds with one player each, who stands where one of the many players does.
std::deque<Standing>& alone() {
    static std::deque<Standing> alone;
    while (alone.size() < PLACES) alone.emplace_back(static_cast<int>(alone.size()) * (MANY / PLACES + 1), 1);
    return alone;
}
Standing& many() {
    alone();  // allocates what all worlds share, so that it isn't counted below
    static Standing many(0, MANY);
    return many;
}

// In real play, other work replaces the contents of the processor's caches between two steps of a world. Letting the
// worlds take turns has the same effect, and whatever else the machine does slows them alike.
const Limit sharing("a player's share of the step among 100, beside the average of one alone", 2, [] {
    std::chrono::nanoseconds one{}, all{};
    many();
    for (int i = 0; i < MINUTE; ++i) {
        for (Standing& standing : alone()) one += time_step(*standing.crowd) / PLACES;
        all += time_step(*many().crowd);
    }
    return static_cast<double>(all.count()) / MANY / static_cast<double>(one.count());
});

const Limit memory("megabytes that each of 100 players takes", 35,
                   [] { return (many().megabytes - alone().back().megabytes) / (MANY - 1); });

// Runs this many steps at the pace of a real clock and returns the duration of the longest, in milliseconds. When the
// work between two steps makes the next one late, the delay counts too. `players_act` is called before each step, with
// its number.
double longest_step(
    Crowd& crowd, int steps, const std::function<void(int)>& players_act = [](int) {}) {
    std::chrono::nanoseconds longest{}, delay{};
    auto next = now();
    for (int i = 0; i < steps; ++i) {
        players_act(i);
        longest = std::max(longest, delay + time_step(crowd));
        next = std::max(next + std::chrono::milliseconds(100), now() - std::chrono::seconds(1));
        while (now() < next && crowd.engine.work_ahead()) {
        }
        delay = std::max(std::chrono::nanoseconds(0), now() - next);
        std::this_thread::sleep_for(next - now());
    }
    return std::chrono::duration<double, std::milli>(longest).count();
}

const Limit walking("milliseconds of the longest step while 100 players walk for a minute", 50, [] {
    Crowd crowd(0, MANY, false);
    const auto& players = crowd.engine.players.connected();
    longest_step(crowd, 100);  // not measured: all map blocks become active at the start
    std::vector<Vec> from;
    for (Player* player : players) {
        from.push_back(player->position());
        player->controls.up = player->controls.jump = true;
        player->rotation.y = static_cast<double>(from.size());
    }
    const double longest = longest_step(crowd, MINUTE);
    double way = 0;
    for (std::size_t i = 0; i < from.size(); ++i) way += distance(players[i]->position(), from[i]);
    // Players who wait for land don't walk, so the result only counts if they got far enough. On level ground they
    // would walk 240 nodes; hills and woods slow them.
    return way / MANY > 120 ? longest : std::numeric_limits<double>::infinity();
});

const Limit falling("milliseconds of the longest step while somebody falls from the sky's end", 50, [] {
    Crowd crowd(0, 1, false);
    crowd.engine.players.connected()[0]->set_position({0, 30992, 0});
    return longest_step(crowd, MINUTE);
});

// 100 players who move 8 nodes a second for a minute, as long as the land ahead of them is loaded.
struct Journey {
    Journey() {
        Crowd crowd(0, MANY, false, FAR);
        longest_step(crowd, 100);  // not measured: all map blocks become active at the start
        int waits = 0;
        longest = longest_step(crowd, MINUTE, [&](int) {
            for (Player* player : crowd.engine.players.connected()) {
                const Vec ahead = player->position() + Vec(8 * STEP, 0, 0);
                const Pos feet = crowd.ground(node_at(ahead).x, node_at(ahead).z);
                if (crowd.engine.map.loaded(feet))
                    player->set_position({ahead.x, feet.y - 0.5, ahead.z});
                else
                    ++waits;
            }
        });
        waiting = 100.0 * waits / (MANY * MINUTE);
    }
    double waiting = 0;  // percent of the time
    double longest = 0;  // milliseconds
};
const Journey& journey() {
    static const Journey journey;
    return journey;
}
const Limit waiting("percent of their time that 100 players wait for land at 8 nodes a second", 1,
                    [] { return journey().waiting; });
const Limit travelling("milliseconds of the longest step while 100 players go 8 nodes a second", 50,
                       [] { return journey().longest; });

const Limit jumping("memory of ten players who jump far for 15 s, beside the same at rest", 3.3, [] {
    const double before = resident_memory();
    Crowd crowd(0, 10, false, FAR);
    for (int i = 0; i < MINUTE; ++i) crowd.step();
    const double at_rest = resident_memory() - before;
    longest_step(crowd, 150, [&](int step) {
        if (step % 20 != 0) return;
        for (Player* player : crowd.engine.players.connected()) {
            const Pos from = node_at(player->position());
            player->set_position(Vec(crowd.ground(from.x, from.z + FAR)));
        }
    });
    return (resident_memory() - before) / at_rest;
});

}  // namespace
}  // namespace hearthvale
