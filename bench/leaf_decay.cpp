/*
 * Times how leaves decay once their trunks are gone, per leaf, against a plain search through
 * arrays. for_each_tree lays out the same wood for both sides. search_and_remove spreads leaves
 * over a hash table of blocks and does one search per iteration, while fell_a_wood grows trees in
 * an engine, removes the trunks and runs the timers for some 12 seconds of game time. Growing the
 * trees and clearing up happen while the measurement is paused.
 */
#include "bench/ratio.h"
#include "engine/base/clock.h"
#include "engine/base/feed.h"
#include "engine/base/random.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/objects/objects.h"
#include "engine/objects/players.h"
#include "engine/world/map.h"
#include "mods/default/default.h"

namespace hearthvale {
namespace {

// Calls f(position of the lowest trunk node) for each tree.
template <class F>
void for_each_tree(F&& f) {
    // Ten steps from -40 to 32 on each axis make 100 trees.
    for (int x = -40; x < 40; x += 8)
        for (int z = -40; z < 40; z += 8) f(Pos{x, 9, z});
}

// The baseline, in arrays of 16 nodes a side: each iteration looks for the trunk nearest to a leaf and removes the
// leaf.
void search_and_remove(benchmark::State& state) {
    enum : NodeId { TRUNK = 3, LEAF };
    std::unordered_map<Pos, std::vector<NodeId>> blocks;
    // No node of the wood lies in this block, so the first call has to fetch one.
    Pos last{1 << 20, 0, 0};
    NodeId* block = nullptr;
    const auto node = [&](int x, int y, int z) -> NodeId& {
        if (last.x != x >> 4 || last.y != y >> 4 || last.z != z >> 4) {
            last = {x >> 4, y >> 4, z >> 4};
            // The pointer stays valid when the table grows, since the array of a vector does not
            // move with it.
            block = blocks.try_emplace(last, 4096, AIR).first->second.data();
        }
        return block[(x & 15) | (y & 15) << 4 | (z & 15) << 8];
    };
    std::vector<Pos> leaves;
    for_each_tree([&](Pos foot) {
        Box{foot + Pos{-3, 3, -3}, foot + Pos{3, 4, 3}}.for_each([&](Pos p) {
            node(p.x, p.y, p.z) = LEAF;
            leaves.push_back(p);
        });
    });
    std::size_t next = 0;
    for (auto _ : state) {
        // Starts over when the leaves run out; a search covers 7 * 7 * 7 = 343 nodes either way.
        const Pos leaf = leaves[next++ % leaves.size()];
        int nearest = 1000;
        for (int z = -3; z <= 3; ++z)
            for (int y = -3; y <= 3; ++y)
                for (int x = -3; x <= 3; ++x)
                    if (node(leaf.x + x, leaf.y + y, leaf.z + z) == TRUNK)
                        nearest = std::min(nearest, x * x + y * y + z * z);
        benchmark::DoNotOptimize(nearest);
        node(leaf.x, leaf.y, leaf.z) = AIR;
    }
}

void fell_a_wood(benchmark::State& state) {
    const TemporaryFolder folder;
    Engine engine({.world = folder.path, .generator = "bare", .scripted = true});
    PlayerApi player_api(engine);
    Default default_(engine, player_api);
    engine.start();
    engine.players.join("woodcutter")->set_position({0, 8.5, 0});
    engine.step(0);

    const auto all = [&](const NodeSet& nodes) { return engine.map.find_in({{-50, 9, -50}, {50, 20, 50}}, nodes); };
    const auto grow = [&] {
        engine.random.reseed(1);  // grows the same trees each time
        for_each_tree([&](Pos foot) { default_.grow_new_apple_tree(foot); });
        engine.map.light({0, 9, 0});
        return all({"default:tree"});
    };
    grow();
    // The fixed seed brings back the same wood each round, so this count holds for every batch.
    const std::size_t leaves = all({"default:leaves", "default:apple"}).size();
    // Each leaf or apple counts as one iteration.
    while (state.KeepRunningBatch(static_cast<benchmark::IterationCount>(leaves))) {
        state.PauseTiming();
        const std::vector<Pos> trunks = grow();
        state.ResumeTiming();
        for (const Pos trunk : trunks) engine.map.remove(trunk);
        for (double seconds = 0; seconds < 12.1; seconds += 0.1) {
            engine.clock.advance(Clock::SECOND / 10);
            engine.map.run_timers();
            engine.map.light({0, 9, 0});  // in a real game, something asks for light in nearly every step
            engine.feed.take();
        }
        state.PauseTiming();
        if (!all({"default:leaves"}).empty()) state.SkipWithError("leaves are left");
        // Clears what the round has left, so that objects do not pile up from batch to batch.
        for (Object* object : engine.objects.all()) object->remove();
        engine.objects.end_step();
        state.ResumeTiming();
    }
    engine.stop();
}

const Ratio decay("leaf decay of a felled wood of 100 trees, per leaf", 3, search_and_remove, fell_a_wood);

}  // namespace
}  // namespace hearthvale
