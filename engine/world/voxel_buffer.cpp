#include "engine/world/voxel_buffer.h"

#include <type_traits>

#include "engine/world/map.h"

namespace hearthvale {
namespace {

// Calls `f(at, to, length)` for each row along x of `part`, a part of the block that `nodes` belong to. `at(x)` returns
// a node of the row in the block, and `to` is where the row begins in the buffer. Stops when `f` returns false, and
// then returns false too.
template <class F>
bool for_each_row(const VoxelBuffer& buffer, const BlockNodes& nodes, const Box& part, F&& f) {
    const auto rows = [&](auto node_at, auto length) {
        for (int z = part.min.z; z <= part.max.z; ++z)
            for (int y = part.min.y; y <= part.max.y; ++y) {
                const Pos first{part.min.x, y, z};
                const auto from = static_cast<std::size_t>(block_index(first));
                const auto one = [node = node_at(from)](std::size_t) { return node; };
                const auto each = [&](std::size_t x) { return node_at(from + x); };
                const std::size_t to = buffer.index(first);
                if (!(nodes.uniform_row(from) ? f(one, to, length) : f(each, to, length))) return false;
            }
        return true;
    };
    return nodes.read([&](auto node_at) {
        // Most rows go through the whole block. They are several times as fast when the compiler knows their length.
        if (part.size().x == BLOCK_SIZE) return rows(node_at, std::integral_constant<std::size_t, BLOCK_SIZE>());
        return rows(node_at, static_cast<std::size_t>(part.size().x));
    });
}

}  // namespace

void VoxelBuffer::read(const Map& map, Box area) {
    resize(area);
    const BlockNodes nothing;
    for_each_block(area, [&](BlockPos pos) {
        const Block* block = map.block(pos);
        const BlockNodes& nodes = block != nullptr && block->made ? block->nodes : nothing;
        for_each_row(*this, nodes, pos.box().intersection(area), [&](auto at, std::size_t to, auto length) {
            NodeId* id = &ids[to];
            for (std::size_t x = 0; x < length; ++x) id[x] = at(x).id;
            std::uint8_t* second = &param2[to];
            for (std::size_t x = 0; x < length; ++x) second[x] = at(x).param2;
            return true;
        });
    });
}

bool VoxelBuffer::differs(const BlockNodes& nodes, const Box& part) const {
    return !for_each_row(*this, nodes, part, [&](auto at, std::size_t here, auto length) {
        int other = 0;
        for (std::size_t x = 0; x < length; ++x) {
            const NodeId id = ids[here + x];
            other |= (id != IGNORE) & ((id != at(x).id) | (param2[here + x] != at(x).param2));
        }
        return other == 0;
    });
}

void VoxelBuffer::reset(Box area) {
    resize(area);
    std::fill(ids.begin(), ids.end(), IGNORE);
    std::fill(param2.begin(), param2.end(), 0);
}

void VoxelBuffer::resize(Box area) {
    area_ = area;
    y_stride_ = static_cast<std::size_t>(area.size().x);
    z_stride_ = y_stride_ * static_cast<std::size_t>(area.size().y);
    ids.resize(area.volume());
    param2.resize(area.volume());
}

}  // namespace hearthvale
