#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "engine/content/registry.h"
#include "engine/world/map.h"

namespace hearthvale {

// What a node means for people who walk.
enum class WalkKind : std::uint8_t {
    clear,     // nothing is in their way; snow counts as nothing
    openable,  // a door or a gate, which they open
    ceiling,   // a thin plank, through which they can walk, but neither climb nor drop
    floor,     // a whole node, or a low one such as a slab or a street: they can stand on it
    solid,     // furniture and the like: they can walk over it, but don't choose it as a place to stand
    barrier,   // fire, lava, and fences, which are higher than their node: nobody walks through or over them
};

// The rules for what people can open and where they can stand. They apply to villagers who walk and to the places from
// which they use nodes. Tests check the plans of houses by these rules, too.
class WalkRules {
public:
    using Read = std::function<NodeId(Pos)>;

    WalkRules(const Registry& content, Read node) : content_(content), node_(std::move(node)) {}
    WalkRules(const Registry& content, const Map& map)
        : WalkRules(content, [&map](Pos pos) { return map.get(pos).id; }) {}

    NodeId node(Pos pos) const { return node_(pos); }
    WalkKind kind(NodeId id) const;
    WalkKind kind(Pos pos) const { return kind(node_(pos)); }
    bool is_liquid(NodeId id) const { return content_.traits(id).liquid != LiquidType::none; }

    // Whether there is a door or gate, which people open. The upper half of a door counts too.
    bool is_openable(Pos pos) const { return kind(pos) == WalkKind::openable; }
    // Whether people can be in this node, after opening it if necessary.
    bool is_free(Pos pos) const { return kind(pos) <= WalkKind::ceiling; }
    // Whether people can stand in this node, with a floor below and free space above.
    bool stands(Pos pos) const { return is_free(pos) && is_free(pos.above()) && kind(pos.below()) == WalkKind::floor; }
    // Returns the node in which somebody stands whose feet are in the node `feet`. Feet on a low floor, such as a slab
    // or a street, are in the floor's own node, and he stands in the one above.
    Pos place_of(Pos feet) const { return place_of(feet, kind(feet)); }
    static Pos place_of(Pos feet, WalkKind there) { return there <= WalkKind::ceiling ? feet : feet.above(); }
    // Returns the position of the feet of somebody who stands in a node: on top of the node below it.
    Vec feet_at(Pos place) const;

private:
    WalkKind work_out(NodeId id) const;

    const Registry& content_;
    const Read node_;
    mutable std::vector<WalkKind> known_;  // by node number
    mutable std::uint64_t revision_ = 0;
};

}  // namespace hearthvale
