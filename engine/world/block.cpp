#include "engine/world/block.h"

#include <algorithm>

namespace hearthvale {

void Block::count(NodeId id, int change) {
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        if (kinds[i].id != id) continue;
        kinds[i].count = static_cast<std::uint16_t>(kinds[i].count + change);
        if (kinds[i].count == 0) {
            kinds[i] = kinds.back();
            kinds.pop_back();
        }
        return;
    }
    kinds.push_back({id, static_cast<std::uint16_t>(change)});
}

void Block::count_all() {
    kinds.clear();
    // Land lies in runs of one type.
    for (auto run = nodes.begin(); run != nodes.end();) {
        const NodeId id = run->id;
        const auto end = std::find_if(run, nodes.end(), [id](const Node& node) { return node.id != id; });
        count(id, static_cast<int>(end - run));
        run = end;
    }
}

}  // namespace hearthvale
