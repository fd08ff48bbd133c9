#pragma once

#include <filesystem>

namespace hearthvale {

// Returns the folder of the files that packages read at run time. The build makes it, with a folder for each package.
const std::filesystem::path& package_files();

}  // namespace hearthvale
