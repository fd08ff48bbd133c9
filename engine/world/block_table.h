#pragma once

#include <array>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/world/block.h"

namespace hearthvale {

// The blocks in memory, by place. They stand together in cubes of four a side: who asks for a block mostly asks for
// those beside it next. And the table of cubes stays small: to lay out one of all blocks anew, each time it has
// grown, takes longer than a step may.
class BlockTable {
public:
    Block* find(BlockPos pos) const {
        const BlockPos place = place_of(pos);
        if (place != last_place_ || last_ == nullptr) {
            const auto cube = cubes_.find(place);
            if (cube == cubes_.end()) return nullptr;
            last_place_ = place;
            last_ = &cube->second;
        }
        return last_->blocks[index_of(pos)].get();
    }
    // Its place must be free.
    void add(std::unique_ptr<Block> block);
    void remove(BlockPos pos);
    std::vector<Block*> all() const;  // in no order

private:
    struct Cube {
        std::array<std::unique_ptr<Block>, 64> blocks;
        int count = 0;
    };
    static constexpr BlockPos place_of(BlockPos p) { return {p.x >> 2, p.y >> 2, p.z >> 2}; }
    static constexpr std::size_t index_of(BlockPos p) {
        return static_cast<std::size_t>((p.x & 3) | (p.y & 3) << 2 | (p.z & 3) << 4);
    }

    std::unordered_map<BlockPos, Cube> cubes_;
    mutable BlockPos last_place_;
    mutable const Cube* last_ = nullptr;  // the cube that was asked for last
};

}  // namespace hearthvale
