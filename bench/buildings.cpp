// Placing a house with replaced materials into a chunk's buffer, and clearing the chests of a house that is removed.
#include "bench/ratio.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "mods/beds/beds.h"
#include "mods/buildplan/placing.h"
#include "mods/default/default.h"
#include "mods/doors/doors.h"
#include "mods/farming/farming.h"
#include "mods/player_api/player_api.h"
#include "mods/stairs/stairs.h"

namespace hearthvale {
namespace {

// Equals 7 map blocks of 16 nodes.
constexpr int SIDE = 112;  // of the buffer, in nodes
constexpr int LENGTH = 20, HEIGHT = 15;

// The houses are placed beside and above each other in the buffer.
constexpr int ROWS = SIDE / LENGTH, STOREYS = SIDE / HEIGHT;
// The lowest corner of a house within the buffer.
struct Place {
    int x, y, z;
};
// Counts along x first, then up, then along z. House 42 has 42 % 5 = 2, 8 % 7 = 1 and 1 % 5 = 1,
// so its corner is at 40, 15, 20. The last corner, 80, 90, 80, still leaves room for a whole
// house.
constexpr Place place(int i) {
    return {i % ROWS * LENGTH, i / ROWS % STOREYS * HEIGHT, i / ROWS / STOREYS % ROWS * LENGTH};
}
// 5 * 5 * 7 = 175 houses fit before a place is used again.
constexpr int PLACES = ROWS * ROWS * STOREYS;

// The baseline: writes the 6,000 cells of a house at the same places as place_house, without
// looking at what they hold.
void copy_cells(benchmark::State& state) {
    struct Cell {
        std::uint16_t id;
        std::uint8_t param2;
    };
    const std::vector<Cell> house(LENGTH * HEIGHT * LENGTH, Cell{7, 1});
    std::vector<std::uint16_t> ids(SIDE * SIDE * SIDE);
    std::vector<std::uint8_t> param2(SIDE * SIDE * SIDE);
    int i = 0;
    for (auto _ : state) {
        const Place at = place(i++ % PLACES);
        const Cell* cell = house.data();
        for (int z = 0; z < LENGTH; ++z)
            for (int y = 0; y < HEIGHT; ++y)
                for (int x = 0; x < LENGTH; ++x, ++cell) {
                    // The cells are read one after the other, while their targets jump by SIDE for
                    // each y and by SIDE * SIDE for each z.
                    const auto to = static_cast<std::size_t>(((at.z + z) * SIDE + at.y + y) * SIDE + at.x + x);
                    ids[to] = cell->id;
                    param2[to] = cell->param2;
                }
        benchmark::DoNotOptimize(ids.data());
        benchmark::ClobberMemory();
    }
}

// A running engine with the packages that the house needs. Members are constructed in the order of
// their declaration, so each package must stand below those it takes. The engine starts once all
// of them exist and stops before the first is destroyed.
struct Town {
    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}};
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Stairs stairs{engine};
    Doors doors{engine, default_};
    Beds beds{engine, player_api};
    Farming farming{engine, stairs};
    BuildPlan buildplan{engine, farming};

    Town() { engine.start(); }
    ~Town() { engine.stop(); }

    // Returns a house with three storeys and some furniture.
    BuildingRecord house() const {
        BuildingRecord record = create_fake_vm({LENGTH, HEIGHT, LENGTH});
        const Box box{{0, 0, 0}, record.plan.size - Pos{1, 1, 1}};
        box.for_each([&](Pos p) {
            const bool wall = p.x == 0 || p.z == 0 || p.x == box.max.x || p.z == box.max.z;
            // The first condition that holds wins. Floors lie at y 0, 5 and 10, and windows two
            // nodes above each floor, where x is a multiple of 3. Inside, a fence runs diagonally
            // through all storeys, while stairs and slabs stand on the lowest floor alone.
            const char* node = p.y % 5 == 0           ? "default:wood"
                               : wall                 ? p.y % 5 == 2 && p.x % 3 == 0 ? "default:glass" : "default:tree"
                               : p.x + p.z == 20      ? "default:fence_wood"
                               : p.y == 1 && p.x == 3 ? "stairs:stair_wood"
                               : p.y == 1 && p.x == 5 ? "stairs:slab_wood"
                                                      : "";
            fake_vm_set_node_at(record, p, node, p.x % 4);
        });
        // The increment comes before use, so the nine nodes fill x 2 to 10 at y 1, z 9. They are
        // set after the box and replace the stair at x 3 and the slab at x 5.
        int x = 1;
        for (const char* node :
             {"default:chest", "default:bookshelf", "beds:bed_bottom", "beds:bed_top", "default:torch_wall",
              "doors:door_wood_a", "doors:hidden", "default:furnace", "default:ladder_wood"})
            fake_vm_set_node_at(record, {++x, 1, 9}, node, 1);
        return record;
    }
};

