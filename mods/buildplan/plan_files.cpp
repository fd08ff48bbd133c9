// Adds the plans on the disk to the menu.
#include <algorithm>
#include <fstream>
#include <iterator>

#include "engine/base/package_files.h"
#include "mods/buildplan/buildplan.h"

namespace hearthvale {
namespace {

// No ending here is the tail of another, so the order of the three doesn't matter. The comparison
// respects case, so "hut.VXP" isn't taken for a plan.
constexpr std::string_view READABLE[] = {".vxp", ".vc", ".vcm"};

// Returns the name without its ending, or nullopt when the file isn't a plan that can be read.
std::optional<std::string> without_ending(const std::string& file) {
    for (const std::string_view ending : READABLE)
        if (file.ends_with(ending)) return file.substr(0, file.size() - ending.size());
    return {};
}

// Expects the bare name of a folder. With a path such as "pack/sounds" the comparison would never
// match and the folder would be searched.
bool holds_plans(const std::string& folder) {
    return folder != "textures" && folder != "sounds" && folder != "models" && folder != ".git";
}

}  // namespace

// The name without its ending becomes the last step of the menu path and the end of the plan's
// key, so "schems/hut.vxp" gets the key "schems/hut". If "hut.vc" lies beside it, `add_plan` is
// called twice with that same key.
void BuildChest::add_file(const std::string& folder, const std::string& file, std::vector<std::string> path) {
    const auto name = without_ending(file);
    if (!name) return;
    path.push_back(*name);
    add_plan(std::move(path), folder + "/" + *name);
}

void BuildChest::add_files_from_path(const std::string& world) {
    const SaveRestore& disk = buildplan_.save_restore;
    const bool here = world == disk.world_name();
    const std::string folder = here ? "schems" : "worlds/" + world + "/schems";
    for (const std::string& file : disk.list(folder).files)
        add_file(folder, file,
                 {file.starts_with("backup_") ? "landscape backups" : "import from world",
                  here ? "-current world-" : world});
}

// Searches two levels below each package. A plan "pack/schems/old/hut.vxp" appears under
// "*schems*" instead of "pack", so second-level plans of several packages share a menu entry when
// their first-level folders have the same name.
void BuildChest::add_files_of_packages() {
    const SaveRestore& disk = buildplan_.save_restore;
    for (const std::string& package : disk.list("").folders)
        for (const std::string& sub : disk.list(package).folders) {
            if (!holds_plans(sub)) continue;
            const std::string folder = package + "/" + sub;
            const SaveRestore::Listing listing = disk.list(folder);
            for (const std::string& file : listing.files) add_file(folder, file, {"import from mod", "mods", package});
            for (const std::string& deeper : listing.folders)
                if (holds_plans(deeper))
                    for (const std::string& file : disk.list(folder + "/" + deeper).files)
                        add_file(folder + "/" + deeper, file, {"import from mod", "mods", "*" + sub + "*"});
        }
}

void BuildChest::add_files_to_menu(const std::string& list) {
    // A carriage return left at the end of a line would hide the ending of the file name. The
    // empty lines that this replacement creates have no readable ending and are skipped.
    for (const std::string& line : split(replace_all(list, "\r", "\n"), '\n')) {
        const auto key = without_ending(line);
        if (!key) continue;
        const std::vector<std::string> parts = split(*key, '/');
        // The menu path starts at the last folder named "mods" or "worlds". Without one, it leaves out the first
        // folder.
        auto first = parts.end() - 1;
        while (first > parts.begin() && *first != "mods" && *first != "worlds") --first;
        if (first == parts.begin()) ++first;
        // For example, "pack/mods/houses/hut.vxp" gives main, mods, houses, hut, while
        // "a/b/hut.vc" gives main, b, hut.
        std::vector<std::string> path{"main"};
        path.insert(path.end(), first, parts.end());
        add_plan(std::move(path), *key);
    }
}

void BuildChest::add_all_files() {
    const std::string here = buildplan_.save_restore.world_name();
    add_files_from_path(here);
    // The list of worlds may contain the current one, whose plans have just been added under their
    // own label.
    for (const std::string& world : buildplan_.save_restore.list("worlds").folders)
        if (world != here) add_files_from_path(world);
    add_files_of_packages();
    // If the list can't be opened, the text is empty and nothing is added.
    std::ifstream list(package_files() / "buildplan/list_of_schematics.txt", std::ios::binary);
    add_files_to_menu(std::string(std::istreambuf_iterator<char>(list), {}));
}

}  // namespace hearthvale
