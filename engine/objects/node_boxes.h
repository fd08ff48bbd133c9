#pragma once

#include <unordered_map>
#include <vector>

#include "engine/world/map.h"

namespace hearthvale {

// Finds the boxes of nodes in the world: those that stop bodies and those that rays hit.
class NodeBoxes {
public:
    static constexpr int REACH = 2;  // the farthest that boxes reach out of their node's cube, in nodes

    NodeBoxes(const Map& map, const Registry& content) : map_(map), content_(content) {}

    // Adds the boxes of one node to `boxes`, turned and joined to the node's neighbours as they are in the world.
    void add(Pos pos, Node node, const NodeBox& shape, std::vector<Cuboid>& boxes) const;

    // Adds the boxes that stop bodies in a region. Nodes that aren't in memory stop bodies like solid nodes.
    void add_bodies(const Cuboid& region, std::vector<Cuboid>& boxes) const;

    // Calls `f(Pos, Node)` for each node whose boxes may reach into the region.
    template <class F>
    void for_each_near(const Cuboid& region, F&& f) const;

private:
    bool joins(Pos pos, Node node, Pos direction) const;

    const Map& map_;
    const Registry& content_;
    mutable std::unordered_map<NodeId, NodeSet> connects_to_;
};

template <class F>
void NodeBoxes::for_each_near(const Cuboid& region, F&& f) const {
    const Box inside{node_at(region.min), node_at(region.max)};
    const Box around = inside.grown(REACH);
    for_each_block(around, [&](BlockPos at) {
        const Box cells = at.box();
        const bool reaches_out = map_.reaches_out(at);
        if (!reaches_out && cells.intersection(inside).empty()) return;
        const Block* block = map_.block(at);
        if (block == nullptr || !block->made) {
            cells.intersection(inside).for_each([&](Pos p) { f(p, Node()); });
            return;
        }
        block->nodes.read([&](auto node_at) {
            const auto node = [&](Pos p) { return node_at(static_cast<std::size_t>(block_index(p))); };
            cells.intersection(inside).for_each([&](Pos p) { f(p, node(p)); });
            if (!reaches_out) return;
            cells.intersection(around).for_each([&](Pos p) {
                if (content_.traits(node(p).id).oversized && !inside.contains(p)) f(p, node(p));
            });
        });
    });
}

}  // namespace hearthvale
