#pragma once

#include <filesystem>
#include <fstream>
#include <optional>
#include <string>

#include "engine/base/log.h"

namespace hearthvale {

// The log of a world, `log.txt` in its folder. When it is full, it becomes `log.old.txt`, and a new one is begun.
class LogFile {
public:
    explicit LogFile(const std::filesystem::path& folder)
        : path_(folder / "log.txt"), old_path_(folder / "log.old.txt") {}

    // Writes a line. Returns a message when that begins to fail. Each further line then tries it again.
    std::optional<std::string> add(const Log::Line& line);

    static constexpr std::uintmax_t FULL_SIZE = 10'000'000;  // bytes

private:
    std::filesystem::path path_, old_path_;
    std::ofstream file_;
    bool fails_ = false;
};

}  // namespace hearthvale
