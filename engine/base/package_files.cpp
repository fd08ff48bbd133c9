#include "engine/base/package_files.h"

namespace hearthvale {

// Builds the path on the first call; later calls return the same object.
const std::filesystem::path& package_files() {
    static const std::filesystem::path folder = FOLDER;
    return folder;
}

}  // namespace hearthvale
