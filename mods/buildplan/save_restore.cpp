/*
 * Stores data tables and building plans, and finds plans by relative paths. The start of a path
 * decides where it leads: "schems/" to the current world through `files_`, "worlds" to the folder
 * that holds the worlds, and other names to the package's files. `on_disk` turns a path into a
 * real place for listing, reading and writing, or refuses it. Reading and writing a plan log a
 * WorldError and report it through their result.
 */
#include "mods/buildplan/save_restore.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/base/errors.h"
#include "engine/base/package_files.h"
#include "engine/base/text.h"

namespace hearthvale {
namespace {

constexpr std::string_view ENDINGS[] = {".vxp", ".schematic", ".vc", ".meta", ".vcm"};

bool is_plan_file(const std::string& path) {
    return std::any_of(std::begin(ENDINGS), std::end(ENDINGS), [&](std::string_view e) { return path.ends_with(e); });
}

bool of_world(const std::string& path) { return path.starts_with("schems/"); }

constexpr const char* WORLDS = "worlds";
// Compares the whole first component, so "worlds2/a.vxp" doesn't count. An empty path has no
// component to look at.
bool of_other_world(const std::filesystem::path& path) { return !path.empty() && *path.begin() == WORLDS; }

}  // namespace

void SaveRestore::save_data(const std::string& name, const Value& data) { files_.write(name, data.serialize()); }

// A missing file gives an empty table, which callers can't tell from a saved empty one.
Value SaveRestore::restore_data(const std::string& name) {
    auto data = files_.read_table(name);
    if (!data) log_.info("[save_restore] Error: Savefile '" + escape_log(name) + "' not found.");
    return data ? std::move(*data) : Value::table();
}

// Returns nullopt for a path that leads out of its folder.
std::optional<std::filesystem::path> SaveRestore::on_disk(const std::string& path) const {
    const std::filesystem::path relative(path);
    // Joining an absolute path to a folder would discard the folder, and a NUL would cut the name
    // short in system calls. ".." only counts as a whole component, so "a..b" passes.
    if (relative.is_absolute() || path.find('\0') != std::string::npos ||
        std::find(relative.begin(), relative.end(), "..") != relative.end())
        return {};
    if (path == "schems") return files_.folder() / path;
    if (!of_other_world(relative)) return package_files() / relative;

    // A path that contains a link is refused, since the link might lead out of the folder of worlds.
    const auto here = whole_path(files_.folder());
    if (!here) return {};
    const std::filesystem::path worlds = here->parent_path();
    // For "worlds/other/schems/a.vxp", "other/schems/a.vxp" is appended. "worlds" alone has its
    // own case because its relative path would be ".".
    const std::filesystem::path file = path == WORLDS ? worlds : worlds / relative.lexically_relative(WORLDS);
    return whole_path(file) == file ? std::optional(file) : std::nullopt;
}

std::string SaveRestore::world_name() const { return whole_path(files_.folder()).value_or("").filename().string(); }

SaveRestore::Listing SaveRestore::list(const std::string& folder) const {
    Listing listing;
    const auto place = on_disk(folder);
    std::error_code error;
    if (!place) return listing;
    for (auto entry = std::filesystem::directory_iterator(*place, error); !error && entry != end(entry);
         entry.increment(error)) {
        const std::string name = entry->path().filename().string();
        std::error_code unreadable;
        // `symlink_status` doesn't follow links, so a link is neither a folder nor a file here and
        // isn't listed.
        const auto type = entry->symlink_status(unreadable).type();
        if (type == std::filesystem::file_type::directory) listing.folders.push_back(name);
        if (type == std::filesystem::file_type::regular) listing.files.push_back(name);
    }
    if (folder == "schems")
        for (std::string& name : files_.not_on_disk(folder)) listing.files.push_back(std::move(name));
    std::sort(listing.folders.begin(), listing.folders.end());
    std::sort(listing.files.begin(), listing.files.end());
    return listing;
}

std::optional<std::string> SaveRestore::read_file(const std::string& path) const {
    if (!is_plan_file(path)) return {};
    if (of_world(path)) {
        try {
            return files_.read(path);
        } catch (const WorldError& error) {
            log_.error(error.what());
            return "";  // the plan is there, and counts as damaged
        }
    }
    const auto file = on_disk(path);
    if (!file || !std::filesystem::is_regular_file(*file)) return {};
    std::ifstream in(*file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(in), {});
}

// `path` comes without an ending. A .schematic or .meta file alone doesn't count as a plan here.
bool SaveRestore::plan_exists(const std::string& path) const {
    return file_exists(path + ".vxp") || file_exists(path + ".vc") || file_exists(path + ".vcm");
}

bool SaveRestore::write_plan(const std::string& path, const Schematic& plan) {
    const std::string name = path + ".vxp";
    try {
        if (of_world(name)) {
            files_.write(name, plan.to_bytes());
            // Reading the plan back makes true mean that `files_` can return it.
            return files_.read(name).has_value();
        }
        // A name under "worlds" gets no place, so nothing is written there and the result is
        // false.
        const auto file = of_other_world(name) ? std::nullopt : on_disk(name);
        if (file) plan.write(*file);
        return file.has_value();
    } catch (const WorldError& error) {
        log_.error(error.what());
        return false;
    }
}

}  // namespace hearthvale
