#include "engine/world/block_table.h"

#include <utility>

namespace hearthvale {

void BlockTable::add(std::unique_ptr<Block> block) {
    Cube& cube = cubes_[place_of(block->pos)];
    ++cube.count;
    cube.blocks[index_of(block->pos)] = std::move(block);
}

void BlockTable::remove(BlockPos pos) {
    const auto cube = cubes_.find(place_of(pos));
    if (cube == cubes_.end()) return;
    if (std::exchange(cube->second.blocks[index_of(pos)], nullptr) == nullptr || --cube->second.count > 0) return;
    last_ = nullptr;
    cubes_.erase(cube);
}

std::vector<Block*> BlockTable::all() const {
    std::vector<Block*> found;
    for (const auto& [_, cube] : cubes_)
        for (const auto& block : cube.blocks)
            if (block) found.push_back(block.get());
    return found;
}

}  // namespace hearthvale
