/*
 * Appends lines with their time to the log, moves a full file aside before the next line, and
 * tells of a failure once until writing works again.
 */
#include "program/console/log_file.h"

#include <fmt/chrono.h>

#include "engine/base/text.h"

namespace hearthvale {

std::optional<std::string> LogFile::add(const Log::Line& line) {
    std::error_code error;
    if (file_.is_open() && std::filesystem::file_size(path_, error) >= FULL_SIZE) {
        file_.close();
        std::filesystem::rename(path_, old_path_, error);
    }
    if (!file_.is_open()) file_.open(path_, std::ios::app);
    // Taken before writing, so that a line that fails can be cut off again.
    const std::uintmax_t size = std::filesystem::file_size(path_, error);
    file_ << fmt::format("{:%Y-%m-%d %H:%M:%S} {} {}\n", fmt::localtime(std::time(nullptr)), line.level,
                         quote(line.text))
          << std::flush;
    // `exchange` stores the new state and returns the old one, which tells a first failure from a
    // repeated one.
    const bool failed_before = std::exchange(fails_, !file_);
    if (!fails_) return {};
    file_.close();
    std::filesystem::resize_file(path_, size, error);  // a full disk may have taken the beginning of the line
    if (failed_before) return {};
    return "Can't write the world's log.txt. Until that works, the game goes on without it";
}

}  // namespace hearthvale
