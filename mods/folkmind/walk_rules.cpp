/*
 * Sorts node types by how a walker may use them, going by definition and name. `work_out` applies
 * its tests in order and the first match wins, while `footing` keeps the answers in a table
 * indexed by node id, so that each type is worked out once per content revision.
 */
#include "mods/folkmind/walk_rules.h"

#include <algorithm>
#include <string_view>

namespace hearthvale {
namespace {

constexpr std::string_view OPENABLE[] = {"doors:", "cottages:gate", "cottages:half_door"};
constexpr std::string_view CEILING = "cottages:wood_flat";
// Floors though they don't fill their node.
constexpr std::string_view LOW_FLOORS[] = {"stairs:", "cottages:feldweg", "townweave:road"};

}  // namespace

Footing WalkRules::footing(NodeId id) const {
    // Answers from an older revision are dropped. The loop below then fills the table up to the
    // node count, so `id` has to be less than that.
    if (std::exchange(revision_, content_.revision()) != content_.revision()) known_.clear();
    for (std::size_t next = known_.size(); next < content_.node_count(); ++next)
        known_.push_back(work_out(static_cast<NodeId>(next)));
    return known_[id];
}

Footing WalkRules::work_out(NodeId id) const {
    const ItemDef& def = content_.node(id);
    const std::string_view name = content_.name(id);
    const auto begins = [&](std::string_view text) { return name.starts_with(text); };
    if (!def.walkable) return def.damage_per_second > 0 ? Footing::barrier : Footing::clear;
    if (std::any_of(std::begin(OPENABLE), std::end(OPENABLE), begins)) return Footing::openable;
    if (name == CEILING) return Footing::ceiling;
    const auto& boxes = def.body().fixed;
    // A box that ends at exactly 0.5 passes, one that reaches 1.0 makes a barrier. Openables are
    // matched earlier, or a tall one would end here.
    if (std::any_of(boxes.begin(), boxes.end(), [](const Cuboid& box) { return box.max.y > 0.5; }))
        return Footing::barrier;
    const bool whole = def.drawtype == DrawType::normal || def.drawtype == DrawType::glasslike;
    // What is made with contents, such as a chest, is furniture.
    if (def.on_construct || !(whole || std::any_of(std::begin(LOW_FLOORS), std::end(LOW_FLOORS), begins)))
        return Footing::solid;
    return Footing::floor;
}

}  // namespace hearthvale
