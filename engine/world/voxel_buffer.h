#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/node.h"
#include "engine/base/vec.h"

namespace hearthvale {

class BlockNodes;
class Map;

// A copy of a box of nodes to work on, in plain arrays: x counts fastest, then y, then z. The world doesn't change
// until `Map::write` writes the buffer back.
class VoxelBuffer {
public:
    VoxelBuffer() = default;
    explicit VoxelBuffer(Box area) { reset(area); }
    VoxelBuffer(const Map& map, Box area) { read(map, area); }

    // These two change to another box and reuse the buffer's memory.
    void reset(Box area);                 // all nodes become IGNORE
    void read(const Map& map, Box area);  // nodes that aren't in memory become IGNORE

    Box area() const { return area_; }
    bool contains(Pos p) const { return area_.contains(p); }
    std::size_t index(Pos p) const {
        const Pos o = p - area_.min;
        return static_cast<std::size_t>(o.x) + static_cast<std::size_t>(o.y) * y_stride_ +
               static_cast<std::size_t>(o.z) * z_stride_;
    }

    // Outside the box, `get` returns IGNORE and `set` does nothing.
    Node get(Pos p) const { return contains(p) ? Node(ids[index(p)], param2[index(p)]) : Node(); }
    void set(Pos p, Node node) {
        if (!contains(p)) return;
        const std::size_t i = index(p);
        ids[i] = node.id;
        param2[i] = node.param2;
    }

    // Whether writing the buffer would change a node in `part`, which is a part of the block that `nodes` belong to.
    // IGNORE in the buffer changes nothing.
    bool differs(const BlockNodes& nodes, const Box& part) const;

    std::vector<NodeId> ids;
    std::vector<std::uint8_t> param2;

private:
    void resize(Box area);

    Box area_{{0, 0, 0}, {-1, -1, -1}};
    std::size_t y_stride_ = 0;
    std::size_t z_stride_ = 0;
};

}  // namespace hearthvale
