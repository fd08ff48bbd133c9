// A large explosion in solid stone, beside writing the same hole.
#include "bench/ratio.h"
#include "engine/base/clock.h"
#include "engine/base/feed.h"
#include "engine/base/temporary_folder.h"
#include "engine/objects/objects.h"
#include "engine/objects/players.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"
#include "mods/default/default.h"
#include "mods/fire/fire.h"
#include "mods/tnt/tnt.h"

namespace hearthvale {
namespace {

constexpr int RADIUS = 9;  // of 27 blocks, each of radius 3
constexpr Pos MIDDLE{8, -24, 8};

struct Quarry {
    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}, Settings()};
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Fire fire{engine};
    Tnt tnt{engine};

    Quarry() {
        engine.start();
        engine.players.join("miner");
        engine.step(0);
    }
    ~Quarry() { engine.stop(); }

    // Writes one node type into a ball.
    void fill(int radius, const char* name) {
        VoxelBuffer area(engine.map, Box::around(MIDDLE, radius));
        const NodeId id = engine.content.id(name);
        area.area().for_each([&](Pos p) {
            const Pos d = p - MIDDLE;
            if (d.x * d.x + d.y * d.y + d.z * d.z <= radius * radius) area.ids[area.index(p)] = id;
        });
        engine.map.write(area);
        engine.map.settle_light();
    }
    void restore() {
        for (Object* object : engine.objects.all()) object->remove();
        engine.objects.end_step();
        engine.feed.take();
        fill(RADIUS + 3, "default:stone");
    }
};

void empty_ball(benchmark::State& state) {
    Quarry quarry;
    for (auto _ : state) {
        state.PauseTiming();
        quarry.restore();
        state.ResumeTiming();
        quarry.fill(RADIUS, "air");
    }
}

void explode(benchmark::State& state) {
    Quarry quarry;
    for (auto _ : state) {
        state.PauseTiming();
        quarry.restore();
        Box::around(MIDDLE, 1).for_each([&](Pos p) { quarry.engine.map.set(p, quarry.engine.content.id("tnt:tnt")); });
        state.ResumeTiming();
        quarry.tnt.boom(MIDDLE, {.radius = 3});
        quarry.engine.map.settle_light();
    }
}

const Ratio exploding("an explosion of 27 blocks in stone, beside emptying the ball", 10, empty_ball, explode);

}  // namespace
}  // namespace hearthvale
