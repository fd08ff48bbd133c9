#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>

#include "engine/base/log.h"

namespace hearthvale {

// The text files that packages keep in the world's folder. What they write stays in memory until
// the world is saved; then each file is written beside the old one and takes its place.
class Files {
public:
    Files(std::filesystem::path folder, Log& log) : folder_(std::move(folder)), log_(log) {}

    // Nothing when there is no such file. Names that lead out of the folder name no file.
    std::optional<std::string> read(const std::string& name) const;
    void write(const std::string& name, std::string text);
    void remove(const std::string& name);
    // A file that doesn't read as it should: kept under another name and reported, so that the
    // next write can't destroy it.
    void set_aside(const std::string& name);

    // Throws WorldError when the disk refuses.
    void save();

private:
    std::optional<std::filesystem::path> path(const std::string& name) const;

    std::filesystem::path folder_;
    Log& log_;
    std::map<std::string, std::optional<std::string>> pending_;  // nothing: to be removed
};

}  // namespace hearthvale
