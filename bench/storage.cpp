#include "engine/world/storage.h"

#include <zstd.h>

#include "bench/ratio.h"
#include "engine/base/temporary_folder.h"

namespace hearthvale {
namespace {

constexpr int CHUNK = 5;  // map blocks a side

// Returns the map blocks of a chunk with hills: stone with ores and caves, earth, grass with some plants, and air.
std::vector<Block> land() {
    std::vector<Block> blocks(CHUNK * CHUNK * CHUNK);
    const auto place = [](int x, int y, int z) {  // a pseudo-random number for each place
        const auto n = static_cast<std::uint64_t>(x * 73856093 ^ y * 19349663 ^ z * 83492791) * 0x9e3779b97f4a7c15ULL;
        return (n ^ n >> 29) * 0xbf58476d1ce4e5b9ULL >> 40;
    };
    constexpr NodeId STONE = 3, DIRT = 4, GRASS = 5, PLANT = 6, ORE = 14;
    for (int i = 0; i < CHUNK * CHUNK * CHUNK; ++i) {
        Block& block = blocks[static_cast<std::size_t>(i)];
        block.pos = {i % CHUNK, i / CHUNK % CHUNK - 2, i / CHUNK / CHUNK};
        block.made = true;
        block.pos.box().for_each([&](Pos p) {
            const double x = p.x, y = p.y, z = p.z;
            const int top = 8 + static_cast<int>(9 * std::sin(x / 13) * std::cos(z / 17) + 2 * std::sin(x / 3 + z / 4));
            Node node = AIR;
            if (p.y == top + 1 && place(p.x, p.y, p.z) % 8 == 0)
                node =
                    Node(static_cast<NodeId>(PLANT + place(p.z, 1, p.x) % 8), static_cast<int>(place(p.x, 2, p.z) % 4));
            else if (p.y == top)
                node = GRASS;
            else if (p.y < top)
                node = p.y > top - 3 ? DIRT : STONE;
            if (node.id == STONE && std::sin(x / 5) + std::sin(y / 4) + std::sin(z / 6) > 2.2) node = AIR;
            if (node.id == STONE && place(p.x / 3, p.y / 3, p.z / 3) % 40 == 0 && place(p.x, p.y, p.z) % 3 != 0)
                node = static_cast<NodeId>(ORE + place(p.x / 3, p.z / 3, p.y / 3) % 5);
            node.param1 = p.y > top ? 15 : 0;
            block.nodes.edit()[static_cast<std::size_t>(block_index(p))] = node;
        });
        block.nodes.pack();
        block.count_all();
    }
    return blocks;
}

const Ratio storing(
    "storing a chunk's 125 blocks, committed", 2,
    [](benchmark::State& state) {
        std::vector<std::array<Node, BLOCK_NODES>> blocks;
        for (Block& block : land()) blocks.push_back(block.nodes.edit());
        std::vector<char> compressed(ZSTD_compressBound(sizeof blocks[0]));
        ZSTD_CCtx* context = ZSTD_createCCtx();
        for (auto _ : state)
            for (const auto& nodes : blocks)
                benchmark::DoNotOptimize(
                    ZSTD_compressCCtx(context, compressed.data(), compressed.size(), nodes.data(), sizeof nodes, 1));
        ZSTD_freeCCtx(context);
    },
    [](benchmark::State& state) {
        std::vector<Block> blocks = land();
        const TemporaryFolder folder;
        Log log;
        Storage storage(folder.path, log);
        // After some minutes of play, the write-ahead log of the database has reached its full size and is overwritten
        // again and again. One large commit brings it to that state.
        storage.set_value("much", std::string(10 << 20, ' '));
        storage.commit();
        for (auto _ : state) {
            for (Block& block : blocks) {
                storage.save_block(block, {});
                block.pos.x += CHUNK;  // the next iteration stores another chunk
            }
            storage.commit();
        }
    });

// Stores a world of `chunks` chunks, then opens and closes it in each iteration.
void open_world(benchmark::State& state, int chunks) {
    const TemporaryFolder folder;
    Log log;
    {
        Storage storage(folder.path, log);
        std::vector<Block> blocks = land();
        for (int i = 0; i < chunks; ++i)
            for (Block& block : blocks) {
                storage.save_block(block, {});
                block.pos.x += CHUNK;
            }
        storage.commit();
    }
    for (auto _ : state) Storage(folder.path, log);
}

const Ratio opening(
    "opening a world of 100,000 blocks, beside one of 1,000", 2, [](benchmark::State& state) { open_world(state, 8); },
    [](benchmark::State& state) { open_world(state, 800); });

}  // namespace
}  // namespace hearthvale
