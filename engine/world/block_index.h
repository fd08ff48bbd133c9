#pragma once

#include <utility>
#include <vector>

#include "engine/world/block.h"

namespace hearthvale {

// Finds what belongs to the places of blocks. All entries stand in one piece of memory: with the land of many players
// in use, nearly each look at a new place waits for that memory, and here it is one look.
template <class T>
class BlockIndex {
public:
    // Both are valid until something is added or removed.
    T* find(BlockPos pos) {
        Slot& slot = slots_[slot_of(pos)];
        return slot.taken ? &slot.value : nullptr;
    }
    const T* find(BlockPos pos) const { return const_cast<BlockIndex*>(this)->find(pos); }
    // A fresh one when there is none.
    T& operator[](BlockPos pos) {
        if (2 * (size_ + 1) > slots_.size()) grow();
        Slot& slot = slots_[slot_of(pos)];
        if (!slot.taken) {
            slot = {pos, true, T()};
            ++size_;
        }
        return slot.value;
    }
    void erase(BlockPos pos) {
        if (find(pos) == nullptr) return;
        std::size_t gap = slot_of(pos);
        // What was put behind it for want of room moves up, or else it wouldn't be found.
        for (std::size_t i = next(gap); slots_[i].taken; i = next(i)) {
            const std::size_t home = home_of(slots_[i].pos);
            if (gap <= i ? gap < home && home <= i : gap < home || home <= i) continue;
            slots_[gap] = std::move(slots_[i]);
            gap = i;
        }
        slots_[gap] = {};
        --size_;
    }

    std::size_t size() const { return size_; }
    // Calls f(BlockPos, value) for all, in no order.
    template <class F>
    void for_each(F&& f) const {
        for (const Slot& slot : slots_)
            if (slot.taken) f(slot.pos, slot.value);
    }

private:
    struct Slot {
        BlockPos pos;
        bool taken = false;
        T value;
    };

    // The upper ones of a hash's 48 bits depend on all coordinates.
    std::size_t home_of(BlockPos pos) const { return std::hash<BlockPos>{}(pos) >> (48 - bits_); }
    std::size_t next(std::size_t slot) const { return (slot + 1) & (slots_.size() - 1); }
    // Where a place has its slot, or would get it.
    std::size_t slot_of(BlockPos pos) const {
        std::size_t slot = home_of(pos);
        while (slots_[slot].taken && slots_[slot].pos != pos) slot = next(slot);
        return slot;
    }
    void grow() {
        std::vector<Slot> old(std::size_t{1} << ++bits_);
        old.swap(slots_);
        for (Slot& slot : old)
            if (slot.taken) slots_[slot_of(slot.pos)] = std::move(slot);
    }

    int bits_ = 3;
    std::vector<Slot> slots_ = std::vector<Slot>(1 << bits_);  // at most half of them are taken
    std::size_t size_ = 0;
};

}  // namespace hearthvale
