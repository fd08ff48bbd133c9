#pragma once

#include "engine/world/block.h"

namespace hearthvale {

// Returns a generated block that consists of one type of node.
inline std::unique_ptr<Block> made_block(BlockPos pos, NodeId node = AIR) {
    auto block = std::make_unique<Block>();
    block->pos = pos;
    block->nodes.fill(node);
    block->count_all();
    block->made = true;
    return block;
}

}  // namespace hearthvale
