// Villagers who know many players.
#include "bench/creatures.h"
#include "bench/ratio.h"
#include "engine/objects/objects.h"
#include "mods/doors/doors.h"
#include "mods/folkmind/folkmind.h"
#include "mods/folkmind/mind/leisure.h"

namespace hearthvale {
namespace {

// Each iteration is one second in the life of 100 villagers who wander about. Each knows `friends` players.
template <int friends>
void live(benchmark::State& state) {
    CreatureWorld world;
    Engine& engine = world.engine;
    // Built from parts of world, so they are declared after it and destroyed before it.
    Doors doors(engine, world.default_);
    FolkMind folkmind(engine, world.mobs, doors, world.player_api);
    MobDef type = folkmind.villager_type({});
    type.traits = {.kind = MobKind::npc, .fear_height = 3};
    world.mobs.register_mob("bench:villager", type);
    world.start();
    for (int i = 0; i < 100; ++i) {
        // A grid of ten by ten, 4 nodes apart: i = 37 gives x = 7 * 4.0 - 20 = 8 and z = 3 * 4.0 -
        // 20 = -8.
        Creature& villager =
            *Mobs::creature(engine.objects.add("bench:villager", {i % 10 * 4.0 - 20, 8.75, i / 10 * 4.0 - 20}));
        folkmind.newcomers.initialize(villager);
        Npc he = folkmind.npc(villager);
        he.set_state_program(program(Wander{.chance = 101}));
        // With friends = 0 this adds nobody, so the two runs differ only in the length of the
        // relationships.
        for (int known = 0; known < friends; ++known)
            villager.change_data<Friends>().relationships.push_back({.name = "player" + std::to_string(known)});
    }
    for (auto _ : state) {
        for (int step = 0; step < 10; ++step) engine.step(0.1);
        engine.feed.take();
    }
    engine.stop();
}

// The villagers without friends serve as the baseline, so their fixed costs stand on both sides.
const Ratio knowing("villagers who know 100 players, beside those who know nobody", 1.5, live<0>, live<100>);

}  // namespace
}  // namespace hearthvale
