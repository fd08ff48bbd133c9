#pragma once

#include <cstddef>
#include <functional>
#include <utility>
#include <vector>

#include "engine/base/vec.h"

namespace hearthvale {

// A hash table whose keys are positions of nodes (`Pos`) or of map blocks (`BlockPos`). All entries lie in a single
// array: when many players use a lot of land, nearly every look-up of a new position has to wait for memory, and this
// way it waits only once.
template <class Place, class T>
class PlaceIndex {
public:
    // These return nullptr when there is no entry. The pointers are valid until an entry is added or removed.
    T* find(Place pos) {
        Slot& slot = slots_[slot_of(pos)];
        return slot.taken ? &slot.value : nullptr;
    }
    const T* find(Place pos) const { return const_cast<PlaceIndex*>(this)->find(pos); }
    // Adds a default-constructed entry when there is none.
    T& operator[](Place pos) {
        if (2 * (size_ + 1) > slots_.size()) grow();
        Slot& slot = slots_[slot_of(pos)];
        if (!slot.taken) {
            slot = {pos, true, T()};
            ++size_;
        }
        return slot.value;
    }
    void erase(Place pos) {
        if (find(pos) == nullptr) return;
        std::size_t gap = slot_of(pos);
        // Entries whose own slot was taken lie in the slots after it. Those that belong at or before the gap move into
        // it, or else they wouldn't be found.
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
    // Calls `f(Place, value)` for each entry, in no particular order.
    template <class F>
    void for_each(F&& f) const {
        for (const Slot& slot : slots_)
            if (slot.taken) f(slot.pos, slot.value);
    }

private:
    struct Slot {
        Place pos;
        bool taken = false;
        T value;
    };

    // Of the 48 bits of a hash, the upper ones depend on all coordinates.
    std::size_t home_of(Place pos) const { return std::hash<Place>{}(pos) >> (48 - bits_); }
    std::size_t next(std::size_t slot) const { return (slot + 1) & (slots_.size() - 1); }
    // Returns the slot of a position, or the one that it would get.
    std::size_t slot_of(Place pos) const {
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
