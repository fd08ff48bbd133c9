#pragma once

#include <unistd.h>

#include <fstream>

namespace hearthvale {

// Megabytes that this process has.
inline double memory_in_use() {
    std::size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

}  // namespace hearthvale
