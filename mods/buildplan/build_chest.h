#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "mods/buildplan/building_record.h"
#include "mods/buildplan/preview.h"

namespace hearthvale {

class BuildPlan;
class Engine;

// Returns the last part of a building's key, which is the name that players see.
std::string plan_name(const std::string& key);

// The buildings from which players choose what to build, and the menu in which they find them. The key of a building
// with a plan file is the path of that file without its ending, as SaveRestore takes it.
class BuildChest {
public:
    BuildChest(Engine& engine, BuildPlan& buildplan);

    struct Building {
        BuildingEntry entry;
        // Set for buildings without a plan file: fills a record of air. It is called again each time the building is
        // read.
        std::function<BuildingRecord(BuildingRecord air, int seed)> generator;

        // `read_building` fills the following.
        std::optional<BuildingRecord> record;
        Statistic statistic;
        Views preview;
    };
    std::map<std::string, Building> building;

    // A tree of menu entries. The entry with a building's name has the building's key as its only entry below it.
    struct Menu : std::map<std::string, Menu> {};
    Menu menu;

    // Adds a building, but no menu entry. Replaces an older building with the same key.
    void add_building(const std::string& key, Building added);
    // Adds those entries of a menu path that don't exist yet.
    void add_entry(const std::vector<std::string>& path);
    // Adds a plan without reading it, and its menu entry. `menu_path` ends with the name of the plan. A building that
    // is already known by that key is kept.
    void add_plan(std::vector<std::string> menu_path, const std::string& key);

    // Returns a building. Reads its plan first when that hasn't been done yet. Returns nullptr when the key is unknown
    // or the plan can't be read.
    const Building* read_building(const std::string& key);
    // Returns form labels with the name and the size of a building, or "" when it hasn't been read.
    std::string show_size_data(const std::string& key) const;

    // ---- Plans on the disk.

    // Adds the plans of this world, of the other worlds beside it and of all packages, and those that are listed in
    // this package's "list_of_schematics.txt".
    void add_all_files();
    void add_files_from_path(const std::string& world);
    // `list` has the path of one plan file in each line.
    void add_files_to_menu(const std::string& list);

private:
    void add_file(const std::string& folder, const std::string& file, std::vector<std::string> path);
    void add_files_of_packages();

    Engine& engine_;
    BuildPlan& buildplan_;
};

}  // namespace hearthvale
