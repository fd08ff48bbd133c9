#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "engine/terrain/biomes.h"
#include "engine/terrain/chunk.h"
#include "engine/terrain/relief.h"
#include "engine/world/block.h"

namespace hearthvale {

// A chunk that is being made. The map takes over its blocks when it is finished.
class NewLand {
public:
    static constexpr int BLOCKS = CHUNK_SIZE / BLOCK_SIZE;  // blocks along each side of a chunk

    // The new chunk consists of air.
    NewLand(Pos corner, std::shared_ptr<const std::vector<Column>> columns);

    const Box& box() const { return box_; }
    // For `at` and `set`, the position has to lie inside the chunk.
    const Node& at(Pos p) const { return nodes(p)[static_cast<std::size_t>(block_index(p))]; }
    void set(Pos p, Node node) { nodes(p).edit()[static_cast<std::size_t>(block_index(p))] = node; }
    // Writes a node. If its position lies outside the chunk, the node is added to `beyond`.
    void put(Pos p, Node node) {
        if (box_.contains(p))
            set(p, node);
        else
            beyond[BlockPos::of(p)].emplace_back(p, node);
    }
    // Fills the column at `x`, `z` with one node type from y `low` to y `high`, as far as that lies in the chunk.
    void fill(int x, int z, int low, int high, NodeId id);

    const std::vector<Column>& columns() const { return *columns_; }  // x fastest, then z
    const Column& column(int x, int z) const {
        return columns()[static_cast<std::size_t>(x - box_.min.x + CHUNK_SIZE * (z - box_.min.z))];
    }
    // Whether all of `part` lies at least `cover` nodes below the `roof` of its columns, so that changes in it can't be
    // noticed from the surface.
    bool buried(const Box& part, int cover) const;
    // Whether nothing has been written into the chunk yet.
    bool untouched() const {
        return std::all_of(blocks.begin(), blocks.end(), [](const auto& b) { return b->nodes.uniform(); });
    }

    std::vector<std::unique_ptr<Block>> blocks;  // x fastest, then y, then z
    // The nodes that reach into neighbouring chunks, such as the leaves of trees.
    std::map<BlockPos, std::vector<std::pair<Pos, Node>>> beyond;

private:
    BlockNodes& nodes(Pos p) const {
        const Pos o = p - box_.min;
        return blocks[static_cast<std::size_t>((o.x >> 4) + BLOCKS * ((o.y >> 4) + BLOCKS * (o.z >> 4)))]->nodes;
    }

    Box box_;
    std::shared_ptr<const std::vector<Column>> columns_;
};

}  // namespace hearthvale
