#pragma once

#include <filesystem>

namespace hearthvale {

// Returns the folder into which the build puts the files that packages read at run time, with a folder for each
// package.
const std::filesystem::path& package_files();

}  // namespace hearthvale
