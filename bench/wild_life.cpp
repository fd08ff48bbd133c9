// Leaves a player at home in open land for some days of game time, and counts the wild animals around him.
//     wild_life [DAYS [WORLDS]]
#include <fmt/format.h>

#include <cstdlib>

#include "engine/base/clock.h"
#include "engine/base/feed.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/objects/players.h"
#include "engine/terrain/terrain.h"
#include "mods/mobs/mobs.h"
#include "mods/packages.h"

namespace hearthvale {
namespace {

constexpr double STEP = 0.1;
constexpr double HOUR = Clock::DAY_SECONDS / 24;

// The limits for the averages of all worlds. Usually, about ten animals are awake and hardly any asleep.
constexpr double FEWEST_AWAKE = 7.5, MOST_ASLEEP = 5;

// Numbers of wild animals.
struct Wildlife {
    double awake = 0;   // on average
    double asleep = 0;  // at the end, behind the border of the active area
};

// Returns a place in the grassiest piece of land around the start.
Vec find_meadow(const Engine& engine) {
    std::vector<Pos> meadow;
    for (int x = -600; x <= 600; x += 300)
        for (int z = -600; z <= 600; z += 300) {
            const Box land = Box::around({x, 20, z}, 16);
            engine.terrain.emerge(land);
            std::vector<Pos> grass = engine.map.find_in(land, {"default:dirt_with_grass"});
            if (grass.size() > meadow.size()) meadow = std::move(grass);
        }
    return Vec(meadow.at(meadow.size() / 2)) + Vec(0, 0.5, 0);
}

Wildlife live(int seed, int days) {
    const TemporaryFolder folder;
    Engine engine({.world = folder.path,
                   .seed = static_cast<std::uint64_t>(seed),
                   .scripted = true,
                   .settings = {{"enable_damage", "false"}}});  // the player survives
    const Packages packages(engine);
    engine.start();
    const Vec home = find_meadow(engine);
    Player& player = *engine.players.join("sam");
    const auto is_animal = [&](const std::string& type) {
        const MobDef* const def = packages.mobs().def(type);
        return def != nullptr && (def->traits.kind == MobKind::animal || def->gets_lost);
    };

    Wildlife found;
    for (int hour = 0; hour < 24 * days; ++hour) {
        // He goes to and fro in his house, so that land at the border falls asleep and wakes up again.
        player.set_position(home + Vec(hour % 2 * BLOCK_SIZE, 0, 0));
        for (double t = 0; t < HOUR; t += STEP) {
            engine.step(STEP);
            engine.feed.take();
        }
        for (const Object* object : engine.objects.all()) found.awake += is_animal(object->type()) / (24.0 * days);
    }
    for (const Block* block : engine.map.blocks())
        for (const StoredObject& object : block->objects) found.asleep += is_animal(object.type);
    engine.stop();
    return found;
}

int watch_worlds(int days, int worlds) {
    Wildlife mean;
    for (int seed = 1; seed <= worlds; ++seed) {
        const Wildlife found = live(seed, days);
        fmt::print("world {}: {:.1f} wild animals awake, {} asleep\n", seed, found.awake, found.asleep);
        mean.awake += found.awake / worlds;
        mean.asleep += found.asleep / worlds;
    }
    const bool good = mean.awake >= FEWEST_AWAKE && mean.asleep <= MOST_ASLEEP;
    fmt::print("{} worlds, {} days: {:.1f} awake, {:.1f} asleep{}\n", worlds, days, mean.awake, mean.asleep,
               good ? "" : "  missed");
    return good ? 0 : 1;
}

}  // namespace
}  // namespace hearthvale

int main(int argc, char** argv) {
    return hearthvale::watch_worlds(argc > 1 ? std::atoi(argv[1]) : 10, argc > 2 ? std::atoi(argv[2]) : 4);
}
