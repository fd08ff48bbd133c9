#pragma once

#include <mimalloc.h>
#include <unistd.h>

#include <fstream>

namespace hearthvale {

// Megabytes that this process has, without those that it would give back a little later.
inline double memory_in_use() {
    const long delay = mi_option_get(mi_option_decommit_delay);
    mi_option_set(mi_option_decommit_delay, 0);
    mi_collect(true);
    mi_option_set(mi_option_decommit_delay, delay);
    std::size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

}  // namespace hearthvale
