#pragma once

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

}  // namespace hearthvale
