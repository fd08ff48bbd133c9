#pragma once

#include <signal.h>
#include <sys/resource.h>

#include "engine/base/files.h"

namespace hearthvale {

// Writes the changes of a save into the files, as the storage of a world does. Returns the reports about damaged files.
inline std::vector<std::string> apply_all(const FileChanges& changes, const std::filesystem::path& folder) {
    std::vector<std::string> reports;
    if (!changes.texts) return reports;
    for (const FileChange& change : changes.texts()) {
        if (auto report = apply(change, folder)) reports.push_back(std::move(*report));
        changes.applied(change.name);
    }
    return reports;
}
inline std::vector<std::string> save(Files& files) { return apply_all(files.take_changes(), files.folder()); }

// As long as this exists, no file can grow beyond `size` bytes, as on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t size) : old_handler_(signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &before_);
        const rlimit full{size, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before_);
        signal(SIGXFSZ, old_handler_);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    rlimit before_{};
    void (*old_handler_)(int);
};

}  // namespace hearthvale
