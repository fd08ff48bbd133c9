#include "engine/world/voxel_buffer.h"

#include "engine/world/map.h"

namespace hearthvale {

VoxelBuffer::VoxelBuffer(const Map& map, Box area) {
    reset(area);
    for_each_block(area, [&](BlockPos at) {
        const Block* b = map.block(at);
        if (b == nullptr || !b->made) return;
        const Box part = at.box().cut(area);
        for (int z = part.min.z; z <= part.max.z; ++z)
            for (int y = part.min.y; y <= part.max.y; ++y) {
                auto from = static_cast<std::size_t>(block_index({part.min.x, y, z}));
                std::size_t to = index({part.min.x, y, z});
                for (int x = part.min.x; x <= part.max.x; ++x, ++from, ++to) {
                    const Node node = b->nodes[from];
                    ids[to] = node.id;
                    param2[to] = node.param2;
                }
            }
    });
}

void VoxelBuffer::reset(Box area) {
    area_ = area;
    y_stride_ = static_cast<std::size_t>(area.size().x);
    z_stride_ = y_stride_ * static_cast<std::size_t>(area.size().y);
    ids.assign(area.volume(), IGNORE);
    param2.assign(area.volume(), 0);
}

}  // namespace hearthvale
