#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/files.h"
#include "engine/base/value.h"
#include "engine/terrain/schematic.h"

namespace hearthvale {

// Reads and writes data in the world's folder, and the files of plans. The path of a plan leaves out the ending of its
// file. "schems/NAME" lies in the world's folder, "PACKAGE/schems/NAME" in the folder of a package, and
// "worlds/WORLD/schems/NAME" in the folder of another world beside this one. Plans of other worlds are only read.
class SaveRestore {
public:
    SaveRestore(Files& files, Log& log) : files_(files), log_(log) {}

    void save_data(const std::string& name, const Value& data);
    // Returns an empty table when the file doesn't exist or is damaged. A damaged file is set aside.
    Value restore_data(const std::string& name);

    // Returns the content of a file. `path` includes its ending. Returns nullopt for a path that has no ending of a
    // plan file or leads out of the folders of plans, and when there is no such file.
    std::optional<std::string> read_file(const std::string& path) const;
    bool file_exists(const std::string& path) const { return read_file(path).has_value(); }
    // Whether there is a file of the plan in any format. The file may still be damaged.
    bool plan_exists(const std::string& path) const;
    // Returns whether the plan was written.
    bool write_plan(const std::string& path, const Schematic& plan);

    std::string world_name() const;  // the name of the world's folder
    struct Listing {
        std::vector<std::string> folders, files;
    };
    // Returns the sorted contents of a folder: "schems", "worlds" or a folder in it, or the folder of a package. "" is
    // the folder of all packages. The listing is empty when the folder can't be read.
    Listing list(const std::string& folder) const;

private:
    std::optional<std::filesystem::path> on_disk(const std::string& path) const;

    Files& files_;
    Log& log_;
};

}  // namespace hearthvale
