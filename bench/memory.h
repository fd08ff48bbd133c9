#pragma once

#include <mimalloc.h>

namespace hearthvale {

// Megabytes that this thread and those that have ended hold.
inline double memory_in_use() {
    mi_collect(true);  // takes over what ended threads have left
    double bytes = 0;
    const auto add = [](const mi_heap_t*, const mi_heap_area_t* area, void*, std::size_t, void* sum) {
        *static_cast<double*>(sum) += static_cast<double>(area->used * area->block_size);
        return true;
    };
    mi_heap_visit_blocks(mi_heap_get_default(), false, add, &bytes);
    return bytes / 1e6;
}

}  // namespace hearthvale
