#include "engine/world/block.h"

#include <algorithm>
#include <cstring>

namespace hearthvale {

void BlockNodes::fill(Node node) {
    one_ = node;
    all_.reset();
}

BlockNodes::All& BlockNodes::unfold() {
    all_ = std::make_unique<All>();
    all_->fill(one_);
    return *all_;
}

void BlockNodes::pack() {
    // Each one equals the next.
    if (all_ && std::memcmp(&(*all_)[0], &(*all_)[1], sizeof(All) - sizeof(Node)) == 0) fill(all_->front());
}

bool BlockNodes::operator==(const BlockNodes& o) const {
    for (std::size_t i = 0; i < BLOCK_NODES; ++i)
        if ((*this)[i] != o[i]) return false;
    return true;
}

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
    if (nodes.uniform()) return count(nodes[0].id, BLOCK_NODES);
    // Land lies in runs of one type.
    const Node* const last = &nodes[0] + BLOCK_NODES;
    for (const Node* run = &nodes[0]; run != last;) {
        const NodeId id = run->id;
        const Node* const end = std::find_if(run, last, [id](const Node& node) { return node.id != id; });
        count(id, static_cast<int>(end - run));
        run = end;
    }
}

}  // namespace hearthvale
