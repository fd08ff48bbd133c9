#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/base/place_index.h"
#include "engine/world/block.h"

namespace hearthvale {

// The blocks in memory, by place. They stand together in cubes of four a side: who asks for a block mostly asks for
// those beside it next. And the table of cubes stays small: to lay out one of all blocks anew, each time it has
// grown, takes longer than a step may.
class BlockTable {
public:
    Block* find(BlockPos pos) const {
        const Cube* cube = cube_of(pos);
        return cube != nullptr ? cube->blocks[index_of(pos)].get() : nullptr;
    }
    // Its place must be free.
    void add(std::unique_ptr<Block> block);
    void remove(BlockPos pos);
    std::vector<Block*> all() const;  // in no order
    // Calls f(Block&) for those that hold a part of the box, in no order. However far the box reaches, this takes no
    // longer than to look at all.
    template <class F>
    void for_each_in(const Box& box, F&& f) const {
        const BlockPos first = place_of(BlockPos::of(box.min)), last = place_of(BlockPos::of(box.max));
        if (Box{{first.x, first.y, first.z}, {last.x, last.y, last.z}}.volume() <= cubes_.size())
            return for_each_block(box, [&](BlockPos pos) {
                if (Block* block = find(pos)) f(*block);
            });
        for (Block* block : all())
            if (!block->pos.box().cut(box).empty()) f(*block);
    }

    // Whether boxes of its nodes reach into the cells of others. It is known here, since everybody who moves asks for
    // it in the blocks beside his own, which he needn't look at otherwise.
    bool reaches_out(BlockPos pos) const {
        const Cube* cube = cube_of(pos);
        return cube != nullptr && (cube->reaching >> index_of(pos) & 1) != 0;
    }
    void set_reaches_out(BlockPos pos, bool reaches);

private:
    struct Cube {
        std::array<std::unique_ptr<Block>, 64> blocks;
        std::uint64_t reaching = 0;  // a bit for each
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
    mutable Cube* last_ = nullptr;  // the cube that was asked for last
};

}  // namespace hearthvale
