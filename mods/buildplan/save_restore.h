#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/files.h"
#include "engine/base/value.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// Tables in the world's folder, and the files of plans. A plan's path has no ending: "schems/NAME" lies in
// the world's folder, "PACKAGE/schems/NAME" in that of a package, and "worlds/WORLD/schems/NAME" in that of a world
// beside this one, which is only read.
class SaveRestore {
public:
    SaveRestore(Files& files, Log& log) : files_(files), log_(log) {}

    void save_data(const std::string& name, const Value& data);
    // An empty table when there is no such file, and when it is damaged; then it is set aside.
    Value restore_data(const std::string& name);

    // A file with its ending. Nothing for one that ends as no plan's file does, or leads out of its folder.
    std::optional<std::string> read_file(const std::string& path) const;
    bool file_exists(const std::string& path) const { return read_file(path).has_value(); }
    // A plan in any of its formats, whether it reads or not.
    bool plan_exists(const std::string& path) const;
    // Answers whether it was written.
    bool write_plan(const std::string& path, const Schematic& plan);

    std::string world_name() const;  // that of its folder
    // What lies on the disk in such a folder: "schems", "worlds", "" for that of all packages. Sorted; nothing where it
    // can't be read.
    struct Listing {
        std::vector<std::string> folders, files;
    };
    Listing list(const std::string& folder) const;

private:
    std::optional<std::filesystem::path> on_disk(const std::string& path) const;

    Files& files_;
    Log& log_;
};

}  // namespace hearthvale
