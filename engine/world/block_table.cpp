/*
 * Keeps blocks in cubes of 4 * 4 * 4 that exist only while they hold a block. The first add at a
 * place makes the cube, and its count tells when the last remove has emptied it.
 */
#include "engine/world/block_table.h"

#include <utility>

namespace hearthvale {

void BlockTable::add(std::unique_ptr<Block> block) {
    auto& cube = cubes_[place_of(block->pos)];
    if (!cube) cube = std::make_unique<Cube>();
    ++cube->count;
    cube->blocks[index_of(block->pos)] = std::move(block);
}

BlockTable::Cube* BlockTable::look_up(BlockPos place) const {
    const auto* cube = cubes_.find(place);
    if (cube == nullptr) return nullptr;
    last_place_ = place;
    return last_ = cube->get();
}

void BlockTable::set_reaches_out(BlockPos pos, bool reaches) {
    Cube& cube = *cube_of(pos);
    // The cube must exist already. Block {5, 0, 2} has the index 1 + 0 + 2 * 16 = 33 in it, hence
    // bit 33.
    const std::uint64_t bit = std::uint64_t{1} << index_of(pos);
    cube.reaching = reaches ? cube.reaching | bit : cube.reaching & ~bit;
}

void BlockTable::remove(BlockPos pos) {
    const auto* cube = cubes_.find(place_of(pos));
    if (cube == nullptr) return;
    if (std::exchange((*cube)->blocks[index_of(pos)], nullptr) == nullptr || --(*cube)->count > 0) return;
    // last_ may point to the cube that the next line destroys.
    last_ = nullptr;
    cubes_.erase(place_of(pos));
}

std::vector<Block*> BlockTable::all() const {
    std::vector<Block*> found;
    cubes_.for_each([&](BlockPos, const auto& cube) {
        for (const auto& block : cube->blocks)
            if (block) found.push_back(block.get());
    });
    return found;
}

}  // namespace hearthvale
