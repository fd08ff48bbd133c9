#include "engine/world/world_folder.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

#include "engine/base/errors.h"

namespace hearthvale {

WorldFolder::WorldFolder(std::filesystem::path name) : name_(std::move(name)) {
    std::error_code error;
    std::filesystem::create_directories(name_, error);
    if (error) throw WorldError("Can't make the folder " + name_.string() + ": " + error.message());
    folder_ = ::open(name_.c_str(), O_RDONLY | O_CLOEXEC);
    if (folder_ < 0 || ::flock(folder_, LOCK_EX | LOCK_NB) != 0) {
        const int failure = errno;
        if (folder_ >= 0) ::close(folder_);
        if (failure == EWOULDBLOCK) throw WorldError("The world in " + name_.string() + " is open already");
        throw WorldError("Can't open the folder " + name_.string() + ": " + std::generic_category().message(failure));
    }
    // The system has such a link to each open folder, which follows the folder to its new name.
    path_ = fmt::format("/proc/self/fd/{}", folder_);
    if (!is_directory(path_, error)) path_ = absolute(name_);  // some containers have no /proc
}

WorldFolder::~WorldFolder() { ::close(folder_); }

}  // namespace hearthvale
