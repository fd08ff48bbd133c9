#include <cmath>

#include "engine/play/building.h"

namespace hearthvale {
namespace {

using DigTime = Building::DigTime;

// Returns the shortest time for digging a node with these capabilities. `GroupCap::uses` counts for nodes of the
// highest level that the tool can dig. With each level below, it lasts three times as long. From the second level
// below, it also digs faster.
std::optional<DigTime> quickest(const ItemDef& node, const std::map<std::string, GroupCap>& caps) {
    std::optional<DigTime> best;
    const int level = node.group("level");
    for (const auto& [group, cap] : caps) {
        const auto time = cap.times.find(node.group(group));
        if (time == cap.times.end() || time->first == 0 || level > cap.maxlevel) continue;
        const int above = cap.maxlevel - level;
        const double seconds = time->second / std::max(1, above);
        if (best && best->seconds <= seconds) continue;
        best = {seconds, static_cast<int>(std::min(cap.uses * std::pow(3, above), 1e9))};
    }
    return best;
}

}  // namespace

std::optional<DigTime> Building::dig_time(const ItemDef& node, const ItemStack& tool) const {
    // Such nodes are dug at once, whatever the player holds.
    if (node.group("dig_immediate") == 3) return DigTime{0, 0};
    const auto& capabilities = content_.item(tool.name).tool_capabilities;
    if (capabilities)
        if (const auto time = quickest(node, capabilities->groupcaps)) return time;
    const auto& hand = content_.item("").tool_capabilities;
    auto time = hand ? quickest(node, hand->groupcaps) : std::nullopt;
    if (time) time->uses = 0;
    if (!time && node.group("dig_immediate") == 2) return DigTime{0.5, 0};
    return time;
}

std::string Building::tool_needed(const ItemDef& node) {
    if (tools_.empty())
        for (const std::string& name : content_.names())
            if (const ItemDef& item = content_.item(name); item.tool_capabilities && !item.on_use)
                tools_.push_back(&item);
    // The simplest tool is the one that takes longest.
    const ItemDef* simplest = nullptr;
    double longest = 0;
    for (const ItemDef* const tool : tools_) {
        const auto time = quickest(node, tool->tool_capabilities->groupcaps);
        if (!time || time->seconds <= longest) continue;
        longest = time->seconds;
        simplest = tool;
    }
    return node.name + (simplest ? " needs a tool like " + simplest->name : " can't be dug");
}

}  // namespace hearthvale
