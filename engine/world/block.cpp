/*
 * Moves the nodes of a block between three forms (one node for all, shared packed bytes, a full
 * array) and counts them by type. Editing unpacks, and pack() looks for the smallest form again.
 * The counts are kept apart from the nodes: nothing here updates them when nodes change, so
 * callers use count() or count_all().
 */
#include "engine/world/block.h"

#include <algorithm>
#include <bit>

namespace hearthvale {

BlockNodes::BlockNodes(const BlockNodes& other)
    : one_(other.one_), packed_(other.packed_), all_(other.all_ ? std::make_unique<All>(*other.all_) : nullptr) {}

void BlockNodes::fill(Node node) {
    one_ = node;
    packed_.reset();
    all_.reset();
}

void BlockNodes::set(std::shared_ptr<const Packed> packed) {
    packed_ = std::move(packed);
    all_.reset();
}

// Expects all_ to be null, as edit() ensures. packed_ is released only after the copy, and other
// blocks that share it keep theirs.
BlockNodes::All& BlockNodes::unpack() {
    all_ = std::make_unique<All>();
    if (packed_)
        std::transform(packed_->places.begin(), packed_->places.end(), all_->begin(),
                       [packed = packed_.get()](std::uint8_t place) { return packed->kinds[place]; });
    else
        all_->fill(one_);
    packed_.reset();
    return *all_;
}

void BlockNodes::pack() {
    if (!all_) return;
    const auto bits = [](Node node) { return std::bit_cast<std::uint32_t>(node); };
    // A hash table with the index of each kind. Most nodes equal the one before them, so that they need no look-up.
    constexpr int SLOTS = 1024, EMPTY = 256;
    std::array<std::uint16_t, SLOTS> slots;
    // Indices go up to 255, so 256 can mark a free slot. At most 256 of 1024 slots fill up, so
    // probing always ends.
    slots.fill(EMPTY);
    auto packed = std::make_shared<Packed>();
    std::size_t kinds = 0, place = 0;
    for (std::size_t i = 0; i < BLOCK_NODES; ++i) {
        const Node node = (*all_)[i];
        if (i == 0 || bits(node) != bits((*all_)[i - 1])) {
            // The top 10 bits of the 32-bit product give a slot from 0 to 1023; bits of 1 give
            // 632.
            std::size_t slot = bits(node) * 0x9e3779b1U >> 22;
            while (slots[slot] != EMPTY && bits(packed->kinds[slots[slot]]) != bits(node)) slot = (slot + 1) % SLOTS;
            if (slots[slot] == EMPTY) {
                // A 257th kind ends the attempt, and all_ stays as it was.
                if (kinds == packed->kinds.size()) return;  // too many kinds for one byte
                packed->kinds[kinds] = node;
                slots[slot] = static_cast<std::uint16_t>(kinds++);
            }
            place = slots[slot];
        }
        packed->places[i] = static_cast<std::uint8_t>(place);
    }
    // fill() takes its node by value, so the node outlives the reset of all_.
    if (kinds == 1) return fill(all_->front());
    set(std::move(packed));
}

// A type not yet listed needs a positive change, which becomes its count.
bool Block::count(NodeId id, int change) {
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        if (kinds[i].id != id) continue;
        kinds[i].count = static_cast<std::uint16_t>(kinds[i].count + change);
        if (kinds[i].count != 0) return false;
        kinds[i] = kinds.back();
        kinds.pop_back();
        return true;
    }
    kinds.push_back({id, static_cast<std::uint16_t>(change)});
    return true;
}

void Block::count_all() {
    kinds.clear();
    if (nodes.uniform()) {
        count(nodes[0].id, BLOCK_NODES);
        return;
    }
    // Nodes of one type mostly follow each other, so whole runs are counted at once.
    for (std::size_t run = 0; run < BLOCK_NODES;) {
        const NodeId id = nodes[run].id;
        std::size_t end = run + 1;
        while (end < BLOCK_NODES && nodes[end].id == id) ++end;
        // A type that returns in a later run adds to its existing entry.
        count(id, static_cast<int>(end - run));
        run = end;
    }
}

}  // namespace hearthvale
