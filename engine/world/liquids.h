#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"

namespace hearthvale {

// Sources spread into floodable nodes, down before sideways; flowing liquid runs dry without one.
// Only what lies near a change is looked at, and where the surroundings aren't all in memory, liquid
// waits for them.
class Liquids {
public:
    Liquids(Map& map, Registry& content) : map_(map), content_(content) {}

    void wake(Pos pos);  // a node has changed
    void wake(Box box);  // a box was written or has come into memory
    void step(double dtime);

private:
    // A source and its flowing form.
    struct Kind {
        NodeId source = IGNORE;  // stays so for nodes that don't flow
        NodeId flowing = IGNORE;
        int range = 0;
        int pace = 1;  // half seconds from node to node
        bool renewable = false;
    };

    void flow();
    void look_up_kinds();
    void gather_awake();
    void wake_liquids(const Box& part);
    // What a place will hold, going by what is around it now.
    Node next(Pos pos);
    // What a liquid around a place makes of it.
    std::optional<Node> reaching(Pos pos, const Kind& kind) const;
    bool flows(NodeId id) const { return kinds_[id].source != IGNORE; }  // or could: sources too
    bool is_flowing(NodeId id) const { return flows(id) && id == kinds_[id].flowing; }
    bool can_flood(NodeId id) const;
    // Whether a block in memory has nodes of a table.
    bool holds(BlockPos block, const std::vector<char>& wanted) const;

    Map& map_;
    Registry& content_;
    // By node number: its liquid, whether it has one, and whether one may change it.
    std::vector<Kind> kinds_;
    std::vector<char> flows_, can_change_;
    std::uint64_t revision_ = 0;

    std::vector<Pos> changed_;
    std::vector<Box> changed_areas_;
    std::vector<Pos> awake_;  // places that may have to change, each once
    VoxelBuffer nodes_;       // those that are looked at
    std::int64_t time_ = 0;   // microseconds since the last half second
    int half_seconds_ = 0;
};

}  // namespace hearthvale
