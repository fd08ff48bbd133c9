#pragma once

#include <filesystem>

namespace hearthvale {

// Where the build puts what packages read at run time, a folder for each package.
const std::filesystem::path& package_files();

}  // namespace hearthvale
