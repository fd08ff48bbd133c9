#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "engine/content/registry.h"
#include "engine/world/map.h"

namespace hearthvale {

// What a node is to people on foot.
enum class WalkKind : std::uint8_t {
    clear,     // nothing is in their way; snow isn't either
    openable,  // a door or a gate: they open it
    ceiling,   // a thin plank: their heads don't mind it, but it lets nobody through from below or above
    floor,
    solid,    // furniture and the like: they can stand on it, but don't by choice
    barrier,  // fire, lava, and fences, which reach higher than their node: they go neither through nor over it
};

// What people open and where they can stand: the one rule for those who walk, who look for a place, and who draw
// houses.
class WalkRules {
public:
    using Read = std::function<NodeId(Pos)>;

    WalkRules(const Registry& content, Read node) : content_(content), node_(std::move(node)) {}
    WalkRules(const Registry& content, const Map& map)
        : WalkRules(content, [&map](Pos pos) { return map.get(pos).id; }) {}

    NodeId node(Pos pos) const { return node_(pos); }
    WalkKind kind(NodeId id) const;
    WalkKind kind(Pos pos) const { return kind(node_(pos)); }

    // Whether they open what is there. Of a door that is its upper half too.
    bool opens(Pos pos) const { return kind(pos) == WalkKind::openable; }
    // Whether they can be there, if need be by opening it.
    bool is_free(Pos pos) const { return kind(pos) <= WalkKind::ceiling; }
    // Whether it is a place to stand: with a floor below, and room above.
    bool stands(Pos pos) const { return is_free(pos) && is_free(pos.above()) && kind(pos.below()) == WalkKind::floor; }
    // Where the feet are of who stands in a place: on top of what is below.
    Vec feet_at(Pos place) const;

private:
    WalkKind work_out(NodeId id) const;

    const Registry& content_;
    const Read node_;
    mutable std::vector<WalkKind> known_;  // by node number
    mutable std::uint64_t revision_ = 0;
};

}  // namespace hearthvale