// Measures generate_building alone: the house, the tables of replacements and the Placing are made
// once and serve all rounds.
void place_house(benchmark::State& state) {
    Town town;
    const Replacements& names = town.buildplan.replacements;
    ReplacementList list;
    names.replace_material(list, names.wood, {}, "default:pine_wood");
    for (const auto& [from, to] : {std::pair{"default:glass", "default:obsidian_glass"},
                                   {"default:chest", "default:chest_locked"},
                                   {"default:bookshelf", "default:brick"},
                                   {"default:furnace", "default:cobble"},
                                   {"default:ladder_wood", "default:ladder_steel"},
                                   {"default:torch_wall", "default:torch"},
                                   {"beds:bed_bottom", "beds:fancy_bed_bottom"},
                                   {"beds:bed_top", "beds:fancy_bed_top"},
                                   {"doors:door_wood_a", "doors:door_steel_a"}})
        list.emplace_back(from, to);
    const ReplacementTable table = names.get_replacement_table(list);
    const BuildingRecord house = town.house();
    VoxelBuffer buffer(Box{{0, 0, 0}, {SIDE - 1, SIDE - 1, SIDE - 1}});
    Placing placing(town.buildplan, town.engine.content, buffer, buffer.area(), table, names.get_cid_table(table));
    int i = 0;
    for (auto _ : state) {
        // Once all 175 places are used, the buffer is emptied, so that houses don't meet the nodes
        // of earlier ones. The clock stands still meanwhile.
        if (i % PLACES == 0) {
            state.PauseTiming();
            std::fill(buffer.ids.begin(), buffer.ids.end(), AIR);
            state.ResumeTiming();
        }
        const Place at = place(i++ % PLACES);
        Plot plot;
        plot.pos = Pos{at.x, at.y - house.yoff, at.z};
        // i has already grown here, so the first house gets rotation 1. The square base lets each
        // rotation fit the same place, and since 175 % 4 is 3, a place gets another rotation in
        // the next round.
        plot.brotate = i % 4;
        // A new object for each house, so that calls don't pile up over the rounds.
        ExtraCalls calls;
        placing.generate_building(plot, house, true, calls);
        benchmark::DoNotOptimize(calls);
    }
}

// Clears the metadata of `chests` chests, one after the other, all in one map block.
void clear_chests(benchmark::State& state, int chests) {
    Town town;
    Map& map = town.engine.map;
    auto block = std::make_unique<Block>();
    // All 4096 nodes become chests, but only the first `chests` of them get an inventory below.
    block->nodes.fill(town.engine.content.id("default:chest"));
    block->count_all();
    block->made = true;
    map.add_block(std::move(block));
    for (auto _ : state) {
        state.PauseTiming();
        // The measured part removes the metadata, so each round first has to create it again, off
        // the clock.
        for (int i = 0; i < chests; ++i) map.meta(block_offset(i)).inventory().set_size("main", 32);
        state.ResumeTiming();
        // Each call gets a box of a single node, with the same position as both corners, so the
        // calls can't share their work.
        for (int i = 0; i < chests; ++i) town.buildplan.clear_meta({block_offset(i), block_offset(i)});
    }
}

// If a call costs the same however many chests the block holds, 1000 chests take about 100 times
// as long as ten. If each call went through all the metadata left in the block, the factor would
// be nearer 10,000.
const Ratio clearing(
    "clearing a thousand chests in one block, beside ten", 150,
    [](benchmark::State& state) { clear_chests(state, 10); },
    [](benchmark::State& state) { clear_chests(state, 1000); });
const Ratio placing("a house of 20 x 15 x 20 nodes into a buffer, beside copying its cells", 5, copy_cells,
                    place_house);

}  // namespace
}  // namespace hearthvale
