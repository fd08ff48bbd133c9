#include "mods/folkmind/ways/walk_rules.h"

#include <algorithm>
#include <string_view>

namespace hearthvale {
namespace {

constexpr std::string_view OPENABLE[] = {"doors:", "cottages:gate", "cottages:half_door"};
constexpr std::string_view CEILING = "cottages:wood_flat";
// Nodes that count as floors although they don't fill their space.
constexpr std::string_view LOW_FLOORS[] = {"stairs:", "cottages:feldweg", "townweave:road"};

double top_of(const ItemDef& def) {
    const auto& boxes = def.body().fixed;
    const auto highest = std::max_element(boxes.begin(), boxes.end(),
                                          [](const Cuboid& a, const Cuboid& b) { return a.max.y < b.max.y; });
    return highest == boxes.end() ? 0.5 : highest->max.y;
}

}  // namespace

WalkKind WalkRules::kind(NodeId id) const {
    if (std::exchange(revision_, content_.revision()) != content_.revision()) known_.clear();
    for (std::size_t next = known_.size(); next < content_.node_count(); ++next)
        known_.push_back(work_out(static_cast<NodeId>(next)));
    return known_[id];
}

Vec WalkRules::feet_at(Pos place) const {
    const Pos ground = place.below();
    return Vec(ground) + Vec(0, top_of(content_.node(node_(ground))), 0);
}

WalkKind WalkRules::work_out(NodeId id) const {
    const ItemDef& def = content_.node(id);
    const std::string_view name = content_.name(id);
    const auto begins = [&](std::string_view text) { return name.starts_with(text); };
    // People walk through snow and other nodes that are replaced when something is built there.
    if (!def.walkable || def.buildable_to) return def.damage_per_second > 0 ? WalkKind::barrier : WalkKind::clear;
    if (def.group("door") != 0 || std::any_of(std::begin(OPENABLE), std::end(OPENABLE), begins))
        return WalkKind::openable;
    if (name == CEILING) return WalkKind::ceiling;
    if (top_of(def) > 0.5) return WalkKind::barrier;
    const bool whole = def.drawtype == DrawType::normal || def.drawtype == DrawType::glasslike;
    // A node that is set up by `on_construct`, such as a chest, counts as furniture.
    if (def.on_construct || !(whole || std::any_of(std::begin(LOW_FLOORS), std::end(LOW_FLOORS), begins)))
        return WalkKind::solid;
    return WalkKind::floor;
}

}  // namespace hearthvale
