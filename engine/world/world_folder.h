#pragma once

#include <filesystem>

namespace hearthvale {

// The folder of a world, which only one game at a time can open. It stays the same folder when somebody renames it or
// puts another one in its place.
class WorldFolder {
public:
    // Makes the folder when it is missing. Throws WorldError when it can't be opened or is open already.
    explicit WorldFolder(std::filesystem::path name);
    ~WorldFolder();
    WorldFolder(const WorldFolder&) = delete;
    WorldFolder& operator=(const WorldFolder&) = delete;

    // The path by which the folder was opened. It may lead to another folder by now.
    const std::filesystem::path& name() const { return name_; }
    // A path that leads to the folder as long as this object exists. Without /proc, it doesn't follow a renamed folder.
    const std::filesystem::path& path() const { return path_; }

private:
    std::filesystem::path name_, path_;
    int folder_;  // its lock ends with the program, even after a crash
};

}  // namespace hearthvale
