#include "program/console/log_file.h"

#include <fmt/chrono.h>

#include "engine/base/text.h"

namespace hearthvale {

void LogFile::add(const Log::Line& line) {
    std::error_code error;
    if (file_.is_open() && std::filesystem::file_size(path_, error) >= FULL_SIZE) {
        file_.close();
        std::filesystem::rename(path_, old_path_, error);
    }
    if (!file_.is_open()) file_.open(path_, std::ios::app);
    file_ << fmt::format("{:%Y-%m-%d %H:%M:%S} {} {}\n", fmt::localtime(std::time(nullptr)), line.level,
                         quote(line.text))
          << std::flush;
}

}  // namespace hearthvale
