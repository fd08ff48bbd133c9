#include "engine/world/voxel_buffer.h"

#include <type_traits>

#include "engine/world/map.h"

namespace hearthvale {
namespace {

// Calls f(place in the block, place in the buffer, length) for each row along x of a part of a block.
template <class F>
void for_each_row(const VoxelBuffer& buffer, const Box& part, F&& f) {
    const auto rows = [&](auto length) {
        for (int z = part.min.z; z <= part.max.z; ++z)
            for (int y = part.min.y; y <= part.max.y; ++y) {
                const Pos first{part.min.x, y, z};
                f(static_cast<std::size_t>(block_index(first)), buffer.index(first), length);
            }
    };
    // Most rows are whole, and several times as fast where the compiler knows that.
    if (part.size().x == BLOCK_SIZE)
        rows(std::integral_constant<std::size_t, BLOCK_SIZE>());
    else
        rows(static_cast<std::size_t>(part.size().x));
}

}  // namespace

void VoxelBuffer::read(const Map& map, Box area) {
    resize(area);
    for_each_block(area, [&](BlockPos at) {
        const Block* block = map.block(at);
        const bool here = block != nullptr && block->made;
        const Box part = at.box().cut(area);
        if (!here || block->nodes.uniform()) {
            const Node node = here ? block->nodes[0] : Node();
            for_each_row(*this, part, [&](std::size_t, std::size_t to, auto length) {
                std::fill_n(&ids[to], length, node.id);
                std::fill_n(&param2[to], length, node.param2);
            });
            return;
        }
        block->nodes.read([&](auto node_at) {
            for_each_row(*this, part, [&](std::size_t from, std::size_t to, auto length) {
                NodeId* id = &ids[to];
                std::uint8_t* second = &param2[to];
                for (std::size_t x = 0; x < length; ++x) {
                    const Node node = node_at(from + x);
                    id[x] = node.id;
                    second[x] = node.param2;
                }
            });
        });
    });
}

bool VoxelBuffer::differs(const BlockNodes& nodes, const Box& part) const {
    return nodes.read([&](auto node_at) {
        bool differs = false;
        for_each_row(*this, part, [&](std::size_t there, std::size_t here, auto length) {
            if (differs) return;
            int other = 0;
            for (std::size_t x = 0; x < length; ++x) {
                const Node node = node_at(there + x);
                const NodeId id = ids[here + x];
                other |= (id != IGNORE) & ((id != node.id) | (param2[here + x] != node.param2));
            }
            differs = other != 0;
        });
        return differs;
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
