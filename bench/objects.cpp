#include <array>
#include <memory>
#include <unordered_map>
#include <vector>

#include "bench/creatures.h"
#include "bench/ratio.h"
#include "engine/objects/objects.h"

namespace hearthvale {
namespace {

constexpr int REACH = 4;  // map blocks on each side of the middle one, on every axis: 729 in all
constexpr int MANY = 1000;

// Returns random places on level ground, spread over the whole area.
std::vector<Pos> places() {
    std::vector<Pos> places;
    std::uint32_t n = 1;
    const auto coordinate = [&] { return static_cast<int>((n = n * 1664525U + 1013904223U) >> 16) % 140 - 63; };
    for (int i = 0; i < MANY; ++i) {
        const int x = coordinate();
        places.push_back({x, 1, coordinate()});
    }
    return places;
}

// The baseline: reads a node at each of the places, from map blocks in a hash table.
void read_nodes(benchmark::State& state) {
    struct Key {
        int x, y, z;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& k) const {
            return static_cast<std::size_t>(k.x * 73856093 ^ k.y * 19349663 ^ k.z * 83492791);
        }
    };
    using Nodes = std::array<std::uint32_t, 4096>;
    std::unordered_map<Key, std::unique_ptr<Nodes>, Hash> blocks;
    for (int x = -REACH; x <= REACH; ++x)
        for (int y = -REACH; y <= REACH; ++y)
            for (int z = -REACH; z <= REACH; ++z)
                blocks.emplace(Key{x, y, z}, std::make_unique<Nodes>()).first->second->fill(7);
    const std::vector<Pos> at = places();
    for (auto _ : state)
        for (const Pos p : at) {
            const Nodes& nodes = *blocks.find(Key{p.x >> 4, p.y >> 4, p.z >> 4})->second;
            benchmark::DoNotOptimize(nodes[static_cast<std::size_t>((p.x & 15) | (p.y & 15) << 4 | (p.z & 15) << 8)]);
        }
}

// A map with level ground, and the `Objects` on it.
struct Ground {
    Ground() {
        for (const char* name : {"stone", "dirt", "sand", "coal", "iron", "grass", "tree", "leaves"})
            content.register_node(name, {});
        content.close();
        for (int x = -REACH; x <= REACH; ++x)
            for (int y = -REACH; y <= REACH; ++y)
                for (int z = -REACH; z <= REACH; ++z) {
                    auto block = std::make_unique<Block>();
                    block->pos = {x, y, z};
                    // The ground of each map block consists of several types of nodes, as in real land.
                    for (int i = 0; i < BLOCK_NODES; ++i)
                        block->nodes.edit()[static_cast<std::size_t>(i)] =
                            (block->pos.corner() + block_offset(i)).y > 0 ? AIR : static_cast<NodeId>(3 + i % 8);
                    block->count_all();
                    block->made = block->active = true;
                    map.add_block(std::move(block));
                }
    }

    Log log;
    Clock clock;
    Registry content{log};
    Map map{content, clock};
    Feed feed;
    Random random;
    Settings settings{log};
    Objects objects{map, content, feed, log, random, settings};
};

void rest(benchmark::State& state) {
    Ground ground;
    Objects& objects = ground.objects;
    EntityDef def{.make = [](Objects& o) { return std::make_unique<Entity>(o); }};
    def.properties.physical = true;
    def.properties.collisionbox = {-0.3, 0, -0.3, 0.3, 1.7, 0.3};
    def.properties.stepheight = 1.1;
    objects.register_entity("creature", def);
    for (const Pos p : places()) objects.add("creature", Vec(p) - Vec{0, 0.5, 0})->acceleration = {0, -10, 0};
    for (auto _ : state) objects.step(0.1);
}

void wander(benchmark::State& state) {
    CreatureWorld world;
    world.mobs.register_mob("bench:sheep", {.traits = {.kind = MobKind::animal, .passive = true, .fear_height = 3},
                                            .follow = {"farming:wheat"},
                                            .runaway_from = {"bench:wolf"}});
    world.start();
    for (const Pos p : places()) world.engine.objects.add("bench:sheep", Vec(p) + Vec{0, 7.75, 0});
    for (int i = 0; i < 50; ++i) world.engine.step(0.1);
    for (auto _ : state) world.step_objects();
}

// The baseline: a search for a path that visits all of 40 x 40 places on level ground and finds nothing.
void flood(benchmark::State& state) {
    constexpr int SIDE = 40;
    for (auto _ : state) {
        std::unordered_map<int, int> reached{{0, 0}};
        std::vector<int> open{0};
        for (std::size_t i = 0; i < open.size(); ++i) {
            const int x = open[i] % SIDE, z = open[i] / SIDE;
            for (const auto& [nx, nz] : {std::pair{x, z + 1}, {x + 1, z}, {x, z - 1}, {x - 1, z}})
                if (nx >= 0 && nz >= 0 && nx < SIDE && nz < SIDE && reached.emplace(nz * SIDE + nx, open[i]).second)
                    open.push_back(nz * SIDE + nx);
        }
        benchmark::DoNotOptimize(open.data());
    }
}

void besiege(benchmark::State& state) {
    CreatureWorld world;
    world.mobs.register_mob(
        "bench:wolf",
        {.traits = {
             .kind = MobKind::monster, .view_range = 16, .pathfinding = 1, .attack_type = AttackType::dogfight}});
    Player& alice = world.start();
    const NodeId stone = world.engine.content.id("default:stone");
    Box{{-3, 9, -3}, {3, 12, 3}}.for_each([&](Pos p) {
        if (std::abs(p.x) == 3 || std::abs(p.z) == 3 || p.y == 12) world.engine.map.set(p, stone);
    });
    for (int i = 0; i < 20; ++i) {
        Entity* wolf = world.engine.objects.add("bench:wolf", {i % 5 * 2.0 - 4, 8.75, 6.0 + i / 5});
        dynamic_cast<Creature*>(wolf)->do_attack(alice);
    }
    for (int i = 0; i < 50; ++i) world.engine.step(0.1);
    for (auto _ : state) world.step_objects();
}

const Ratio wandering("a creature that wanders, one step", 1000, read_nodes, wander);
const Ratio besieging("20 attackers before a house without a way in, one step", 2, flood, besiege);

const Ratio resting("an entity resting on the ground, one step", 40, read_nodes, rest);

// Drops `items` full stacks on a heap and steps them through their first half minute, again and again. Each iteration
// stands for the step of one stack, so only one iteration in `items` runs a step.
void lie_in_heap(benchmark::State& state, int items) {
    Ground ground;
    Objects& objects = ground.objects;
    int turn = 0, step = 0;
    for (auto _ : state) {
        if (turn++ % items != 0) continue;
        if (step++ % 300 == 0) {
            state.PauseTiming();
            for (Object* object : objects.all()) object->remove();
            objects.end_step();
            for (int i = 0; i < items; ++i) objects.drop({0.3, 1 + i % 10 * 0.1, 0.3}, "stone 99");
            state.ResumeTiming();
        }
        objects.step(0.1);
    }
}

const Ratio heaping(
    "an item in a heap of 10,000, beside one among 100", 2, [](benchmark::State& state) { lie_in_heap(state, 100); },
    [](benchmark::State& state) { lie_in_heap(state, 10'000); });

}  // namespace
}  // namespace hearthvale
