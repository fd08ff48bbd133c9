#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/base/place_index.h"
#include "engine/world/block.h"

namespace hearthvale {

// The blocks in memory, by position. They are grouped in cubes of four blocks a side, since most look-ups are followed
// by one for a neighbour. Grouping them also keeps the hash table small: with an entry for each block, there would be
// steps of the game in which enlarging it takes too long.
class BlockTable {
public:
    Block* find(BlockPos pos) const {
        const Cube* cube = cube_of(pos);
        return cube != nullptr ? cube->blocks[index_of(pos)].get() : nullptr;
    }
    // There must be no block at its position yet.
    void add(std::unique_ptr<Block> block);
    void remove(BlockPos pos);
    std::vector<Block*> all() const;  // in no order
    // Calls `f(Block&)` for each block that has nodes in the box, in no particular order. However large the box is,
    // this takes no longer than looking at all blocks.
    template <class F>
    void for_each_in(const Box& box, F&& f) const {
        const BlockPos first = place_of(BlockPos::of(box.min)), last = place_of(BlockPos::of(box.max));
        if (Box{{first.x, first.y, first.z}, {last.x, last.y, last.z}}.volume() <= cubes_.size())
            return for_each_block(box, [&](BlockPos pos) {
                if (Block* block = find(pos)) f(*block);
            });
        for (Block* block : all())
            if (!block->pos.box().intersection(box).empty()) f(*block);
    }

    // Whether the block has nodes whose boxes reach out of their unit cubes. Everything that moves needs to know this
    // of the blocks beside its own. It is kept here so that those blocks needn't be read.
    bool reaches_out(BlockPos pos) const {
        const Cube* cube = cube_of(pos);
        return cube != nullptr && (cube->reaching >> index_of(pos) & 1) != 0;
    }
    void set_reaches_out(BlockPos pos, bool reaches);

private:
    struct Cube {
        std::array<std::unique_ptr<Block>, 64> blocks;
        std::uint64_t reaching = 0;  // one bit for each block
        int count = 0;
    };
    static constexpr BlockPos place_of(BlockPos p) { return {p.x >> 2, p.y >> 2, p.z >> 2}; }
    static constexpr std::size_t index_of(BlockPos p) {
        return static_cast<std::size_t>((p.x & 3) | (p.y & 3) << 2 | (p.z & 3) << 4);
    }

    Cube* cube_of(BlockPos pos) const {
        const BlockPos place = place_of(pos);
        return place == last_place_ && last_ != nullptr ? last_ : look_up(place);
    }
    Cube* look_up(BlockPos place) const;

    PlaceIndex<BlockPos, std::unique_ptr<Cube>> cubes_;
    mutable BlockPos last_place_;
    mutable Cube* last_ = nullptr;  // the cube of the last look-up
};

}  // namespace hearthvale
