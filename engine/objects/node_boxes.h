#pragma once

#include <unordered_map>
#include <vector>

#include "engine/world/map.h"

namespace hearthvale {

// The boxes of nodes in the world: those that bodies run into and those that rays meet.
class NodeBoxes {
public:
    static constexpr int REACH = 2;  // so many nodes do boxes reach out of their cell

    NodeBoxes(const Map& map, const Registry& content) : map_(map), content_(content) {}

    // Adds the boxes of one node, turned and joined to its neighbours as it stands there.
    void add(Pos pos, Node node, const NodeBox& shape, std::vector<Cuboid>& boxes) const;

    // Adds the boxes that stop a body in this part of the world. A place that isn't in memory stops
    // like a solid node.
    void add_bodies(const Cuboid& region, std::vector<Cuboid>& boxes) const;

    // Calls f(Pos, Node) for each node whose boxes may reach into the region.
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
        if (!reaches_out && cells.cut(inside).empty()) return;
        const Block* block = map_.block(at);
        if (block == nullptr || !block->made) {
            cells.cut(inside).for_each([&](Pos p) { f(p, Node()); });
            return;
        }
        block->nodes.read([&](auto node_at) {
            const auto node = [&](Pos p) { return node_at(static_cast<std::size_t>(block_index(p))); };
            cells.cut(inside).for_each([&](Pos p) { f(p, node(p)); });
            if (!reaches_out) return;
            cells.cut(around).for_each([&](Pos p) {
                if (content_.traits(node(p).id).oversized && !inside.contains(p)) f(p, node(p));
            });
        });
    });
}

}  // namespace hearthvale
