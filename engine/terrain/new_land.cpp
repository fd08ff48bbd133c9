/*
 * Sets up the blocks of a new chunk in the order in which `NewLand::nodes` looks them up, and
 * handles fills and depth checks column by column.
 */
#include "engine/terrain/new_land.h"

namespace hearthvale {

NewLand::NewLand(Pos corner, std::shared_ptr<const std::vector<Column>> columns)
    : box_{corner, corner + Pos{CHUNK_SIZE - 1, CHUNK_SIZE - 1, CHUNK_SIZE - 1}}, columns_(std::move(columns)) {
    for (int z = 0; z < BLOCKS; ++z)
        for (int y = 0; y < BLOCKS; ++y)
            for (int x = 0; x < BLOCKS; ++x) {
                auto block = std::make_unique<Block>();
                const BlockPos first = BlockPos::of(corner);
                block->pos = {first.x + x, first.y + y, first.z + z};
                block->nodes.fill(AIR);
                block->made = block->changed = true;
                blocks.push_back(std::move(block));
            }
}

void NewLand::fill(int x, int z, int low, int high, NodeId id) {
    low = std::max(low, box_.min.y);
    high = std::min(high, box_.max.y);
    // `low | 15` is the top level of the block around `low`, so each pass stays in one block: 5 to
    // 40 becomes 5 to 15, 16 to 31 and 32 to 40.
    while (low <= high) {
        Node* node = &nodes({x, low, z}).edit()[static_cast<std::size_t>(block_index({x, low, z}))];
        for (const int end = std::min(high, low | 15); low <= end; ++low, node += BLOCK_SIZE) *node = id;
    }
}

bool NewLand::buried(const Box& part, int cover) const {
    // For a top at -20 and a cover of 10, each roof must be at -10 or higher.
    for (int z = part.min.z; z <= part.max.z; ++z)
        for (int x = part.min.x; x <= part.max.x; ++x)
            if (column(x, z).roof < part.max.y + cover) return false;
    return true;
}

}  // namespace hearthvale
