#pragma once

#include <filesystem>
#include <fstream>

#include "engine/base/log.h"

namespace hearthvale {

// The log of a world in its folder: `log.txt`. A full one becomes `log.old.txt`, in place of the former one.
class LogFile {
public:
    explicit LogFile(const std::filesystem::path& folder)
        : path_(folder / "log.txt"), old_path_(folder / "log.old.txt") {}

    void add(const Log::Line& line);

    static constexpr std::uintmax_t FULL = 10'000'000;  // bytes

private:
    std::filesystem::path path_, old_path_;
    std::ofstream file_;
};

}  // namespace hearthvale
