#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {

// Makes liquids flow. Sources spread into floodable nodes, down before sideways, and flowing liquid disappears when it
// has no source. Only nodes near a change are checked. Where a neighbouring node isn't in memory, liquid waits for it.
class Liquids {
public:
    Liquids(Map& map, Registry& content) : map_(map), content_(content) {}

    void wake(Pos pos);  // to be called when a node has changed
    void wake(Box box);  // to be called when a box was written or has come into memory
    void step(double dtime);
    // Finds the nodes that liquids will change because of the changes so far. Each step begins with this, and takes
    // less time if it was called before.
    void gather_awake();

private:
    // A liquid: its source and its flowing form.
    struct Kind {
        NodeId source = IGNORE;  // IGNORE for nodes that aren't liquids
        NodeId flowing = IGNORE;
        int range = 0;
        int pace = 1;  // half seconds from node to node
        bool renewable = false;
    };

    void flow();
    void look_up_kinds();
    void find_liquids(const Box& part, std::vector<Pos>& found);
    // Returns the node that a position holds after the half second of this number, judging by the nodes around it.
    Node next(Pos pos, int half_second) const;
    bool will_change(Pos pos) const;  // maybe only after some half seconds
    // Returns the node that a liquid makes at a position, or nullopt when it doesn't reach that far.
    std::optional<Node> reaching(Pos pos, const Kind& kind) const;
    bool is_liquid(NodeId id) const { return kinds_[id].source != IGNORE; }
    bool is_flowing(NodeId id) const { return is_liquid(id) && id == kinds_[id].flowing; }
    bool can_flood(NodeId id) const;
    // Whether a block is in memory and has nodes of a set. `wanted` is the table of that set.
    bool holds(BlockPos block, const std::vector<char>& wanted) const;

    Map& map_;
    Registry& content_;
    // By node number: the node's liquid, whether the node is a liquid, and whether a liquid can change it.
    std::vector<Kind> kinds_;
    std::vector<char> is_liquid_, can_change_;
    std::uint64_t revision_ = 0;

    std::vector<Pos> changed_;
    std::vector<Box> changed_areas_;
    std::vector<Pos> awake_;  // positions whose nodes have to change
    VoxelBuffer nodes_;       // only used in `find_liquids`, and kept to reuse its memory
    std::int64_t time_ = 0;   // microseconds since `flow` last ran
    int half_seconds_ = 0;    // how often `flow` has run
};

}  // namespace hearthvale
