/*
 * Times periodic node actions and creature spawning over an artificial land, beside a plain count
 * of the same land's node numbers. The function land derives each node from its coordinates alone,
 * so every benchmark meets the same terrain. for_each_block hands it out in map blocks to
 * count_numbers and run_actions, which use the numbers as they are. In contrast, spawn runs a full
 * engine with numbers of its own and translates them by name. All of this setup comes before the
 * measured loops, which only count, or advance the clock and step.
 */
#include <algorithm>
#include <cmath>

#include "bench/creatures.h"
#include "bench/ratio.h"
#include "engine/world/block_actions.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {
namespace {

constexpr int REACH = 4;  // map blocks on each side of the middle one, on every axis: 729 in all

// The types of nodes in the test land. Their numbers follow the order of this list, after those that every world has.
struct Kind {
    // Also the key by which spawn looks up the same node in the registry of a full engine.
    const char* name;
    Groups groups;
};
const std::vector<Kind> KINDS = {
    {"default:stone", {{"stone", 1}}},
    {"default:dirt", {{"soil", 1}}},
    {"default:dirt_with_grass", {{"soil", 1}, {"spreading_dirt_type", 1}}},
    {"default:sand", {{"sand", 1}}},
    {"default:gravel", {}},
    {"default:stone_with_coal", {}},
    {"default:stone_with_iron", {}},
    {"default:water_source", {{"water", 3}, {"cools_lava", 1}}},
    {"default:lava_source", {{"igniter", 1}}},
    {"default:grass_3", {{"flora", 1}, {"grass", 1}, {"flammable", 1}}},
    {"flowers:rose", {{"flora", 1}, {"flower", 1}, {"flammable", 1}}},
    {"default:tree", {{"tree", 1}, {"flammable", 2}}},
    {"default:leaves", {{"leaves", 1}, {"flammable", 2}}},
};
// The order must match KINDS: run_actions registers the kinds in that order and then stores these
// numbers directly, and spawn uses id - STONE as an index. WATER is 10, for example, and KINDS[10
// - 3] is default:water_source.
enum : NodeId { STONE = 3, DIRT, GRASS, SAND, GRAVEL, COAL, IRON, WATER, LAVA, PLANT, ROSE, TREE, LEAVES };

// Hashes a position to a repeatable number. The arithmetic is unsigned, so negative coordinates
// and overflowing products wrap around in a defined way.
std::uint32_t noise(int x, int y, int z) {
    auto n = static_cast<std::uint32_t>(x) * 73856093U ^ static_cast<std::uint32_t>(y) * 19349663U ^
             static_cast<std::uint32_t>(z) * 83492791U;
    // The shifts bind more tightly than ^, so high bits are mixed into the low ones, on which the
    // remainders in land depend.
    n = (n ^ n >> 15) * 2246822519U;
    return n ^ n >> 13;
}

// Returns the type of a node in land with hills, a lake, woods, caves and ores.
NodeId land(int x, int y, int z) {
    // The waves keep the ground between -5 and 17, since 6 is the middle and they add at most 9 +
    // 2 either way.
    const int ground =
        static_cast<int>(6 + 9 * std::sin(x * 0.05) * std::cos(z * 0.04) + 2 * std::sin(x * 0.2 + z * 0.1));
    if (y > ground) {
        // Fills hollows up to y 1, so land whose ground is at 1 or higher stays dry.
        if (y <= 1) return WATER;
        // Woods cover about a third of the cells of 7 x 7 columns. A ground above 2 keeps them off
        // the sand.
        const bool wood = ground > 2 && noise(x / 7, 0, z / 7) % 3 == 0;
        // Offsets from the middle of a cell, from -3 to 3. Adding 7 before the second remainder is
        // needed because % keeps the sign: x = -1 gives -1, then 6, then 3.
        const int dx = (x % 7 + 7) % 7 - 3, dz = (z % 7 + 7) % 7 - 3;
        // Tested before the leaves, so that the trunk goes through the crown. With ground 5, the
        // trunk fills y 6 to 10 and leaves fill y 9 to 12, two nodes to each side.
        if (wood && dx == 0 && dz == 0 && y < ground + 6) return TREE;
        if (wood && y > ground + 3 && y < ground + 8 && std::abs(dx) < 3 && std::abs(dz) < 3) return LEAVES;
        // The middle argument only separates the two draws. One column in 8 gets a plant, and one
        // in 20 of those is a rose.
        if (y == ground + 1 && ground > 2 && noise(x, 1, z) % 8 == 0) return noise(x, 2, z) % 20 == 0 ? ROSE : PLANT;
        return AIR;
    }
    // Shores and lake beds get three layers of sand. Because of this return, grass and dirt occur
    // only where the ground is above 2.
    if (ground <= 2 && y > ground - 3) return SAND;
    if (y == ground) return GRASS;
    if (y > ground - 3) return DIRT;
    // The sum can't exceed 3, so all three sines must be above 0.2 at once, which makes caves
    // scattered hollows. The returns above keep them out of the top three layers.
    if (std::sin(x * 0.11 + y * 0.07) + std::sin(y * 0.13 + z * 0.09) + std::sin(z * 0.1 - x * 0.05) > 2.2)
        return y < -50 ? NodeId{LAVA} : AIR;
    // Cells of a few nodes share one draw, so ores and pockets of gravel or dirt come in lumps.
    // Each of the four takes about one cell in 80.
    switch (noise(x / 3, y / 3, z / 3) % 80) {
        case 0: return COAL;
        case 1: return IRON;
        case 2: return GRAVEL;
        case 3: return DIRT;
        default: return STONE;
    }
}

// Calls f(position of the map block, its node numbers) for each map block of the test land.
template <class F>
void for_each_block(F&& f) {
    Box::around({0, 0, 0}, REACH).for_each([&](Pos p) {
        std::array<NodeId, 4096> ids;
        // x runs fastest, then y, then z: i = 291 is 1 * 256 + 2 * 16 + 3, hence x 3, y 2, z 1
        // within the map block.
        for (int i = 0; i < 4096; ++i)
            ids[static_cast<std::size_t>(i)] = land(p.x * 16 + i % 16, p.y * 16 + i / 16 % 16, p.z * 16 + i / 256);
        f(p, ids);
    });
}

// The baseline: counts the nodes of each type in all map blocks.
void count_numbers(benchmark::State& state) {
    // Copies of all map blocks, made in advance so that computing the land isn't measured.
    std::vector<std::array<NodeId, 4096>> blocks;
    for_each_block([&](Pos, const auto& ids) { blocks.push_back(ids); });
    std::vector<int> counts(1 << 16);
    for (auto _ : state) {
        for (const auto& ids : blocks)
            for (const NodeId id : ids) ++counts[id];
        // Together with the next line, this keeps the compiler from dropping counts that nobody
        // reads.
        benchmark::DoNotOptimize(counts.data());
        benchmark::ClobberMemory();
    }
}

// Nodes, neighbours and chances of periodic actions, much like those of the whole game.
struct Row {
    std::vector<std::string> nodes;
    std::vector<std::string> neighbors;
    int chance;
};
// The order matters to spawn, which takes the rows from the first chance of 8000 to the end.
// Several rows name nodes that the test land lacks.
const std::vector<Row> ACTIONS = {
    {{"default:lava_source", "default:lava_flowing"}, {"group:cools_lava", "group:water"}, 2},
    {{"default:cactus"}, {"group:sand"}, 83},
    {{"default:papyrus"}, {"default:dirt", "default:dirt_with_grass"}, 71},
    {{"default:dirt"}, {"air", "group:grass", "group:dry_grass", "default:snow"}, 50},
    {{"group:spreading_dirt_type"}, {}, 50},
    {{"default:cobble", "walls:cobble"}, {"group:water"}, 200},
    {{"group:slabs_replace"}, {}, 1},
    {{"group:field"}, {}, 4},
    {{"group:flammable"}, {"group:igniter"}, 12},
    {{"fire:basic_flame"}, {"group:flammable"}, 18},
    {{"group:flora"}, {}, 300},
    {{"flowers:mushroom_brown", "flowers:mushroom_red"}, {}, 150},
    {{"group:tnt", "tnt:gunpowder"}, {"fire:basic_flame", "default:lava_source"}, 1},
    {{"townweave:plotmarker"}, {}, 1},
    {{"mobs:beehive"}, {}, 6},
    {{"mobs:spawner"}, {}, 4},
    {{"homewares:fireplace", "homewares:fireplace_on"}, {}, 1},
    {{"cottages:window_shutter_closed"}, {}, 3},
    {{"cottages:window_shutter_open"}, {}, 2},
    {{"oldstone:tuff_bricks"}, {"group:water"}, 200},
    {{"gates_long:gate_open_oak"}, {}, 1},
    {{"gates_long:gate_open_pine"}, {}, 1},
    {{"gates_long:gate_open_acacia"}, {}, 1},
    {{"gates_long:gate_open_aspen"}, {}, 1},
    {{"gates_long:gate_open_jungle"}, {}, 1},
    {{"gates_long:gate_open_steel"}, {}, 1},
    {{"group:flower"}, {"air"}, 7000},
    {{"default:dirt_with_grass"}, {"group:grass"}, 8000},
    {{"default:dirt_with_grass"}, {"group:grass"}, 8000},
    {{"default:dirt_with_grass"}, {"group:grass"}, 8000},
    {{"default:dirt_with_grass"}, {"group:grass"}, 10000},
    {{"default:dirt_with_grass"}, {"group:grass"}, 10000},
    {{"default:dirt_with_grass"}, {"group:grass"}, 8000},
    {{"default:dirt_with_grass"}, {"default:water_source", "default:river_water_source"}, 2000},
    {{"default:dirt_with_dry_grass"}, {"group:dry_grass"}, 8000},
    {{"default:snowblock"}, {"air"}, 20000},
    {{"default:stone"}, {"air"}, 8000},
    {{"default:stone", "default:dirt_with_grass", "default:sand"}, {"air"}, 7000},
    {{"default:stone", "default:dirt_with_grass", "default:sand"}, {"air"}, 5000},
    {{"default:stone", "default:dirt_with_grass", "default:sand"}, {"air"}, 7000},
    {{"air"}, {"air"}, 80000},
    {{"air"}, {"default:leaves", "default:pine_needles", "default:jungleleaves"}, 12000},
    {{"air"}, {"farming:wheat_8"}, 2000},
    {{"default:dirt_with_coniferous_litter"}, {"air"}, 8000},
    {{"default:dirt_with_rainforest_litter"}, {"air"}, 2000},
    {{"default:dirt_with_rainforest_litter"}, {"air"}, 10000},
    {{"default:sand"}, {"default:water_source"}, 2000},
    {{"default:dirt"}, {"default:dirt_with_rainforest_litter", "default:pine_needles"}, 2000},
    {{"default:water_source", "default:water_flowing"}, {"default:none"}, 800},
    {{"default:brick"}, {"default:grass_3"}, 10000},
    {{"default:stone_with_coal"}, {"default:brick"}, 10000},
};

// Builds a map without the rest of the engine and runs the rows of ACTIONS on it. Their actions do
// nothing, so the time goes into finding the nodes that qualify.
void run_actions(benchmark::State& state) {
    Log log;
    Clock clock;
    Registry content(log);
    // Nothing else may be registered before these, or the numbers of land would stand for other
    // nodes.
    for (const Kind& kind : KINDS) {
        ItemDef def;
        def.groups = kind.groups;
        content.register_node(kind.name, def);
    }
    Map map(content, clock);
    for_each_block([&](Pos p, const auto& ids) {
        auto block = std::make_unique<Block>();
        block->pos = {p.x, p.y, p.z};
        // Writes the numbers straight into the block's array, so count_all has to come after it.
        std::copy(ids.begin(), ids.end(), block->nodes.edit().begin());
        block->count_all();
        block->made = block->active = true;
        map.add_block(std::move(block));
    });
    BlockActions actions(map, content, clock);
    // Reports each map block as free of objects.
    actions.count_objects = [](BlockPos) { return 0; };
    for (const Row& row : ACTIONS)
        actions.add(PeriodicAction{.nodenames = row.nodes,
                                   .neighbors = row.neighbors,
                                   .interval = 1,
                                   .chance = row.chance,
                                   .action = [](Pos, Node, int) {}});
    content.close();
    actions.start({});
    for (auto _ : state) {
        // One second equals the interval of all rows, so they fall due together in each step.
        clock.advance(Clock::SECOND);
        actions.step();
    }
}

// Lets thirty species of creatures spawn nearly everywhere, on the nodes that the last rows of ACTIONS list.
void spawn(benchmark::State& state) {
    CreatureWorld world;
    Engine& engine = world.engine;
    // Finds where the rows for creatures begin. A chance of 8000 in an earlier row would move this
    // start.
    const auto first = std::find_if(ACTIONS.begin(), ACTIONS.end(), [](const Row& row) { return row.chance == 8000; });
    for (int i = 0; i < 30; ++i) {
        // There are 24 such rows, so species 24 to 29 use the first six again.
        const Row& row = first[i % (ACTIONS.end() - first)];
        const std::string name = "bench:" + std::to_string(i);
        world.mobs.register_mob(name, {.traits = {.kind = MobKind::animal}});
        world.mobs.spawn({.name = name, .nodes = row.nodes, .neighbors = row.neighbors, .chance = 1.0 * row.chance});
    }
    world.start();
    // Reaches from -64 to 79 on each axis, which is exactly the 9 map blocks a side of
    // for_each_block.
    VoxelBuffer buffer({Pos{-REACH, -REACH, -REACH} * 16, Pos{REACH, REACH, REACH} * 16 + Pos{15, 15, 15}});
    buffer.area().for_each([&](Pos p) {
        const NodeId id = land(p.x, p.y, p.z);
        // The packages of this world register many more nodes, so the numbers of land are
        // exchanged by name. AIR has no entry in KINDS and is kept.
        buffer.ids[buffer.index(p)] = id == AIR ? AIR : engine.content.id(KINDS[id - STONE].name);
    });
    engine.map.write(buffer);

    // A separate set of actions, so that a step runs nothing but the spawning of the species
    // above.
    BlockActions actions(engine.map, engine.content, engine.clock);
    actions.count_objects = [](BlockPos) { return 0; };
    // The label tells the actions of these species from those that the packages registered.
    for (const PeriodicAction& action : engine.actions.periodic())
        if (action.label.starts_with("bench:")) actions.add(action);
    actions.start({});
    for (auto _ : state) {
        engine.clock.advance(30 * Clock::SECOND);
        actions.step();
    }
}

// Both objects come after KINDS and ACTIONS, which are therefore constructed before them.
const Ratio spawning("natural spawning of thirty kinds over 729 active blocks of land", 4, count_numbers, spawn);
const Ratio running("one run of every periodic action over 729 active blocks of land", 3, count_numbers, run_actions);

}  // namespace
}  // namespace hearthvale
